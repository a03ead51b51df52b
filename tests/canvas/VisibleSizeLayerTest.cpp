#include "TestCase.h"

#include "canvas/VisibleSizeLayer.h"

class VisibleSizeLayerTest : public QObject
{
    Q_OBJECT

private slots:
    void previewsLieOnTheReducedDocument()
    {
        QImage document(600, 400, QImage::Format_ARGB32_Premultiplied);
        document.fill(Qt::yellow);
        VisibleSizeLayer layer(&document, nullptr);
        layer.setCurrentVisibleSize({300, 200});
        QCOMPARE(layer.inputRect(), QRect(0, 0, 300, 200));
        QVERIFY(layer.input().isNull());

        QSignalSpy updated(&layer, &VisibleSizeLayer::realSizeDataUpdated);
        QImage dab(10, 10, QImage::Format_ARGB32_Premultiplied);
        dab.fill(Qt::transparent);
        layer.chain(dab, {5, 5, 10, 10});
        QCOMPARE(updated.value(0).value(0).toRect(), QRect(5, 5, 10, 10));
        QCOMPARE(layer.input().size(), QSize(300, 200));
        QCOMPARE(layer.input().pixelColor(4, 4), QColor(Qt::yellow));
        QCOMPARE(layer.input().pixelColor(5, 5).alpha(), 0);

        QImage whole(300, 200, QImage::Format_ARGB32_Premultiplied);
        layer.chain(whole, whole.rect());
        QCOMPARE(layer.image().cacheKey(), whole.cacheKey());
        layer.chain(QImage(), QRect());
        QVERIFY(layer.input().isNull());
    }
};

static const TestCase<VisibleSizeLayerTest> visibleSizeLayerTest("VisibleSizeLayerTest");
#include "VisibleSizeLayerTest.moc"
