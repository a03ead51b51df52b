/*
 * Checks that MarchingSquares outlines the pixels that are joined edge to edge with a seed.
 * regionAt builds the path, pixelsOf turns it back into a set of pixels, and connected collects
 * the same set by walking, so the two can be compared for a random image too. Matching of colours
 * and seeds that do not match have tests of their own.
 */
#include "TestCase.h"

#include "hv_utils/MarchingSquares.h"

#include <QRandomGenerator>

namespace {

/// '1' is black, anything else white.
QImage drawn(const QStringList& rows)
{
    QImage image(int(rows.first().size()), int(rows.size()), QImage::Format_ARGB32);
    image.fill(Qt::white);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (rows.at(y).at(x) == '1') image.setPixel(x, y, 0xff000000);
    return image;
}

QPainterPath regionAt(const QImage& image, const QPoint& seed)
{
    const MarchingSquares matcher(image.pixel(seed), MarchingSquares::Rgba, 0);
    return MarchingSquares::buildPath(image, seed, matcher);
}

QSet<QPair<int, int>> pixelsOf(const QPainterPath& path, const QSize& size)
{
    QSet<QPair<int, int>> pixels;
    // Asked at the centres of the pixels, since the outline runs along whole coordinates, where
    // inside and outside meet.
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            if (path.contains(QPointF(x + 0.5, y + 0.5))) pixels.insert({x, y});
    return pixels;
}

QSet<QPair<int, int>> connected(const QImage& image, const QPoint& seed)
{
    QList<QPoint> reached{seed};
    QSet<QPair<int, int>> pixels{{seed.x(), seed.y()}};
    for (int i = 0; i < reached.size(); ++i) {
        for (const QPoint& step : {QPoint(1, 0), QPoint(-1, 0), QPoint(0, 1), QPoint(0, -1)}) {
            const QPoint next = reached.at(i) + step;
            if (!image.rect().contains(next) || image.pixel(next) != image.pixel(seed) ||
                pixels.contains({next.x(), next.y()}))
                continue;
            reached.append(next);
            pixels.insert({next.x(), next.y()});
        }
    }
    return pixels;
}

} // namespace

class MarchingSquaresTest : public QObject
{
    Q_OBJECT

private slots:
    void pixelsMatchByTheirChannels_data()
    {
        QTest::addColumn<int>("matching");
        QTest::addColumn<QRgb>("seed");
        QTest::addColumn<QRgb>("pixel");
        QTest::addColumn<int>("difference");
        // Only red counts: 0xff - 0x10 = 0xef, although alpha differs by 0xff.
        QTest::newRow("red") << 1 << 0xff100000u << 0x00ffffffu << 0xef;
        // Alpha and red differ by 2 and green by 5: the largest counts, not the sum of 9.
        QTest::newRow("largest of all") << 15 << 0xff101010u << 0xfd121510u << 5;
        QTest::newRow("gray") << 32 << 0xff000000u << 0xff0000ffu << 39;
        // Gray has saturation 0 and red 255, which outdoes the 127 between their values.
        QTest::newRow("hsv of gray and red") << 33 << 0xff808080u << 0xffff0000u << 255;
        // The hues are 0 and 359, one degree apart on the circle but compared as plain numbers.
        QTest::newRow("hue goes no way round") << 33 << 0xffff0000u << 0xffff0004u << 359;
    }
    void pixelsMatchByTheirChannels()
    {
        QFETCH(int, matching);
        QFETCH(QRgb, seed);
        QFETCH(QRgb, pixel);
        QFETCH(int, difference);
        MarchingSquares matcher(seed, MarchingSquares::ColorMatching(matching), 0);
        // Matching here and failing one below pins the exact difference and shows that the
        // threshold itself still matches.
        matcher.threshold = difference;
        QVERIFY(matcher.isMatched(pixel));
        matcher.threshold = difference - 1;
        QVERIFY(!matcher.isMatched(pixel));
    }

    void outlinesRunAlongThePixels()
    {
        const QPainterPath path = regionAt(drawn({"110", "000"}), {0, 0});
        // Down first, then right, up and back to the start; the border between the two black
        // pixels adds no point.
        const QList<QPointF> corners{{0, 0}, {0, 1}, {2, 1}, {2, 0}, {0, 0}};
        QCOMPARE(path.elementCount(), corners.size());
        for (int i = 0; i < corners.size(); ++i)
            QCOMPARE(QPointF(path.elementAt(i)), corners.at(i));
    }

    void regionsThatTouchThemselvesAreWhole()
    {
        // Black pixels (0, 1) and (1, 2) meet only in a corner, where four edges of the outline
        // come together.
        const QImage image = drawn({"111", "101", "011"});
        for (const QPoint& seed : {QPoint(0, 0), QPoint(1, 2)})
            QCOMPARE(pixelsOf(regionAt(image, seed), image.size()), connected(image, seed));
    }

    void theRegionIsWhatIsConnected()
    {
        QRandomGenerator random(9);
        for (int round = 0; round < 300; ++round) {
            QImage image(12, 9, QImage::Format_ARGB32);
            image.fill(Qt::white);
            // From 0 to 99 dots on 108 pixels, so the rounds go from empty ground to dense
            // patterns.
            for (int i = random.bounded(100); i > 0; --i)
                image.setPixel(random.bounded(12), random.bounded(9), 0xff000000);
            const QPoint seed(random.bounded(12), random.bounded(9));
            QCOMPARE(pixelsOf(regionAt(image, seed), image.size()), connected(image, seed));
        }
    }

    void seedsThatDoNotMatch()
    {
        const QImage image = drawn({"11111", "10001", "11111"});
        const MarchingSquares matcher(0xff000000, MarchingSquares::Rgba, 0);
        // A white seed under a matcher for black yields the gap around it, the three pixels from
        // (1, 1) on.
        QCOMPARE(MarchingSquares::buildPath(image, {2, 1}, matcher).boundingRect(),
                 QRectF(1, 1, 3, 1));
        QVERIFY(MarchingSquares::buildPath(image, {5, 1}, matcher).isEmpty());
    }
};

static const TestCase<MarchingSquaresTest> marchingSquaresTest("MarchingSquaresTest");
#include "MarchingSquaresTest.moc"
