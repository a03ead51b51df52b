#include "TestCase.h"

#include "app/ToolSettingsContainer.h"
#include "app/ToolWidgetsContainer.h"

#include <QScreen>
#include <QSpinBox>

class ToolSettingsContainerTest : public QObject
{
    Q_OBJECT

private slots:
    /// Runs with two screens, too.
    void opensOnItsButtonsScreen()
    {
        const QList<QScreen*> screens = QGuiApplication::screens();
        QWidget window;
        window.move(screens.last()->geometry().topLeft() + QPoint(100, 100));
        ToolSettingsContainer button(&window);
        auto* page = new QSpinBox;
        button.container()->addWidget("tool", page);
        button.container()->showWidget("tool");
        window.show();
        // As on Wayland, where Qt may know the screen, but not the place on it.
        window.windowHandle()->setScreen(screens.first());
        button.click();
        QVERIFY(page->isVisible());
        QVERIFY(screens.last()->geometry().contains(page->window()->geometry()));
    }
};

static const TestCase<ToolSettingsContainerTest>
    toolSettingsContainerTest("ToolSettingsContainerTest");
#include "ToolSettingsContainerTest.moc"
