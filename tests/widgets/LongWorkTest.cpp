#include "TestCase.h"

#include "tools/Command.h"
#include "widgets/LongWork.h"
#include "widgets/WaitPanel.h"

#include <QAction>
#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QMainWindow>
#include <QProgressBar>
#include <QPushButton>

#include <atomic>

namespace {

class Paper : public QMainWindow
{
public:
    QString m_events;

protected:
    void tabletEvent(QTabletEvent*) override { m_events += "pen "; }
    void mousePressEvent(QMouseEvent*) override { m_events += "press "; }
    void mouseMoveEvent(QMouseEvent*) override { m_events += "move "; }
    void mouseReleaseEvent(QMouseEvent*) override { m_events += "release "; }
};

} // namespace

class LongWorkTest : public QObject
{
    Q_OBJECT

private slots:
    void bringsBackResultsAndFailures()
    {
        QCOMPARE(LongWork::run("Work", [] { return 7; }), 7);
        const auto fail = []() -> int { throw std::runtime_error("failed"); };
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, LongWork::run("Work", fail));
    }

    void showsStepsInThisThread()
    {
        QMainWindow window;
        window.show();
        QList<int> shown;
        LongWork::runSteps("Work", 4, [&] {
            const WaitPanel* panel = WaitPanel::current();
            shown.append(panel ? panel->findChild<QProgressBar*>()->value() : -1);
            QThread::msleep(300);
        });
        QCOMPARE(shown.first(), -1);
        QCOMPARE(shown.last(), 75);
        QVERIFY(!WaitPanel::current());
    }

    void showsHowFarItIs()
    {
        QMainWindow window;
        window.show();
        std::atomic<int> shown = -1;
        inSight([&] { shown = WaitPanel::current()->findChild<QProgressBar*>()->value(); });
        const bool done = LongWork::run("Work", [&](const HVUtils::Progress& report) {
            report(40);
            for (int i = 0; i < 100 && shown != 40; ++i) QThread::msleep(50);
            return true;
        });
        QVERIFY(done);
        QCOMPARE(shown.load(), 40);
        QVERIFY(!WaitPanel::current());
    }

    void showsItselfWhereTheUserWorks()
    {
        const auto findWindow = [this] {
            std::atomic<const QWidget*> window = nullptr;
            inSight([&] { window = WaitPanel::current()->parentWidget(); });
            return LongWork::run("Work", [&] { return waitFor(window); });
        };
        QMainWindow window;
        window.show();
        QWidget popup(&window, Qt::Popup);
        popup.show();
        QCOMPARE(findWindow(), &window);
        QVERIFY(popup.isHidden());
        QDialog dialog(&window);
        dialog.setModal(true);
        dialog.show();
        QCOMPARE(findWindow(), &dialog);
    }

    /// A screen reader does not ask whether the window takes input.
    void startsNoCommandMeanwhile()
    {
        QMainWindow window;
        window.show();
        QAction entry(&window);
        entry.setCheckable(true);
        int started = 0;
        connectCommand(&entry, &window, [&] { ++started; });
        std::atomic<bool> isTried = false;
        inSight([&] {
            if (!isTried) entry.trigger();
            isTried = true;
        });
        LongWork::run("Work", [&] { return waitFor(isTried); });
        QVERIFY(isTried);
        QVERIFY(started == 0 && !entry.isChecked());
        entry.trigger();
        QVERIFY(started == 1 && entry.isChecked());
        // Nor below a dialog.
        QDialog dialog(&window);
        dialog.setModal(true);
        dialog.show();
        entry.trigger();
        QVERIFY(started == 1 && entry.isChecked());
    }

    /// They have waited until there is one, and may lie just under it.
    void itsButtonTakesNoEarlierClicks()
    {
        struct Click : QObject
        {
            bool eventFilter(QObject* receiver, QEvent* event) override
            {
                auto* button = qobject_cast<QPushButton*>(receiver);
                if (button && event->type() == QEvent::Show) button->click();
                return false;
            }
        } click;
        QMainWindow window;
        window.show();
        qApp->installEventFilter(&click);
        std::atomic<bool> isReady = false;
        std::atomic<bool> isStopped = false;
        inSight([&] {
            const auto* button = WaitPanel::current()->findChild<QPushButton*>();
            isReady = button && button->isVisible() && button->isEnabled();
        });
        QVERIFY(LongWork::run("Work", [&] { return waitFor(isReady); },
                              {"Stop", [&] { isStopped = true; }}));
        QVERIFY(!isStopped);
    }

    /// Whoever comes back to the canvas during the work gives it the next keys.
    void knowsAfterwardsWhereThePointerIs()
    {
        Paper window;
        window.show();
        std::atomic<bool> isBack = false;
        inSight([&] {
            if (isBack) return;
            QEnterEvent enter({5, 5}, {5, 5}, window.mapToGlobal(QPointF(5, 5)));
            QApplication::sendEvent(window.windowHandle(), &enter);
            isBack = true;
        });
        LongWork::run("Work", [&] { return waitFor(isBack); });
        QVERIFY(isBack && window.underMouse());
    }

    void canBeStoppedAndNothingElse()
    {
        Paper window;
        QLineEdit line(&window);
        QAction entry(&window);
        entry.setShortcut(Qt::CTRL | Qt::Key_K);
        window.addAction(&entry);
        const QSignalSpy triggered(&entry, &QAction::triggered);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));

        std::atomic<bool> isStopped = false;
        inSight([&] {
            if (isStopped) return;
            QTest::keyClick(window.windowHandle(), Qt::Key_K, Qt::ControlModifier);
            QTest::keyClick(window.windowHandle(), Qt::Key_A);
            QInputMethodEvent text;
            text.setCommitString("written");
            QApplication::sendEvent(&line, &text);
            const QPointF place(window.width() - 1, window.height() - 1);
            QTabletEvent pen(QEvent::TabletPress, QPointingDevice::primaryPointingDevice(), place,
                             window.mapToGlobal(place), 1, 0, 0, 0, 0, 0, Qt::NoModifier,
                             Qt::LeftButton, Qt::LeftButton);
            QApplication::sendEvent(window.windowHandle(), &pen);
            QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, place.toPoint());
            QVERIFY(!window.close() && !isStopped);
            QTest::keyClick(window.windowHandle(), Qt::Key_Escape);
        });
        QVERIFY(LongWork::run("Work", [&] { return waitFor(isStopped); },
                              {"Stop", [&] { isStopped = true; }}));
        QCOMPARE(window.m_events, "");
        QCOMPARE(triggered.size(), 0);
        QCOMPARE(line.text(), "");
    }

private:
    /// Does this again and again as long as there is a panel.
    void inSight(const std::function<void()>& what)
    {
        m_user = std::make_unique<QTimer>();
        connect(m_user.get(), &QTimer::timeout, this, [what] {
            const WaitPanel* panel = WaitPanel::current();
            if (panel && panel->isVisible()) what();
        });
        m_user->start(20);
    }

    template <class Value>
    static Value waitFor(const std::atomic<Value>& value)
    {
        for (int i = 0; i < ENDLESS / 50 && !value; ++i) QThread::msleep(50);
        return value;
    }

    std::unique_ptr<QTimer> m_user;
};

static const TestCase<LongWorkTest> longWorkTest("LongWorkTest");
#include "LongWorkTest.moc"
