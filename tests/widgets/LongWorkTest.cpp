#include "TestCase.h"

#include "tools/Command.h"
#include "widgets/LongWork.h"

#include <QApplication>
#include <QProgressBar>

#include <atomic>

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
};

static const TestCase<LongWorkTest> longWorkTest("LongWorkTest");
#include "LongWorkTest.moc"
