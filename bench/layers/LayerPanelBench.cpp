/*
 * Times the layer panel in two cases: after an updateLayer signal for one layer, and while whole
 * documents are set and deleted. The panel is the manager's toolSettings widget. It is shown
 * before the loops, since a hidden widget gets no paint events, and processEvents carries out the
 * pending work within the measured time.
 */
#include "documents/TEDocument.h"
#include "layers/LayerMgr.h"

#include <benchmark/benchmark.h>

// What the layer panel adds to a change of the document: its rows are renewed and painted.

static void layerPanelFollowsAChange(benchmark::State& state)
{
    LayerMgr manager(nullptr);
    QImage image(400, 300, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::red);
    manager.slotSetImageList(manager.generateDocumentId(),
                             LayerList(QList<QImage>(state.range(0), image)));
    TEDocument* document = manager.currentDocument();
    manager.toolSettings()->resize(270, 600);
    manager.toolSettings()->show();
    QCoreApplication::processEvents();
    for (auto _ : state) {
        emit document->updateLayer(0);
        QCoreApplication::processEvents();
        // Work that the first round only leaves in the queue gets its turn here.
        QCoreApplication::processEvents();
    }
    manager.deleteDocument(manager.currentImageList());
}
BENCHMARK(layerPanelFollowsAChange)->Arg(1)->Arg(10)->Arg(30)->Unit(benchmark::kMillisecond);

static void layerPanelOpens(benchmark::State& state)
{
    LayerMgr manager(nullptr);
    QImage image(400, 300, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::red);
    const LayerList list(QList<QImage>(state.range(0), image));
    manager.toolSettings()->resize(270, 600);
    manager.toolSettings()->show();
    for (auto _ : state) {
        manager.slotSetImageList(manager.generateDocumentId(), list);
        QCoreApplication::processEvents();
        // Deleted within the measured time, so that the next round starts without this document.
        manager.deleteDocument(manager.currentImageList());
    }
}
BENCHMARK(layerPanelOpens)->Arg(1)->Arg(10)->Arg(30)->Unit(benchmark::kMillisecond);
