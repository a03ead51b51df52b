/*
 * Compares the masks of FloodFill with a slow count and with small pictures whose right answer is
 * written out beside them. Each test makes an image, hands it to a FloodFill with a tolerance,
 * calls buildMask with a seed and a mark, and then reads the points, the region or the mask. The
 * tests of outlines call softenEdge as well, after buildMask, since it changes the mask made
 * there.
 */
#include "TestCase.h"

#include "hv_utils/FloodFill.h"

#include <QRandomGenerator>

namespace {

constexpr QRgb Mark = 0xff00ff00;

/// The pixels reached by going from neighbour to neighbour.
int countByWalking(const QImage& image, const QPoint& seed, int tolerance)
{
    // Each pixel is compared with the seed, not with the neighbour it was reached from, so a slow
    // gradient cannot carry the fill away. The difference must stay below the tolerance: with 21 a
    // step of 20 fits.
    const auto fits = [&](const QPoint& point) {
        const QRgb a = image.pixel(point), b = image.pixel(seed);
        return std::abs(qRed(a) - qRed(b)) < tolerance &&
               std::abs(qGreen(a) - qGreen(b)) < tolerance &&
               std::abs(qBlue(a) - qBlue(b)) < tolerance;
    };
    // Both the queue and the record of what was reached. It grows while the loop runs, so the loop
    // goes by index.
    QList<QPoint> reached{seed};
    for (int i = 0; i < reached.size(); ++i) {
        for (const QPoint& step : {QPoint(1, 0), QPoint(-1, 0), QPoint(0, 1), QPoint(0, -1)}) {
            const QPoint next = reached.at(i) + step;
            if (image.rect().contains(next) && !reached.contains(next) && fits(next))
                reached.append(next);
        }
    }
    return int(reached.size());
}

} // namespace

class FloodFillTest : public QObject
{
    Q_OBJECT

private slots:
    void whatIsConnectedIsFilled()
    {
        QRandomGenerator random(5);
        for (int round = 0; round < 100; ++round) {
            QImage image(23, 17, QImage::Format_RGB32);
            // Red is 0, 20 or 40 and blue 0 or 20. Under a tolerance of 21 a seed of red 20
            // reaches everything, while 0 and 40 do not fit each other and form borders.
            for (int y = 0; y < image.height(); ++y)
                for (int x = 0; x < image.width(); ++x)
                    image.setPixel(x, y, qRgb(random.bounded(3) * 20, 0, random.bounded(2) * 20));
            const QPoint seed(random.bounded(23), random.bounded(17));
            FloodFill fill(image, 21);
            fill.buildMask(seed, Mark);
            const int expected = countByWalking(image, seed, 21);
            QCOMPARE(fill.countPoints(), expected);
            int marked = 0;
            for (int y = 0; y < image.height(); ++y)
                for (int x = 0; x < image.width(); ++x) marked += fill.mask().pixel(x, y) == Mark;
            QCOMPARE(marked, expected);
        }
    }

    void limitsOfTheFill()
    {
        QImage image(6, 5, QImage::Format_ARGB32);
        image.fill(Qt::red);
        image.setPixel(0, 0, 0x80ff0000);
        FloodFill alone(image, 0);
        alone.buildMask({3, 4}, Mark);
        QCOMPARE(alone.countPoints(), 1);
        // The size is the largest coordinate less the smallest: one pixel has width 3 - 3 = 0,
        // which QRect writes as a right edge of 2.
        QCOMPARE(alone.rectRegion(), QRect(QPoint(3, 4), QPoint(2, 3)));

        FloodFill all(image, 1);
        all.buildMask({3, 4}, Mark);
        // Of 6 * 5 pixels the corner is missing, as its alpha differs though its red is the same.
        QCOMPARE(all.countPoints(), 29);
        QCOMPARE(all.rectRegion(), QRect(0, 0, 5, 4));

        // Column 6 is one past the last, and a mark of 0 could not be told from an empty mask.
        // Both calls must also wipe what the fill before has left.
        for (const auto& [seed, value] : {std::pair(QPoint(6, 0), Mark), {QPoint(1, 1), QRgb(0)}}) {
            all.buildMask(seed, value);
            QCOMPARE(all.countPoints(), 0);
            QCOMPARE(all.mask().pixel(1, 1), QRgb(0));
        }
    }

