#include "TestCase.h"

#include "spare/EyeShapeDetector.h"

#include <QPainter>

class EyeShapeDetectorTest : public QObject
{
    Q_OBJECT

private slots:
    void findsRoundRegions()
    {
        QImage image(200, 150, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::gray);
        QPainter painter(&image);
        painter.fillRect(10, 10, 60, 4, Qt::red);
        painter.fillRect(100, 10, 2, 2, Qt::red);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::red);
        painter.drawEllipse(120, 60, 30, 30);
        painter.end();
        RegionsDetector detector(image, {});
        const QList<RedRegion> regions = detector.findAllRegions();
        QCOMPARE(regions.size(), 3);
        QCOMPARE(regions[0].rect, QRect(9, 9, 62, 6));
        QCOMPARE(regions[1].rect, QRect(99, 9, 4, 4));
        QVERIFY(!EyeShapeDetector()(regions[0]));
        QVERIFY(EyeShapeDetector()(regions[2]));
        QVERIFY(!(EyeShapeDetector{.minimumSize = 5}(regions[1])));
    }
};

static const TestCase<EyeShapeDetectorTest> registration("EyeShapeDetectorTest");
#include "EyeShapeDetectorTest.moc"
