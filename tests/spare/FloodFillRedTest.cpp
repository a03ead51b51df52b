#include "TestCase.h"

#include "spare/FloodFillRed.h"

class FloodFillRedTest : public QObject
{
    Q_OBJECT

private slots:
    void redEyesAreFound()
    {
        QVERIFY(FloodFillRed::testRed(0xffff0000, 1.0));
        QVERIFY(!FloodFillRed::testRed(0xff000000, 0.0));
        QVERIFY(!FloodFillRed::testRed(0xffffffff, 0.5));
        QImage image(9, 9, QImage::Format_RGB32);
        image.fill(Qt::white);
        for (int x = 2; x < 6; ++x) image.setPixel(x, 4, qRgb(200 - x, 20, 30));
        FloodFillRed fill(image, 0.5);
        fill.buildMask({3, 4}, qRgb(0, 255, 0));
        QCOMPARE(fill.countPoints(), 4);
    }
};

static const TestCase<FloodFillRedTest> registration("FloodFillRedTest");
#include "FloodFillRedTest.moc"
