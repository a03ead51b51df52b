#include "widgets/LongWork.h"

#include "widgets/WaitCursor.h"
#include "widgets/WaitPanel.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QThread>
#include <QTimer>

#include <atomic>
#include <exception>
#include <memory>

namespace {

/// Most work is done before anyone misses it.
constexpr int PATIENCE = 500;

void showProgress(const QThread& thread, const QString& text, const std::atomic<int>& percent,
                  const LongWork::Stop& stop)
{
    WaitPanel panel(text);
    if (stop.request) panel.addButton(stop.text, stop.request);
    QEventLoop loop;
    QTimer timer;
    const auto follow = [&] {
        if (thread.isFinished()) {
            loop.quit();
        } else {
            panel.showPercent(percent);
        }
    };
    QObject::connect(&timer, &QTimer::timeout, &panel, follow);
    QObject::connect(&thread, &QThread::finished, &loop, &QEventLoop::quit);
    panel.showPercent(percent);
    constexpr int REFRESH = 100;
    timer.start(REFRESH);
    if (!thread.isFinished()) loop.exec();
}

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
    if (!thread->wait(QDeadlineTimer(PATIENCE))) showProgress(*thread, text, percent, stop);
    thread->wait();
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
            QCoreApplication::processEvents();
        }
        step();
    }
}
