#include "widgets/LongWork.h"

#include "widgets/WaitCursor.h"
#include "widgets/WaitPanel.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QThread>

#include <atomic>
#include <exception>
#include <memory>

namespace {

/// Most work is done before anyone misses it.
constexpr int PATIENCE = 500;
/// Most files are open by then: nothing is lost that was pressed meanwhile.
constexpr int UNTIL_BUTTON = 2000;
constexpr int FRAME = 20;

} // namespace

void LongWork::wait(const QString& text, const std::function<void(const HVUtils::Progress&)>& work,
                    const Stop& stop)
{
    if (QThread::currentThread() != QCoreApplication::instance()->thread()) {
        work([](int) {});
        return;
    }
    std::atomic<int> percent = WaitPanel::UNKNOWN;
    std::exception_ptr failure;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        try {
            work([&](int now) { percent = now; });
        } catch (...) {
            failure = std::current_exception();
        }
    }));
    const WaitCursor cursor;
    thread->start();
    // There was no memory for another thread.
    if (!thread->isRunning() && !thread->isFinished()) return work([](int) {});
    if (!thread->wait(QDeadlineTimer(PATIENCE))) {
        WaitPanel panel(text);
        const auto follow = [&](const QDeadlineTimer& end) {
            while (!end.hasExpired() && !thread->wait(QDeadlineTimer(FRAME)))
                panel.showPercent(percent);
        };
        if (stop.request) {
            follow(QDeadlineTimer(UNTIL_BUTTON - PATIENCE));
            if (!thread->isFinished()) panel.addButton(stop.text, stop.request);
        }
        follow(QDeadlineTimer::Forever);
    }
    if (failure) std::rethrow_exception(failure);
}

void LongWork::runSteps(const QString& text, int count, const std::function<void()>& step)
{
    const WaitCursor cursor;
    QElapsedTimer time;
    time.start();
    std::unique_ptr<WaitPanel> panel;
    for (int done = 0; done < count; ++done) {
        if (time.elapsed() >= PATIENCE) {
            if (!panel) panel = std::make_unique<WaitPanel>(text);
            panel->showPercent(100 * done / count);
        }
        step();
    }
}
