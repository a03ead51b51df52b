#include "widgets/LongWork.h"

#include "widgets/WaitCursor.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QDialog>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QLabel>
#include <QProgressBar>
#include <QThread>
#include <QTimer>
#include <QVBoxLayout>

#include <atomic>
#include <exception>
#include <memory>

namespace {

/// Most work is done before anyone misses it.
constexpr int PATIENCE = 500;
constexpr int UNKNOWN = -1;

class WaitWindow : public QDialog
{
public:
    explicit WaitWindow(const QString& text)
        : QDialog(QApplication::activeWindow(),
                  Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
        , m_bar(new QProgressBar)
    {
        constexpr int WIDTH = 320;
        setWindowTitle("Tessaro");
        setWindowModality(Qt::ApplicationModal);
        setMinimumWidth(WIDTH);
        m_bar->setAccessibleName(text);
        m_bar->setTextVisible(false);
        auto* layout = new QVBoxLayout(this);
        layout->addWidget(new QLabel(text));
        layout->addWidget(m_bar);
    }

    void show(int percent)
    {
        m_bar->setRange(0, percent == UNKNOWN ? 0 : 100);
        m_bar->setValue(percent);
        QDialog::show();
    }
    /// The work can't be stopped.
    void reject() override {}

private:
    QProgressBar* m_bar;
};

void showProgress(const QThread& thread, const QString& text, const std::atomic<int>& percent)
{
    WaitWindow window(text);
    QEventLoop loop;
    QTimer timer;
    const auto follow = [&] {
        if (thread.isFinished()) {
            loop.quit();
        } else {
            window.show(percent);
        }
    };
    QObject::connect(&timer, &QTimer::timeout, &window, follow);
    QObject::connect(&thread, &QThread::finished, &loop, &QEventLoop::quit);
    constexpr int REFRESH = 100;
    timer.start(REFRESH);
    window.show(percent);
    // What the user types or clicks in between would meet a document half done.
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

} // namespace

void LongWork::wait(const QString& text, const std::function<void(const HVUtils::Progress&)>& work)
{
    if (QThread::currentThread() != qApp->thread()) {
        work([](int) {});
        return;
    }
    std::atomic<int> percent = UNKNOWN;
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
    if (!thread->wait(QDeadlineTimer(PATIENCE))) showProgress(*thread, text, percent);
    thread->wait();
    if (failure) std::rethrow_exception(failure);
}

void LongWork::runSteps(const QString& text, int count, const std::function<void()>& step)
{
    const WaitCursor cursor;
    QElapsedTimer time;
    time.start();
    std::unique_ptr<WaitWindow> window;
    for (int done = 0; done < count; ++done) {
        if (time.elapsed() >= PATIENCE) {
            if (!window) window = std::make_unique<WaitWindow>(text);
            window->show(100 * done / count);
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        }
        step();
    }
}
