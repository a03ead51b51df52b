#include "widgets/LongWork.h"

#include "widgets/DialogOwner.h"
#include "widgets/WaitCursor.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QDialog>
#include <QDialogButtonBox>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QThread>
#include <QTimer>
#include <QVBoxLayout>
#include <QWindow>

#include <algorithm>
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
    explicit WaitWindow(const QString& text, const LongWork::Stop& stop = {})
        : QDialog(dialogOwner(), Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
        , m_bar(new QProgressBar)
        , m_stop(stop.request)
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
        if (!m_stop) return;
        setWindowFlag(Qt::WindowCloseButtonHint);
        auto* buttons = new QDialogButtonBox;
        QPushButton* button = buttons->addButton(stop.text, QDialogButtonBox::RejectRole);
        // Return and Space may still be meant for what was there before.
        button->setAutoDefault(false);
        button->setFocusPolicy(Qt::NoFocus);
        connect(buttons, &QDialogButtonBox::rejected, this, &WaitWindow::reject);
        layout->addWidget(buttons);
    }

    void show(int percent)
    {
        m_bar->setRange(0, percent == UNKNOWN ? 0 : 100);
        m_bar->setValue(percent);
        QDialog::show();
    }
    /// It stays until the work has ended.
    void reject() override
    {
        if (m_stop) m_stop();
    }

private:
    QProgressBar* m_bar;
    std::function<void()> m_stop;
};

/// Keeps from all other windows what reaches them although a modal one is open: pens, drops and,
/// until that has the focus, what an input method writes.
class InputGuard : public QObject
{
public:
    explicit InputGuard(const QWidget* window)
        : m_window(window)
    {
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        static constexpr QEvent::Type INPUT[] = {QEvent::InputMethod, QEvent::TabletPress,
                                                 QEvent::TabletMove, QEvent::Drop};
        // Something else may ask the user meanwhile.
        if (QApplication::activeModalWidget() != m_window) return false;
        const auto* widget = qobject_cast<QWidget*>(receiver);
        const bool isOwn =
            widget ? widget->window() == m_window : receiver == m_window->windowHandle();
        return !isOwn &&
               std::find(std::begin(INPUT), std::end(INPUT), event->type()) != std::end(INPUT);
    }

private:
    const QWidget* m_window;
};

void showProgress(const QThread& thread, const QString& text, const std::atomic<int>& percent,
                  const LongWork::Stop& stop)
{
    WaitWindow window(text, stop);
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
    const InputGuard guard(&window);
    loop.exec(stop.request ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
}

} // namespace

void LongWork::wait(const QString& text, const std::function<void(const HVUtils::Progress&)>& work,
                    const Stop& stop)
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
    if (!thread->wait(QDeadlineTimer(PATIENCE))) showProgress(*thread, text, percent, stop);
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
