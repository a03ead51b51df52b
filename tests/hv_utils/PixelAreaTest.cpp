#include "TestCase.h"

#include "hv_utils/PixelArea.h"
#include "hv_utils/hvu_stream.h"

#include <QRandomGenerator>

/// Everything is compared with pixels that are looked at one by one.
class PixelAreaTest : public QObject
{
    Q_OBJECT

private:
    using Test = std::function<bool(const QPoint&)>;

    static constexpr QRect ALL{-30, -25, 260, 70};

    QRandomGenerator m_random{7};

    /// Pieces of all widths, since whole words of bits take ways of their own.
    PixelArea scattered(const QRect& rect)
    {
        return PixelArea(rect, [&, seed = m_random.generate()](int y, uchar* row) {
            QRandomGenerator random(seed + uint(y));
            for (int x = 0; x < rect.width();) {
                const int length = random.bounded(random.bounded(2) ? 4 : 150);
                const uchar mark = random.bounded(2) ? 255 : 0;
                for (const int end = std::min(x + length, rect.width()); x < end; ++x)
                    row[x] = mark;
            }
        });
    }
    static void compare(const PixelArea& area, const Test& expected)
    {
        QRect bounds;
        for (int y = ALL.top(); y <= ALL.bottom(); ++y) {
            for (int x = ALL.left(); x <= ALL.right(); ++x) {
                const QPoint pixel(x, y);
                if (area.contains(pixel) != expected(pixel))
                    QFAIL(qPrintable(QString("%1, %2").arg(x).arg(y)));
                if (expected(pixel)) bounds |= QRect(pixel, QSize(1, 1));
            }
        }
        QCOMPARE(area.bounds(), bounds);
    }

private slots:
    void combinesPixels()
    {
        for (int round = 0; round < 40; ++round) {
            const PixelArea a = scattered({-m_random.bounded(20), -5, 150, 20});
            const PixelArea b = scattered({m_random.bounded(60), 3, 70 + round, 25});
            compare(a.united(b), [&](const QPoint& p) { return a.contains(p) || b.contains(p); });
            compare(a.subtracted(b),
                    [&](const QPoint& p) { return a.contains(p) && !b.contains(p); });
            compare(a.intersected(b),
                    [&](const QPoint& p) { return a.contains(p) && b.contains(p); });
            const QPoint way(m_random.bounded(-9, 80), m_random.bounded(-9, 9));
            compare(a.translated(way), [&](const QPoint& p) { return a.contains(p - way); });
        }
        QVERIFY(PixelArea().united(PixelArea()).isEmpty());
        QVERIFY(PixelArea(QRect(3, 4, 5, 6)).subtracted(PixelArea(QRect(0, 0, 20, 20))).isEmpty());
    }

    void goesThroughMasksAndOutlines()
    {
        for (int round = 0; round < 40; ++round) {
            const PixelArea area = scattered({-m_random.bounded(20), -5, 100 + round, 20});
            const Test isInside = [&](const QPoint& p) { return area.contains(p); };
            const QImage mask = area.mask(ALL);
            compare(PixelArea(ALL,
                              [&](int y, uchar* row) {
                                  std::copy_n(mask.constScanLine(y - ALL.top()), ALL.width(), row);
                              }),
                    isInside);
            const QPainterPath path = area.outlines();
            QVERIFY(PixelArea::isOnEdges(path));
            compare({path, ALL}, isInside);
            compare({path, {10, 0, 40, 9}}, [&](const QPoint& p) {
                return QRect(10, 0, 40, 9).contains(p) && isInside(p);
            });
            QVERIFY(area.outlines(path.elementCount() - 1).isEmpty());
            QCOMPARE(area.outlines(path.elementCount()), path);

            QByteArray bytes;
            HVUtils::OutStream out(&bytes);
            out << area;
            HVUtils::InStream in(bytes);
            PixelArea read;
            in >> read;
            compare(read, isInside);
        }
    }

    /// Two turns around a pixel keep it inside where the path says so.
    void fillsAsThePathSays()
    {
        QPainterPath path;
        path.addRect(0, 0, 10, 10);
        path.addRect(5, 5, 10, 10);
        for (const Qt::FillRule rule : {Qt::OddEvenFill, Qt::WindingFill}) {
            path.setFillRule(rule);
            compare({path, ALL},
                    [&](const QPoint& p) { return path.contains(QPointF(p) + QPointF(0.5, 0.5)); });
        }
    }

    void refusesDamagedBytes()
    {
        QByteArray bytes;
        HVUtils::OutStream out(&bytes);
        out << QRect(0, 0, 1000, 1000) << QByteArray("short");
        HVUtils::InStream in(bytes);
        PixelArea read(QRect(0, 0, 1, 1));
        in >> read;
        QCOMPARE(in.status(), QDataStream::ReadCorruptData);
        QVERIFY(read.isEmpty());
    }
};

static const TestCase<PixelAreaTest> test("PixelAreaTest");
#include "PixelAreaTest.moc"
