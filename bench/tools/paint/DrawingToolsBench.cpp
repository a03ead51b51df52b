// Pen, paint bucket, gradient and text on a photo of ten full layers, from the event to the
// repainted window.

#include <benchmark/benchmark.h>

#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "canvas/Scale.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/paint/TextTool.h"

#include <QComboBox>
#include <QSpinBox>

namespace {

const QSize PHOTO(4000, 3000);
constexpr int LAYERS = 10;

class Drawing
{
public:
    Drawing(const QString& uuid, int zoom)
        : m_host(m_window.paintTool())
    {
        m_window.resize(1600, 1000);
        m_window.show();
        LayerList list;
        for (int i = 0; i < LAYERS; ++i) {
            QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
            image.fill(QColor::fromHsv(i * 30 % 360, 120, 200, i ? 60 : 255));
            list.append({image, QString()});
        }
        m_host->prepareDocument(PHOTO, m_host->layerManager()->generateDocumentId(), list);
        m_host->setUndoStack(m_host->layerManager()->currentDocument()->undoStack());
        m_host->tool<Scale>()->setScale(zoom);
        m_tool = m_host->toolsMap().value(uuid);
        m_tool->activate();
        QApplication::processEvents();
    }
    ~Drawing()
    {
        m_host->setUndoStack(nullptr);
        while (m_host->hasDocuments()) m_host->removeDocument(m_host->currentDocumentId());
    }

    void set(const QString& option, int value)
    {
        for (QSpinBox* box : m_tool->toolSettings()->findChildren<QSpinBox*>())
            if (box->accessibleName() == option) box->setValue(value);
    }
    void choose(const QString& option, const QString& text)
    {
        for (QComboBox* box : m_tool->toolSettings()->findChildren<QComboBox*>())
            if (box->accessibleName() == option) box->setCurrentText(text);
    }

    void press(const QPoint& pos) { send(QEvent::MouseButtonPress, pos); }
    void move(const QPoint& pos) { send(QEvent::MouseMove, pos); }
    void release(const QPoint& pos) { send(QEvent::MouseButtonRelease, pos); }
    void type(const QString& character)
    {
        QKeyEvent event(QEvent::KeyPress, character.at(0).toUpper().unicode(), Qt::NoModifier,
                        character);
        QApplication::sendEvent(canvas(), &event);
        repaint();
    }
    void undo()
    {
        UndoStack::instance()->stack()->undo();
        UndoStack::instance()->clear();
        repaint();
    }
    /// A lively hand: it crosses the window in about 40 events.
    static QPoint way(int step)
    {
        return QPoint(450 + int(350 * std::sin(step * 0.08)),
                      330 + int(250 * std::sin(step * 0.11)));
    }

private:
    InnerPaintCanvas* canvas() { return m_host->viewport()->canvas(); }
    void send(QEvent::Type type, const QPoint& pos)
    {
        const QPoint place = canvas()->visibleRegion().boundingRect().topLeft() + pos;
        QMouseEvent event(type, place, canvas()->mapToGlobal(place),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton,
                          Qt::NoModifier);
        QApplication::sendEvent(canvas(), &event);
        repaint();
    }
    /// What is due at once, without the pause that the platform makes between frames.
    void repaint()
    {
        QEvent request(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&m_window, &request);
    }

    MainWindow m_window;
    PaintTool* m_host;
    Tool* m_tool;
};

/// The median of moves behind `moves` others; dashed lines need their phase.
void penMove(benchmark::State& state)
{
    Drawing drawing(PenTool::UUID, 25);
    drawing.set("Width", 10);
    if (state.range(1)) drawing.choose("Style", "Dash");
    int step = 0;
    drawing.press(Drawing::way(0));
    while (step < state.range(0)) drawing.move(Drawing::way(++step));
    std::vector<double> times;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        drawing.move(Drawing::way(++step));
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - start;
        times.push_back(time.count());
    }
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    state.counters["median_ms"] = times[times.size() / 2];
    drawing.release(Drawing::way(step));
}
BENCHMARK(penMove)
    ->ArgNames({"moves", "dashed"})
    ->ArgsProduct({{10, 3000}, {0, 1}})
    ->Iterations(100)
    ->Unit(benchmark::kMillisecond);

void penRelease(benchmark::State& state)
{
    Drawing drawing(PenTool::UUID, 25);
    drawing.set("Width", 10);
    for (auto _ : state) {
        state.PauseTiming();
        drawing.press(Drawing::way(0));
        for (int step = 1; step <= 100; ++step) drawing.move(Drawing::way(step));
        state.ResumeTiming();
        drawing.release(Drawing::way(100));
    }
}
BENCHMARK(penRelease)->Iterations(10)->Unit(benchmark::kMillisecond);

void bucketClick(benchmark::State& state)
{
    Drawing drawing(ShadingTool::UUID, 25);
    for (auto _ : state) {
        drawing.press({300, 300});
        drawing.release({300, 300});
        state.PauseTiming();
        drawing.undo();
        state.ResumeTiming();
    }
}
BENCHMARK(bucketClick)->Iterations(10)->Unit(benchmark::kMillisecond);

void gradientMove(benchmark::State& state)
{
    Drawing drawing(GradientTool::UUID, int(state.range(0)));
    drawing.press({100, 100});
    // The first one reduces the other layers to the size on screen.
    const auto start = std::chrono::steady_clock::now();
    drawing.move(Drawing::way(0));
    const std::chrono::duration<double, std::milli> first =
        std::chrono::steady_clock::now() - start;
    state.counters["first_ms"] = first.count();
    int step = 0;
    for (auto _ : state) drawing.move(Drawing::way(++step));
    drawing.release({100, 100});
}
BENCHMARK(gradientMove)
    ->ArgName("zoom")
    ->Arg(25)
    ->Arg(100)
    ->Iterations(100)
    ->Unit(benchmark::kMillisecond);

void gradientRelease(benchmark::State& state)
{
    Drawing drawing(GradientTool::UUID, 25);
    for (auto _ : state) {
        state.PauseTiming();
        drawing.press({100, 100});
        drawing.move({500, 300});
        state.ResumeTiming();
        drawing.release({500, 300});
    }
}
BENCHMARK(gradientRelease)->Iterations(10)->Unit(benchmark::kMillisecond);

void textKey(benchmark::State& state)
{
    Drawing drawing(TextTool::UUID, 25);
    drawing.press({300, 300});
    drawing.move({310, 310});
    drawing.release({310, 310});
    drawing.type("a");
    for (auto _ : state) drawing.type("b");
}
BENCHMARK(textKey)->Iterations(30)->Unit(benchmark::kMillisecond);

} // namespace
