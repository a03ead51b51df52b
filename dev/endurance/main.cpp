// A long day of work in one run: strokes, layers and documents by the thousand in the real window.
// Prints how long each round took and how much memory the program holds after it; both should stay
// where they began. Usage: build/dev/endurance [STROKES [LAYERS [DOCUMENTS]]]

#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "app/Startup.h"
#include "canvas/PaintCanvas.h"
#include "canvas/Scale.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "hv_utils/hvu_limits.h"
#include "tools/paint/BrushTool.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QRandomGenerator>

#include <cstdio>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

/// Megabytes of memory in use, without what the allocator only keeps for later.
double usedMemory()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
    return double(HVUtils::residentMemory()) / 1e6;
}

class Worker
{
public:
    explicit Worker(PaintTool* host)
        : m_host(host)
    {
    }

    /// Does `count` pieces of work in ten rounds.
    template <class Work>
    void repeat(const char* name, int count, Work work)
    {
        for (int round = 1; round <= 10; ++round) {
            QElapsedTimer timer;
            timer.start();
            for (int i = 0; i < count / 10; ++i) work();
            std::printf("%-10s %6d  %8.2f ms each  %7.0f MB\n", name, round * count / 10,
                        double(timer.elapsed()) / qMax(1, count / 10), usedMemory());
            std::fflush(stdout);
        }
    }

    void stroke()
    {
        InnerPaintCanvas* canvas = m_host->viewport()->canvas();
        QPoint pos = randomPos();
        send(canvas, QEvent::MouseButtonPress, pos);
        for (int i = 0; i < 5; ++i) {
            pos += QPoint(m_random.bounded(-20, 20), m_random.bounded(-20, 20));
            send(canvas, QEvent::MouseMove, pos);
        }
        send(canvas, QEvent::MouseButtonRelease, pos);
        settle();
    }

    void addAndRemoveLayer()
    {
        m_host->createNewLayer();
        const TEDocument* document = m_host->layerManager()->currentDocument();
        UndoStack::instance()->removeLayer(document->layer(document->layersCount() - 1));
        settle();
    }

    void openAndCloseDocument()
    {
        m_host->createNewDocument(QSize(2000, 1500));
        activateBrush();
        stroke();
        m_host->removeDocument(m_host->currentDocumentId());
        settle();
    }

    void activateBrush() { m_host->tool<BrushTool>()->activate(); }

private:
    QPoint randomPos()
    {
        const QSize size = m_host->viewport()->canvas()->size();
        return {m_random.bounded(qMax(1, size.width())), m_random.bounded(qMax(1, size.height()))};
    }

    /// Deletions that wait for the event loop would wait until the end here.
    static void settle()
    {
        QApplication::processEvents();
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    static void send(QWidget* widget, QEvent::Type type, const QPoint& pos)
    {
        QMouseEvent event(type, pos, widget->mapToGlobal(pos),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton,
                          Qt::NoModifier);
        QApplication::sendEvent(widget, &event);
    }

    PaintTool* m_host;
    QRandomGenerator m_random{1};
};

} // namespace

int main(int argc, char** argv)
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 1;
    const auto amount = [&](int index, int usual) {
        return argc > index ? atoi(argv[index]) : usual;
    };

    MainWindow window;
    window.skipWelcomeScreen();
    PaintTool* host = window.paintTool();
    window.show();
    std::printf("nothing open: %.0f MB\n", usedMemory());
    host->createNewDocument(QSize(2000, 1500));
    Worker worker(host);
    worker.activateBrush();
    worker.repeat("strokes", amount(1, 5000), [&] { worker.stroke(); });
    worker.repeat("layers", amount(2, 200), [&] { worker.addAndRemoveLayer(); });
    worker.repeat("documents", amount(3, 50), [&] { worker.openAndCloseDocument(); });
    std::printf("%d steps in the history\n", UndoStack::instance()->stack()->count());
    host->cleanUndo();
    std::printf("history cleared: %.0f MB\n", usedMemory());
    UndoStack::instance()->setStack(nullptr);
    while (host->hasDocuments()) host->removeDocument(host->currentDocumentId());
    std::printf("all closed: %.0f MB\n", usedMemory());
    return 0;
}
