// Between two open documents, from the chosen tab to the repainted window.

#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"

#include <benchmark/benchmark.h>

#include <QApplication>

namespace {

constexpr QSize PHOTO(4000, 3000);

void switchDocument(benchmark::State& state)
{
    MainWindow window;
    window.skipWelcomeScreen();
    window.show();
    PaintTool* host = window.paintTool();
    int ids[2];
    for (int& id : ids) {
        LayerList list;
        for (int i = 0; i < state.range(0); ++i) {
            QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
            image.fill(QColor::fromHsv(i * 30 % 360, 120, 200, i ? 60 : 255));
            list.append({image, QString()});
        }
        id = host->layerManager()->generateDocumentId();
        host->prepareDocument(PHOTO, id, list);
    }
    QApplication::processEvents();
    int shown = 0;
    for (auto _ : state) {
        host->switchDocument(ids[shown]);
        QApplication::processEvents();
        shown = 1 - shown;
    }
    host->setUndoStack(nullptr);
    while (host->hasDocuments()) host->removeDocument(host->currentDocumentId());
}
BENCHMARK(switchDocument)->ArgName("layers")->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

} // namespace
