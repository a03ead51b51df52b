#include "TestCase.h"

#include "app/Startup.h"

#include <QApplication>
#include <QDialog>
#include <QLineEdit>

class StartupTest : public QObject
{
    Q_OBJECT

private slots:
    /// Filters and exports work on with their dialog's answers when the window is active again.
    void inputMethodsStayWhenAClosedDialogIsDeleted()
    {
        const Startup startup;
        QVERIFY(startup.isReady());
        QLineEdit line;
        line.show();
        const QObject* writing = nullptr;
        connect(qApp, &QGuiApplication::focusObjectChanged, this,
                [&](const QObject* told) { writing = told; });
        auto dialog = std::make_unique<QDialog>(&line);
        new QLineEdit(dialog.get());
        dialog->setModal(true);
        dialog->show();
        QVERIFY(QTest::qWaitForWindowActive(dialog.get()));
        dialog->close();
        line.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&line));
        dialog.reset();
        QTRY_COMPARE(writing, &line);
    }
};

static const TestCase<StartupTest> startupTest("StartupTest");
#include "StartupTest.moc"
