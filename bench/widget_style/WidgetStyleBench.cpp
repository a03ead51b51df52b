/*
 * Times the widget style at work: loading a style file, filtering one mouse move over a tab bar,
 * rendering twenty tabs, and building and showing a panel of thirty rows. All but the loading use
 * widgets, so a QApplication has to exist before they run.
 */
#include <benchmark/benchmark.h>

#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"

#include <QtWidgets>

namespace {

void loadStyleFile(benchmark::State& state)
{
    for (auto _ : state) {
        // Both are new in each pass, so nothing they hold from one load can shorten the next.
        HVStyleConfig table;
        HVStyleParser parser;
        benchmark::DoNotOptimize(parser.load("styles.xml", table, false));
    }
}
BENCHMARK(loadStyleFile)->Unit(benchmark::kMillisecond);

void moveOverTabs(benchmark::State& state)
{
    QTabBar bar;
    for (int i = 0; i < 20; ++i) bar.addTab("Picture");
    bar.show();
    QMouseEvent move(QEvent::MouseMove, QPointF(30, 10), QPointF(30, 10), Qt::NoButton,
                     Qt::NoButton, Qt::NoModifier);
    // The filter is called directly, which keeps the event queue out of the time.
    for (auto _ : state) benchmark::DoNotOptimize(qApp->style()->eventFilter(&bar, &move));
}
BENCHMARK(moveOverTabs);

void paintTwentyTabs(benchmark::State& state)
{
    QTabBar bar;
    for (int i = 0; i < 20; ++i) bar.addTab("Picture");
    // The bar is not shown and has no layout to size it, so it takes its own hint; the image then
    // gets the same size.
    bar.resize(bar.sizeHint());
    QImage image(bar.size(), QImage::Format_RGB32);
    for (auto _ : state) bar.render(&image);
}
BENCHMARK(paintTwentyTabs)->Unit(benchmark::kMicrosecond);

/// A panel of an image editor: rows of a label, a slider and a number.
void showPanel(benchmark::State& state)
{
    for (auto _ : state) {
        // The panel owns its rows once they are in the layout, so deleting them at the end of the
        // pass is timed too.
        QWidget panel;
        auto* layout = new QFormLayout(&panel);
        for (int i = 0; i < 30; ++i) {
            auto* row = new QHBoxLayout;
            row->addWidget(new QSlider(Qt::Horizontal));
            row->addWidget(new QSpinBox);
            layout->addRow("Opacity", row);
        }
        panel.show();
    }
}
BENCHMARK(showPanel)->Unit(benchmark::kMillisecond);

} // namespace
