#include "TestCase.h"

#include "canvas/VisibleSizeLayer.h"

class VisibleSizeLayerTest : public QObject
{
    Q_OBJECT

private slots:
    void holdsThePreviewsAndTheirPlaces()
    {
        VisibleSizeLayer layer(nullptr);
        layer.setCurrentVisibleSize({300, 200});
        QCOMPARE(layer.inputRect(), QRect(0, 0, 300, 200));
        QVERIFY(layer.input().isNull());

        QSignalSpy updated(&layer, &VisibleSizeLayer::realSizeDataUpdated);
        QImage dab(10, 10, QImage::Format_ARGB32_Premultiplied);
        dab.fill(Qt::red);
        layer.chain(dab, {5, 5, 10, 10});
        QCOMPARE(updated.value(0).value(0).toRect(), QRect(5, 5, 10, 10));
        QCOMPARE(layer.input().size(), QSize(300, 200));
        QCOMPARE(layer.input().pixelColor(5, 5), QColor(Qt::red));
        QCOMPARE(layer.covered(), QRegion(5, 5, 10, 10));

        QImage whole(300, 200, QImage::Format_ARGB32_Premultiplied);
        layer.chain(whole, whole.rect());
        QCOMPARE(layer.image().cacheKey(), whole.cacheKey());
        layer.chain(QImage(), QRect());
        QVERIFY(layer.input().isNull());
        QVERIFY(layer.covered().isEmpty());
    }
};

static const TestCase<VisibleSizeLayerTest> visibleSizeLayerTest("VisibleSizeLayerTest");
#include "VisibleSizeLayerTest.moc"
