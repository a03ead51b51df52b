/*
 * Times changes to a document of 4000 by 3000 pixel layers, with the reading of the combined
 * picture after them. Photo builds the document in a LayerMgr and lends the manager out through
 * its arrow operator. changeAndUndo and undoStroke work on the process-wide UndoStack and end each
 * iteration in the state it began with, so that the next undo has something to take back.
 * turnPreview only sends a turned layer into a chain.
 */
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "layers/LayerMgr.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintChain.h"
#include "tools/PaintTarget.h"

#include <benchmark/benchmark.h>

#include <QTransform>

namespace {

/// A document of full layers, as large as a photo.
class Photo
{
public:
    explicit Photo(int layers)
        : m_manager(nullptr)
    {
        QImage image(4000, 3000, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::darkCyan);
        QList<QImage> images;
        for (int i = 0; i < layers; ++i) {
            // The list shares the pixels of the image it was given, so this write makes QImage
            // copy them before the next layer: each layer gets 48 MB of its own. Layer 2 has three
            // clear pixels, at x 0 to 2.
            image.setPixel(i, 0, 0);
            images.append(image);
        }
        m_manager.slotSetImageList(m_manager.generateDocumentId(), LayerList(images));
    }
    ~Photo() { m_manager.deleteDocument(m_manager.currentImageList()); }

    LayerMgr* operator->() { return &m_manager; }
    /// As the canvas reads it after each change.
    void show() { benchmark::DoNotOptimize(m_manager.output(m_manager.inputRect())); }

private:
    LayerMgr m_manager;
};

void changeAndUndo(benchmark::State& state, const QTransform& transform)
{
    Photo photo(int(state.range(0)));
    for (auto _ : state) {
        photo->mutableCanvas()->modifyCanvas(photo->inputRect(), transform);
        photo.show();
        UndoStack::instance()->stack()->undo();
        photo.show();
    }
}

void undoStroke(benchmark::State& state)
{
    Photo photo(int(state.range(0)));
    QImage stroke(600, 400, QImage::Format_ARGB32_Premultiplied);
    stroke.fill(Qt::red);
    photo->chain(stroke, QRect(1000, 1000, 600, 400));
    photo.show();
    for (auto _ : state) {
        UndoStack::instance()->stack()->undo();
        photo.show();
        // The redo restores the stroke for the next undo and stays out of the time.
        state.PauseTiming();
        UndoStack::instance()->stack()->redo();
        photo.show();
        state.ResumeTiming();
    }
}

/// One mouse move while a full layer is turned; the display takes the pixels and does no more.
void turnPreview(benchmark::State& state)
{
    struct Display : PaintTarget
    {
        QRect inputRect() const override { return rect; }
        void chain(const QImage&, const QRect&) override {}
        QRect rect;
    } display;
    const int percent = int(state.range(0));
    // 25 gives 1000 by 750 pixels, 100 the full 4000 by 3000.
    display.rect = QRect(0, 0, 40 * percent, 30 * percent);
    PaintChain chain;
    chain.addTarget(&display);
    Photo photo(1);
    double angle = 0;
    for (auto _ : state) {
        // QTransform puts each further step before the earlier ones, so a point is moved by
        // (-2000, -1500), turned and moved back: the centre (2000, 1500) stays in place.
        QTransform turn = QTransform().translate(2000, 1500).rotate(angle += 1);
        photo->visualize(turn.translate(-2000, -1500), &chain);
    }
}

} // namespace

BENCHMARK(turnPreview)
    ->ArgName("zoom")
    ->Arg(25)
    ->Arg(100)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(changeAndUndo, halved, QTransform::fromScale(0.5, 0.5))
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(changeAndUndo, mirrored, QTransform(-1, 0, 0, 1, 4000, 0))
    ->ArgName("layers")
    ->Arg(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
// Here x becomes 3000 - y and y becomes x, so (4000, 3000) goes to (0, 4000) and nothing gets
// negative coordinates.
BENCHMARK_CAPTURE(changeAndUndo, turned, QTransform(0, 1, -1, 0, 3000, 0))
    ->ArgName("layers")
    ->Arg(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(undoStroke)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
