#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/PenTool.h"

namespace {

/// Whether a line passes a pixel, or at least touches its edge.
bool passes(const QPointF& from, const QPointF& to, const QPoint& pixel)
{
    constexpr double HAIR = 1e-3;
    double begin = 0;
    double end = 1;
    const auto clip = [&](double start, double way, int low) {
        if (std::abs(way) < HAIR) return start > low - HAIR && start < low + 1 + HAIR;
        const auto [first, last] =
            std::minmax({(low - HAIR - start) / way, (low + 1 + HAIR - start) / way});
        begin = std::max(begin, first);
        end = std::min(end, last);
        return begin <= end;
    };
    return clip(from.x(), to.x() - from.x(), pixel.x()) &&
           clip(from.y(), to.y() - from.y(), pixel.y());
}

/// Along pixels of the screen.
using Way = QList<QPoint>;

} // namespace

/// Icons are drawn pixel by pixel: what the pointer touches gets painted, and nothing else.
class SinglePixelsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;
    int m_zoom = 100;

    Tool* take(const QString& uuid)
    {
        Tool* tool = (*m_host)->toolsMap().value(uuid);
        tool->activate();
        for (const char* name : {"Size", "Width", "Falloff"})
            for (QSpinBox* field : tool->toolSettings()->findChildren<QSpinBox*>())
                if (field->accessibleName() == name) field->setValue(1);
        return tool;
    }
    void zoom(int percent)
    {
        m_zoom = percent;
        m_host->setZoom(percent);
    }
    void draw(const Way& way, Qt::KeyboardModifiers keys = {})
    {
        Mouse mouse;
        InnerPaintCanvas* canvas = m_host->canvas();
        mouse.press(canvas, way.first(), keys);
        for (const QPoint& place : way.mid(1)) {
            mouse.move(canvas, place, keys);
            canvas->deliverMoves();
        }
        mouse.release(canvas, way.last(), keys);
    }
    QPointF placeOf(const QPoint& place) const
    {
        return m_host->canvas()->preparePosition(place) + QPointF(0.5, 0.5);
    }
    QPoint pixelAt(const QPoint& place) const
    {
        const QPointF corner = placeOf(place);
        return {int(corner.x()), int(corner.y())};
    }
    /// Where the layer is no longer as it was.
    QList<QPoint> changed(const QImage& before)
    {
        const QImage now = m_host->document()->layer(0).toImage();
        QList<QPoint> pixels;
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x)
                if (now.pixel(x, y) != before.pixel(x, y)) pixels.append({x, y});
        return pixels;
    }
    QImage paper(QRgb color)
    {
        QImage image(32, 32, QImage::Format_ARGB32_Premultiplied);
        image.fill(color);
        m_host->document()->update(image, image.rect());
        return image;
    }

