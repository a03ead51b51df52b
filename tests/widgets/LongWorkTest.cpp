#include "TestCase.h"

#include "tools/Command.h"
#include "widgets/LongWork.h"

#include <QAction>
#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QMainWindow>
#include <QProgressBar>

#include <atomic>

namespace {

class Paper : public QWidget
{
public:
    int m_presses = 0;

protected:
    void tabletEvent(QTabletEvent* event) override
    {
        m_presses += event->type() == QEvent::TabletPress;
    }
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
        QList<int> shown;
        LongWork::runSteps("Work", 4, [&] {
            const QWidget* window = QApplication::activeModalWidget();
            shown.append(window ? window->findChild<QProgressBar*>()->value() : -1);
            QThread::msleep(300);
        });
        QCOMPARE(shown.first(), -1);
        QCOMPARE(shown.last(), 75);
        QVERIFY(!QApplication::activeModalWidget());
    }

    void showsHowFarItIs()
    {
        std::atomic<int> shown = -1;
        QTimer look;
        connect(&look, &QTimer::timeout, this, [&] {
            const QWidget* window = QApplication::activeModalWidget();
            if (window) shown = window->findChild<QProgressBar*>()->value();
        });
        look.start(20);
        const bool done = LongWork::run("Work", [&](const HVUtils::Progress& report) {
            report(40);
            for (int i = 0; i < 100 && shown != 40; ++i) QThread::msleep(50);
            return true;
        });
        QVERIFY(done);
        QCOMPARE(shown.load(), 40);
        QVERIFY(!QApplication::activeModalWidget());
    }

    /// As when a file is opened by a double click, or right after another dialog.
    void belongsToAWindowWhileNoneIsActive()
    {
        const auto findOwner = [] {
            std::atomic<const QWidget*> owner = nullptr;
            const QWidget* const before = QApplication::activeModalWidget();
            QTimer look;
            connect(&look, &QTimer::timeout, &look, [&] {
                const QWidget* window = QApplication::activeModalWidget();
                if (window != before) owner = window->parentWidget();
            });
            look.start(20);
            return LongWork::run("Work", [&] {
                for (int i = 0; i < ENDLESS / 50 && !owner; ++i) QThread::msleep(50);
                return owner.load();
            });
        };
        QMainWindow window;
        window.setAttribute(Qt::WA_ShowWithoutActivating);
        window.show();
        QCOMPARE(findOwner(), &window);
        QDialog dialog(&window);
        dialog.setAttribute(Qt::WA_ShowWithoutActivating);
        dialog.setModal(true);
        dialog.show();
        QCOMPARE(findOwner(), &dialog);
    }

    /// A screen reader does not ask whether a window blocks them.
    void keepsMenuEntriesFromWorking()
    {
        QWidget window;
        QAction entry(&window);
        entry.setCheckable(true);
        int started = 0;
        connectCommand(&entry, &window, [&] { ++started; });
        std::atomic<bool> isTried = false;
        QTimer reader;
        connect(&reader, &QTimer::timeout, this, [&] {
            if (!QApplication::activeModalWidget() || isTried) return;
            entry.trigger();
            isTried = true;
        });
        reader.start(20);
        LongWork::run("Work", [&] {
            for (int i = 0; i < 100 && !isTried; ++i) QThread::msleep(50);
            return true;
        });
        QVERIFY(isTried);
        QVERIFY(started == 0 && !entry.isChecked());
        entry.trigger();
        QCOMPARE(started, 1);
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
        QTimer user;
        connect(&user, &QTimer::timeout, this, [&] {
            QWidget* small = QApplication::activeModalWidget();
            if (!small) return;
            user.stop();
            // Not every desktop gives the focus to the small window at once.
            window.activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(&window));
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
            QVERIFY(!isStopped);
            QTest::keyClick(small, Qt::Key_Escape);
        });
        user.start(20);
        const auto work = [&] {
            for (int i = 0; i < 100 && !isStopped; ++i) QThread::msleep(50);
            return isStopped.load();
        };
        QVERIFY(LongWork::run("Work", work, {"Stop", [&] { isStopped = true; }}));
        QCOMPARE(window.m_presses, 0);
        QCOMPARE(triggered.size(), 0);
        QCOMPARE(line.text(), "");
    }
};

static const TestCase<LongWorkTest> longWorkTest("LongWorkTest");
#include "LongWorkTest.moc"
