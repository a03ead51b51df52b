/*
 * Times changes to a document without a window: halving the canvas and undoing that, and undoing a
 * stroke. Photo owns a layer manager with one document of full layers. After each change show()
 * asks the manager for its output, so that the composing counts too. Undo and redo go through the
 * shared UndoStack instance, not through Photo.
 */
#include "canvas/MutableCanvas.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"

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
            // The write detaches the image from the copy in the list, so each layer has pixels of
            // its own in memory instead of sharing one block.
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

void halveAndUndo(benchmark::State& state)
{
    Photo photo(int(state.range(0)));
    for (auto _ : state) {
        photo->mutableCanvas()->modifyCanvas(photo->inputRect(), QTransform::fromScale(0.5, 0.5));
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
    // One stroke before the loop gives the first pass something to undo; the untimed redo provides
    // it for the next.
    photo->chain(stroke, QRect(1000, 1000, 600, 400));
    photo.show();
    for (auto _ : state) {
        UndoStack::instance()->stack()->undo();
        photo.show();
        state.PauseTiming();
        UndoStack::instance()->stack()->redo();
        photo.show();
        state.ResumeTiming();
    }
}

} // namespace

BENCHMARK(halveAndUndo)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(undoStroke)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
