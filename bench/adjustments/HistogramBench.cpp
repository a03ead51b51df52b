/*
 * Times colour adjustments on a photo: counting a histogram, working a control in a modal dialog,
 * accepting that dialog, and moving a pressed pointer over red spots. The dialog benchmarks take
 * the UUID of a tool and a Move, a function that changes one control inside the dialog. They queue
 * a callback first and activate the tool afterwards; the callback finds the dialog as the active
 * modal widget, applies the Move and ends the dialog.
 */
#include "Photo.h"
#include "PhotoWindow.h"
#include "adjustments/CurvesFilter.h"
#include "adjustments/CurvesFilterWidget.h"
#include "adjustments/HSVControllerTool.h"
#include "adjustments/Histogram.h"
#include "adjustments/LevelsFilter.h"
#include "adjustments/MultiSlider.h"
#include "adjustments/RGBControllerTool.h"
#include "tools/paint/RedEyeTool.h"

#include <benchmark/benchmark.h>

#include <QDialog>
#include <QDoubleSpinBox>
#include <QElapsedTimer>
#include <QPainter>
#include <QSlider>
#include <QTimer>

namespace {

void countPixels(benchmark::State& state)
{
    const QImage image = photo(PhotoWindow::PHOTO);
    for (auto _ : state) {
        Histogram histogram;
        histogram.update(image);
        benchmark::DoNotOptimize(histogram);
    }
}

using Move = std::function<void(QWidget* dialog, int step)>;

/// Holds the widget in its middle and moves the pointer there.
template <class T>
void moveIn(QWidget* dialog, int step)
{
    // The dialog must contain a T, because the result is used without a check.
    auto* widget = dialog->findChild<T*>();
    const QPointF place(widget->width() / 2 + step % 40, widget->height() / 2 - step % 15);
    // One mouse for each T, kept between calls: the press at step 0 and the moves of later steps
    // come from the same object. Step 41 lies 1 pixel right of the middle and 11 above it.
    static Mouse mouse;
    if (step == 0) mouse.press(widget, place);
    mouse.move(widget, place);
}

Move setNumber(const char* name)
{
    return [name](QWidget* dialog, int) { dialog->findChild<QDoubleSpinBox*>(name)->setValue(40); };
}

Move moveSlider(const char* name)
{
    return [name](QWidget* dialog, int) {
        auto* slider = dialog->findChild<QSlider*>(name);
        // Goes on from the present value, so that each step asks for another one: 199 leads to
        // 200, and 200 leads to -200.
        slider->setValue(slider->value() < 200 ? slider->value() + 1 : -200);
    };
}

/// From the pointer's move to the new preview on screen.
void moveInDialog(benchmark::State& state, const QString& uuid, const Move& move)
{
    PhotoWindow window(1);
    // Queued before the dialog exists, so that it runs in the dialog's event loop. The whole
    // measuring loop runs in there, which keeps the opening of the dialog out of the figures.
    QTimer::singleShot(0, qApp, [&] {
        QWidget* dialog = QApplication::activeModalWidget();
        int step = 0;
        for (auto _ : state) {
            move(dialog, step++);
            dialog->grab();
        }
        dialog->close();
    });
    window->toolsMap().value(uuid)->activateInStack();
}

/// From OK to the new picture on screen.
void acceptDialog(benchmark::State& state, const QString& uuid, const Move& move)
{
    PhotoWindow window(1);
    for (auto _ : state) {
        QElapsedTimer timer;
        QTimer::singleShot(0, qApp, [&] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            move(dialog, 0);
            // The clock starts after the move, so neither opening the dialog nor changing its
            // control counts. It is read after the repaint below.
            timer.start();
            dialog->accept();
        });
        window->toolsMap().value(uuid)->activateInStack();
        window.repaint();
        state.SetIterationTime(double(timer.nsecsElapsed()) / 1e9);
        // Takes the adjustment back after the time is set, so that the next pass starts from the
        // same picture.
        window.undo();
    }
}

/// A move over a photo with a red spot of that many pixels across under the pointer.
void lookForRedEyes(benchmark::State& state)
{
    PhotoWindow window(1);
    QImage image(PhotoWindow::PHOTO, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::gray);
    QPainter painter(&image);
    painter.setBrush(Qt::red);
    const int size = int(state.range(0));
    // The spots form a grid with gaps of 10 pixels: size 100 gives 37 columns and 28 rows.
    for (int x = 0; x < image.width(); x += size + 10)
        for (int y = 0; y < image.height(); y += size + 10) painter.drawEllipse(x, y, size, size);
    painter.end();
    window.document()->update(image, image.rect());
    window.activate(RedEyeTool::UUID);
    int step = 0;
    window.press();
    for (auto _ : state) window.move(PhotoWindow::way(++step));
    window.release();
}

} // namespace

BENCHMARK(countPixels)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(acceptDialog, levels, LevelsFilter::UUID, moveIn<MultiSlider>)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(acceptDialog, curves, CurvesFilter::UUID, moveIn<CurvesFilterWidget>)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(acceptDialog, colorBalance, RGBControllerTool::UUID, setNumber("redSpinBox"))
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(acceptDialog, hueSaturation, HSVControllerTool::UUID,
                  setNumber("SaturationSpinBox"))
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moveInDialog, levels, LevelsFilter::UUID, moveIn<MultiSlider>)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moveInDialog, curves, CurvesFilter::UUID, moveIn<CurvesFilterWidget>)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moveInDialog, colorBalance, RGBControllerTool::UUID, moveSlider("redSlider"))
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moveInDialog, hueSaturation, HSVControllerTool::UUID,
                  moveSlider("SaturationSlider"))
    ->Unit(benchmark::kMillisecond);
BENCHMARK(lookForRedEyes)->ArgName("size")->Arg(100)->Arg(600)->Unit(benchmark::kMillisecond);
