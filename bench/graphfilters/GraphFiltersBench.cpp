#include "Photo.h"
#include "PhotoWindow.h"
#include "graphfilters/GraphPreview.h"
#include "graphfilters/KyxFilterTool.h"
#include "webapi/ApiSettings.h"

#include <benchmark/benchmark.h>

#include <QDir>
#include <QElapsedTimer>
#include <QTimer>

namespace {

QFileInfoList shippedFiles()
{
    return QDir(ApiSettings::catalogueFolder()).entryInfoList(QDir::Files, QDir::Name);
}

/// Installs as many filters as given, copies of those that ship with the program.
void install(int count)
{
    const QString folder = KyxLibrary::templatesLocation();
    QDir(folder).removeRecursively();
    QDir().mkpath(folder);
    const QFileInfoList files = shippedFiles();
    for (int i = 0; i < count && !files.isEmpty(); ++i)
        QFile::copy(files[i % files.size()].filePath(), folder + QString("/%1").arg(i));
}

/// What installed filters cost when the program starts.
void readLibrary(benchmark::State& state)
{
    install(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(KyxLibrary().load());
}

/// From the menu to the dialog with the filtered picture.
void openDialog(benchmark::State& state)
{
    install(20);
    PhotoWindow window(1);
    const QList<QAction*> actions = window->tool<KyxFilterTool>()->toolActions().actions();
    for (auto _ : state) {
        QElapsedTimer timer;
        QTimer waiting;
        QObject::connect(&waiting, &QTimer::timeout, [&] {
            QWidget* dialog = QApplication::activeModalWidget();
            if (!dialog) return;
            dialog->grab();
            state.SetIterationTime(double(timer.nsecsElapsed()) / 1e9);
            dialog->close();
        });
        waiting.start(0);
        timer.start();
        actions.first()->trigger();
        QApplication::processEvents();
    }
}

/// Times each shipped filter, in milliseconds. `run` gets it ready to run.
void eachShipped(benchmark::State& state, const std::function<void(GraphFilter*)>& run)
{
    for (auto _ : state) {
        for (const QFileInfo& file : shippedFiles()) {
            const GraphFilterPtr filter = GraphFilter::fromTemplate(file.filePath());
            if (!filter) continue;
            run(filter.get());
            QElapsedTimer timer;
            timer.start();
            run(filter.get());
            state.counters[filter->info().name.toStdString()] = double(timer.nsecsElapsed()) / 1e6;
        }
    }
}

/// What a move of a slider waits for.
void preview(benchmark::State& state)
{
    const GraphSource source(photo({320, 240}));
    eachShipped(state, [&](GraphFilter* filter) {
        benchmark::DoNotOptimize(GraphPreview::filtered(filter->graph(), source));
    });
}

/// On 12 megapixels.
void apply(benchmark::State& state)
{
    const GraphSource source(photo(PhotoWindow::PHOTO));
    KYxFilterRenderer renderer;
    eachShipped(state, [&](GraphFilter* filter) {
        renderer.render(&source, filter->graph());
        benchmark::DoNotOptimize(renderer.result());
    });
}

/// What a layer with clear parts costs before its first filter, on 12 megapixels.
void fillClearPixels(benchmark::State& state)
{
    QImage cutOut(PhotoWindow::PHOTO, QImage::Format_ARGB32_Premultiplied);
    cutOut.fill(Qt::transparent);
    QPainter painter(&cutOut);
    painter.setBrush(Qt::red);
    painter.drawEllipse(cutOut.rect().adjusted(900, 700, -900, -700));
    painter.end();
    for (auto _ : state) {
        QImage pixels = GraphSource(cutOut).pixels();
        benchmark::DoNotOptimize(pixels);
    }
}

} // namespace

BENCHMARK(readLibrary)->Arg(0)->Arg(50)->Unit(benchmark::kMillisecond);
BENCHMARK(openDialog)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(preview)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(apply)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(fillClearPixels)->UseRealTime()->Unit(benchmark::kMillisecond);