    void smoothOutlinesTakeAShareOfTheFill()
    {
        // Clear ground, the soft edge of a black line, the line, and clear ground behind it.
        QImage image(8, 3, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        for (int y = 0; y < 3; ++y)
            for (const auto& [x, alpha] : {std::pair(3, 51), {4, 204}, {5, 255}, {6, 51}})
                image.setPixel(x, y, qRgba(0, 0, 0, alpha));
        FloodFill fill(image, 12);
        fill.buildMask({0, 1}, Mark);
        fill.softenEdge();
        QList<int> shares;
        for (int x = 0; x < 8; ++x) shares.append(qAlpha(fill.mask().pixel(x, 1)));
        // Each soft pixel before the line gets what the line leaves: 255 - 51 = 204 and 255 - 204
        // = 51. Column 6 is just as soft but lies behind the black and gets nothing.
        QCOMPARE(shares, QList<int>({255, 255, 255, 204, 51, 0, 0, 0}));
        // Three columns of three rows; softened pixels are not counted.
        QCOMPARE(fill.countPoints(), 9);
    }

    void drawnOutlinesTakeNothing_data()
    {
        // From white over light and grey to dark and black.
        QTest::addColumn<QStringList>("rows");
        QTest::addColumn<bool>("isDrawn");
        QTest::newRow("frame") << QStringList{"........", ".ggggg..", ".gd##g..", ".g##dg..",
                                              ".gd##g..", ".ggggg..", "........"}
                               << true;
        QTest::newRow("circle") << QStringList{"............", "....gggg....", "..gg####gg..",
                                               "..g######g..", ".g########g.", ".g########g.",
                                               ".g########g.", "..g######g..", "..gg####gg..",
                                               "....gggg....", "............"}
                                << true;
        QTest::newRow("frame from inside")
            << QStringList{"########", "#gggggg#", "#g....g#", "#g....g#",
                           "#g....g#", "#gggggg#", "########"}
            << true;
        QTest::newRow("square between pixels")
            << QStringList{"........", ".lgggl..", ".g###g..", ".g###g..",
                           ".g###g..", ".lgggl..", "........"}
            << false;
        QTest::newRow("hole between pixels")
            << QStringList{"########", "#dggggd#", "#g....g#", "#g....g#",
                           "#g....g#", "#dggggd#", "########"}
            << false;
        QTest::newRow("smooth diagonal line")
            << QStringList{".........", "gg.......", "g#g......", ".g#g.....",
                           "..g#g....", "...g#g...", "....gg...", "........."}
            << false;
    }
    void drawnOutlinesTakeNothing()
    {
        QFETCH(QStringList, rows);
        QFETCH(bool, isDrawn);
        const QMap<QChar, int> grey{{'.', 255}, {'l', 192}, {'g', 128}, {'d', 64}, {'#', 0}};
        QImage image(int(rows[0].size()), int(rows.size()), QImage::Format_RGB32);
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x) {
                const int value = grey[rows[y][x]];
                image.setPixel(x, y, qRgb(value, value, value));
            }
        // Neighbouring greys lie 63 or 64 apart, so only '.' fits the seed and anything more in
        // the mask is the work of softenEdge.
        FloodFill fill(image, 12);
        fill.buildMask({image.width() / 2, rows[0].contains('.') ? 0 : 2}, Mark);
        fill.softenEdge();
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x) {
                const bool isTouched = fill.mask().pixel(x, y) != FloodFill::ORIGINAL_VALUE;
                const QChar kind = rows[y][x];
                // Ground is always taken and black never; the greys follow only where the outline
                // is soft rather than drawn.
                QCOMPARE(isTouched, kind == '.' || (!isDrawn && kind != '#'));
            }
    }
};

static const TestCase<FloodFillTest> floodFillTest("FloodFillTest");
#include "FloodFillTest.moc"