private slots:
    void init() { m_host = std::make_unique<PaintHost>(QSize(32, 32)); }
    void cleanup() { m_host.reset(); }

    void shortStrokesAreExact_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::addColumn<int>("zoom");
        const QList<std::pair<const char*, QString>> tools = {
            {"brush", BrushTool::UUID}, {"eraser", EraserTool::UUID}, {"pen", PenTool::UUID}};
        for (const auto& [name, uuid] : tools)
            for (int zoom : {100, 200, 300, 800, 1600})
                QTest::addRow("%s, %d %%", name, zoom) << uuid << zoom;
    }
    void shortStrokesAreExact()
    {
        QFETCH(const QString, tool);
        QFETCH(const int, zoom);
        const QImage before = paper(qRgb(0, 90, 0));
        take(tool);
        this->zoom(zoom);
        const int side = zoom / 100;
        for (const QPoint& direction :
             {QPoint(1, 0), QPoint(1, 1), QPoint(0, 1), QPoint(-1, 1), QPoint(-1, 0),
              QPoint(-1, -1), QPoint(0, -1), QPoint(1, -1)})
            for (int length : {0, 1, 2, 5})
                for (int inPixel : {0, side / 2, side - 1})
                    for (bool isQuick : {true, false}) {
                        // As far inside the pixel, seen in the stroke's direction.
                        const auto start = [&](int step) {
                            return 16 * side + (step < 0 ? side - 1 - inPixel : inPixel);
                        };
                        const QPoint press(start(direction.x()), start(direction.y()));
                        Way way{press};
                        for (int i = 1; i <= length * side; ++i)
                            if (!isQuick || i == length * side) way.append(press + direction * i);
                        draw(way);
                        QList<QPoint> expected;
                        for (int i = 0; i <= length; ++i)
                            expected.append(QPoint(16, 16) + direction * i);
                        std::sort(expected.begin(), expected.end(), [](QPoint a, QPoint b) {
                            return std::pair(a.y(), a.x()) < std::pair(b.y(), b.x());
                        });
                        QCOMPARE(changed(before), expected);
                        for (const QPoint& pixel : expected)
                            QCOMPARE(m_host->document()->layer(0).toImage().pixel(pixel),
                                     tool == EraserTool::UUID ? 0 : qRgb(0, 0, 0));
                        m_host->steps()->undo();
                    }
    }

    void strokesStayUnderThePointer_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::newRow("brush") << BrushTool::UUID;
        QTest::newRow("pen") << PenTool::UUID;
    }
    void strokesStayUnderThePointer()
    {
        QFETCH(const QString, tool);
        take(tool);
        const QImage before = paper(0);
        const bool isPen = tool == PenTool::UUID;
        for (int seed = 0; seed < 2000; ++seed) {
            QRandomGenerator random(seed);
            zoom(QList<int>{100, 150, 200, 300, 437, 800, 1600, 3200}.at(random.bounded(7)));
            const int side = std::max(1, m_zoom / 100);
            const int reach = side * (1 + random.bounded(4));
            Way way{QPoint(10 * side + random.bounded(10 * side),
                           10 * side + random.bounded(10 * side))};
            const auto step = [&] { return random.bounded(-reach, reach + 1); };
            for (int i = random.bounded(6); i > 0; --i) {
                const QPoint next = way.last() + QPoint(step(), step());
                if (m_host->canvas()->rect().contains(next)) way.append(next);
            }
            draw(way);
            const QList<QPoint> painted = changed(before);
            const QByteArray where = QString("stroke %1 at %2 %").arg(seed).arg(m_zoom).toUtf8();
            QVERIFY2(painted.contains(pixelAt(way.first())), where);
            QVERIFY2(painted.contains(pixelAt(way.last())), where);
            for (const QPoint& pixel : painted) {
                bool isTouched = false;
                for (qsizetype i = 0; i < way.size(); ++i) {
                    // Pens, and all at 100 %, go from the middle of one pixel to the next one's.
                    const auto place = [&](const QPoint& point) {
                        return isPen || m_zoom == 100 ? pixelAt(point) + QPointF(0.5, 0.5)
                                                      : placeOf(point);
                    };
                    isTouched |=
                        passes(place(way[std::max<qsizetype>(i - 1, 0)]), place(way[i]), pixel);
                }
                QVERIFY2(isTouched,
                         where + QString(": %1, %2").arg(pixel.x()).arg(pixel.y()).toUtf8());
            }
            m_host->steps()->undo();
        }
    }

    void cloneCopiesTheChosenPixel()
    {
        take(CloneTool::UUID);
        QImage before = paper(0);
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x) before.setPixel(x, y, qRgb(x * 8, y * 8, 0));
        m_host->document()->update(before, before.rect());
        zoom(800);
        QRandomGenerator random(1);
        for (int i = 0; i < 200; ++i) {
            const auto place = [&] { return QPoint(random.bounded(256), random.bounded(256)); };
            const QPoint source = place();
            const QPoint target = place();
            draw({source}, Qt::ControlModifier);
            draw({target});
            QImage expected = before;
            expected.setPixel(pixelAt(target), before.pixel(pixelAt(source)));
            QCOMPARE(m_host->document()->layer(0).toImage(), expected);
            if (expected != before) m_host->steps()->undo();
        }
    }

    void straightLinesAreEven()
    {
        take(BrushTool::UUID);
        const QImage before = paper(0);
        zoom(800);
        QRandomGenerator random(1);
        QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::NoModifier);
        for (int i = 0; i < 50; ++i) {
            const auto inPixel = [&] { return QPoint(random.bounded(8), random.bounded(8)); };
            QApplication::sendEvent(m_host->canvas(), &shift);
            draw({QPoint(4, 4) * 8 + inPixel()}, Qt::ShiftModifier);
            draw({QPoint(20, 20) * 8 + inPixel()}, Qt::ShiftModifier);
            QList<QPoint> diagonal;
            for (int x = 4; x <= 20; ++x) diagonal.append({x, x});
            QCOMPARE(changed(before), diagonal);
            m_host->steps()->undo();
            QKeyEvent up(QEvent::KeyRelease, Qt::Key_Shift, Qt::NoModifier);
            QApplication::sendEvent(m_host->canvas(), &up);
        }
    }
};

static const TestCase<SinglePixelsTest> singlePixelsTest("SinglePixelsTest");
#include "SinglePixelsTest.moc"
