#include "TestCase.h"

#include "widgets/KeyboardFocus.h"

#include <QApplication>
#include <QDialog>
#include <QProcess>

#include <xcb/xcb.h>

/// Runs on a display of its own, whose window manager the test is.
class KeyboardFocusOnX11 : public QObject
{
    Q_OBJECT

private slots:
    void staysBehindModalWindowsThatCloseAtOnce()
    {
        installKeyboardFocus();
        xcb_connection_t* const manager = xcb_connect(nullptr, nullptr);
        const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(manager)).data->root;
        const uint32_t mask = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
        xcb_change_window_attributes(manager, root, XCB_CW_EVENT_MASK, &mask);
        xcb_flush(manager);

        QWidget window;
        QDialog dialog(&window);
        window.show();
        xcb_map_window(manager, window.winId());
        xcb_set_input_focus(manager, XCB_INPUT_FOCUS_PARENT, window.winId(), XCB_CURRENT_TIME);
        // It comes after the news about the keyboard, and can be waited for.
        const uint32_t width = window.width() + 50;
        xcb_configure_window(manager, window.winId(), XCB_CONFIG_WINDOW_WIDTH, &width);
        xcb_flush(manager);
        // The manager has not got round to this one yet when it closes.
        dialog.setModal(true);
        dialog.show();
        QTRY_COMPARE_WITH_TIMEOUT(window.width(), int(width), ENDLESS);
        dialog.hide();
        QTRY_VERIFY_WITH_TIMEOUT(window.isActiveWindow(), ENDLESS);
        xcb_disconnect(manager);
    }
};

class KeyboardFocusTest : public QObject
{
    Q_OBJECT

private slots:
    void needsNoDisplay()
    {
        installKeyboardFocus();
        QWidget window;
        window.show();
        QDialog dialog(&window);
        dialog.setModal(true);
        dialog.show();
        dialog.hide();
        QVERIFY(!QApplication::activeModalWidget());
    }

    void isKnownUnderX11()
    {
        QProcess server;
        const auto end = qScopeGuard([&] {
            server.terminate();
            server.waitForFinished();
        });
        server.start("Xvfb", {"-displayfd", "1", "-nolisten", "tcp"});
        while (!server.canReadLine()) QVERIFY(server.waitForReadyRead(ENDLESS));

        QProcess test;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("DISPLAY", ":" + server.readLine().trimmed());
        environment.insert("QT_QPA_PLATFORM", "xcb");
        test.setProcessEnvironment(environment);
        test.setProcessChannelMode(QProcess::MergedChannels);
        test.start(QApplication::applicationFilePath(), {"KeyboardFocusOnX11"});
        QVERIFY(test.waitForFinished(4 * ENDLESS));
        QVERIFY2(test.exitStatus() == QProcess::NormalExit && test.exitCode() == 0,
                 test.readAll().constData());
    }
};

static const TestCase<KeyboardFocusOnX11> keyboardFocusOnX11("KeyboardFocusOnX11");
static const TestCase<KeyboardFocusTest> keyboardFocusTest("KeyboardFocusTest");
#include "KeyboardFocusTest.moc"
