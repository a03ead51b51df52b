#include "TestCase.h"

#include "graphfilters/GraphSource.h"

#include <QRandomGenerator>

class GraphSourceTest : public QObject
{
    Q_OBJECT

private slots:
    void fillsClearPixelsWithTheNearestColour_data()
    {
        QTest::addColumn<int>("share");
        for (int share : {0, 1, 20, 90, 100}) QTest::addRow("%d %% coloured", share) << share;
    }
    void fillsClearPixelsWithTheNearestColour()
    {
        QFETCH(const int, share);
        const QImage picture = speckled({40, 30}, share);
        const GraphSource source(picture);
        const QImage& filled = source.pixels();
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) {
                const QRgb pixel = filled.pixel(x, y);
                QCOMPARE(qAlpha(pixel), qAlpha(picture.pixel(x, y)));
                const QList<QRgb> nearest = nearestColours(picture, {x, y});
                QVERIFY(nearest.isEmpty() || nearest.contains(pixel & 0xFFFFFF));
            }
        }
    }

private:
    static QImage speckled(const QSize& size, int share)
    {
        QRandomGenerator random{quint32(share)};
        QImage picture(size, QImage::Format_ARGB32);
        for (int y = 0; y < size.height(); ++y)
            for (int x = 0; x < size.width(); ++x)
                picture.setPixel(x, y,
                                 random.bounded(100) < share ? random.generate() | 0xFF000000
                                                             : qRgba(0, 0, 0, random.bounded(8)));
        return picture;
    }
    /// Several may be as near.
    static QList<QRgb> nearestColours(const QImage& picture, const QPoint& place)
    {
        QList<QRgb> colours;
        int least = std::numeric_limits<int>::max();
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) {
                if (qAlpha(picture.pixel(x, y)) < 8) continue;
                const QPoint way = QPoint(x, y) - place;
                const int distance = QPoint::dotProduct(way, way);
                if (distance > least) continue;
                if (distance < least) colours.clear();
                least = distance;
                colours.append(picture.pixel(x, y) & 0xFFFFFF);
            }
        }
        return colours;
    }
};

static const TestCase<GraphSourceTest> registration("GraphSourceTest");

#include "GraphSourceTest.moc"
