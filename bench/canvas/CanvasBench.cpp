#include "canvas/HorizontalRulerBar.h"
#include "canvas/PaintCanvas.h"
#include "canvas/VerticalRulerBar.h"

#include <benchmark/benchmark.h>

#include <QLabel>

namespace {

constexpr QSize documentSize(4000, 3000);

/// A window of 1200 x 800 that shows a photo-like picture.
struct Window : PaintCanvas
{
    explicit Window(int scale)
    {
        scrollArea()->setRulers(new HorizontalRulerBar, new VerticalRulerBar, new QLabel);
        scrollArea()->setCanvasSize(documentSize);
        scrollArea()->setScale(scale);
        resize(1200, 800);
        show();
        QImage picture(documentSize, QImage::Format_ARGB32_Premultiplied);
        QPainter painter(&picture);
        QLinearGradient sky({0, 0}, {4000, 3000});
        sky.setColorAt(0, Qt::darkBlue);
        sky.setColorAt(1, QColor(255, 200, 100, 200));
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.fillRect(picture.rect(), sky);
        painter.end();
        canvas()->chain(picture, picture.rect());
        QCoreApplication::processEvents();
        paint();
    }

    /// Paints what is due at once, without the pause that the platform makes between two frames.
    void paint()
    {
        QEvent request(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(this, &request);
    }
};

/// A dab of a 50-pixel brush reaches the canvas: until the window is repainted.
void dab(benchmark::State& state)
{
    Window window(int(state.range(0)));
    QImage pixels(52, 52, QImage::Format_ARGB32_Premultiplied);
    pixels.fill(Qt::red);
    int step = 0;
    for (auto _ : state) {
        step = (step + 7) % 400;
        window.canvas()->chain(pixels, QRect(QPoint(100 + step, 90 + step / 2), pixels.size()));
        window.paint();
    }
}

/// The whole picture changed: undo of a filter, another layer shown.
void wholePicture(benchmark::State& state)
{
    Window window(int(state.range(0)));
    const QImage picture = window.canvas()->input().copy();
    for (auto _ : state) {
        window.canvas()->chain(picture, picture.rect());
        window.paint();
    }
}

/// One step of the hand tool.
void scrollStep(benchmark::State& state)
{
    Window window(int(state.range(0)));
    int step = 0;
    for (auto _ : state) {
        const int offset = ++step / 20 % 2 ? -9 : 9;
        window.scrollArea()->moveVisibleArea({offset, offset});
        window.paint();
    }
}

/// What the figures are to be compared with.
void copyOfThePicture(benchmark::State& state)
{
    QImage picture(documentSize, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::red);
    for (auto _ : state) benchmark::DoNotOptimize(picture.copy());
}

} // namespace

BENCHMARK(dab)->Arg(25)->Arg(66)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
BENCHMARK(wholePicture)->Arg(25)->Arg(66)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
BENCHMARK(scrollStep)->Arg(66)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
BENCHMARK(copyOfThePicture)->Unit(benchmark::kMillisecond);
