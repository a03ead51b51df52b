/*
 * Checks that AutoCrop finds the smallest rectangle around the pixels whose alpha is above a
 * threshold, widened by one pixel on each side where the image has room.
 */
#include "TestCase.h"

#include "hv_utils/AutoCrop.h"

#include <QRandomGenerator>

class AutoCropTest : public QObject
{
    Q_OBJECT

private slots:
    void oneEmptyLineStaysOnEachSide_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<QList<QPoint>>("content");
        QTest::addColumn<QRect>("crop");
        QTest::newRow("null") << QSize() << QList<QPoint>() << QRect();
        // Without content one pixel remains, not an empty rectangle.
        QTest::newRow("empty") << QSize(10, 10) << QList<QPoint>() << QRect(0, 0, 1, 1);
        QTest::newRow("middle") << QSize(10, 10) << QList<QPoint>{{5, 5}} << QRect(4, 4, 3, 3);
        QTest::newRow("corner") << QSize(10, 10) << QList<QPoint>{{0, 0}} << QRect(0, 0, 2, 2);
        QTest::newRow("one row") << QSize(10, 1) << QList<QPoint>{{3, 0}, {5, 0}}
                                 << QRect(2, 0, 5, 1);
        // Columns 130 to 700 widen to 129 to 701, which makes 573; rows 3 to 20 widen to 2 to 21,
        // which makes 20.
        QTest::newRow("wide") << QSize(1000, 30) << QList<QPoint>{{700, 3}, {130, 20}, {131, 9}}
                              << QRect(129, 2, 573, 20);
    }
    void oneEmptyLineStaysOnEachSide()
    {
        QFETCH(QSize, size);
        QFETCH(QList<QPoint>, content);
        QImage image(size, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        // Alpha 1 is the least that exceeds the threshold of 0.
        for (const QPoint& point : content) image.setPixelColor(point, QColor(0, 0, 0, 1));
        QTEST(AutoCrop::calculateCropFromAlpha(image, 0), "crop");
    }

    void anyFormatIsRead()
    {
        QImage image(9, 9, QImage::Format_RGBA8888);
        image.fill(QColor(0, 0, 0, 40));
        image.setPixelColor(4, 4, QColor(0, 0, 0, 200));
        // Alpha equal to the threshold counts as empty. At 39 the background is content too, so
        // nothing is cut.
        QCOMPARE(AutoCrop::calculateCropFromAlpha(image, 40), QRect(3, 3, 3, 3));
        QCOMPARE(AutoCrop::croppedFromAlpha(image, 39), image);
        // Needs no filling, as every pixel is opaque without an alpha channel.
        QImage opaque(9, 9, QImage::Format_RGB888);
        QCOMPARE(AutoCrop::calculateCropFromAlpha(opaque, 0), opaque.rect());
    }
};

static const TestCase<AutoCropTest> autoCropTest("AutoCropTest");
#include "AutoCropTest.moc"
