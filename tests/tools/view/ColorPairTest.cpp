#include "TestCase.h"

#include "tools/view/ColorPicker.h"
#include "tools/view/ToolGlobalSettings.h"
#include "tools/view/ToolGlobalSettingsUi.h"

#include <QAction>
#include <QColorDialog>
#include <QShortcut>
#include <QToolButton>

class ColorPairTest : public QObject
{
    Q_OBJECT

private slots:
    void swapsAndResets()
    {
        ToolGlobalSettings pair(nullptr);
        const auto widgets = pair.toolWidgets();
        auto ui = static_cast<ToolGlobalSettingsUi*>(widgets[0].second);
        QCOMPARE(pair.foregroundColor(), QColor(Qt::black));
        QCOMPARE(pair.backgroundColor(), QColor(Qt::white));
        pair.setColorPen(Qt::red);
        pair.toolActions()[0].second->trigger();
        QCOMPARE(pair.backgroundColor(), QColor(Qt::red));
        QTest::mouseClick(ui, Qt::RightButton, {}, {50, 10});
        QCOMPARE(pair.foregroundColor(), QColor(Qt::red));
        static_cast<QToolButton*>(widgets[2].second)->click();
        QCOMPARE(pair.foregroundColor(), QColor(Qt::black));
    }

    void swatchesEditTheirColour()
    {
        ToolGlobalSettingsUi ui;
        const QColor veil(10, 20, 30, 40);
        const auto pick = [&](const QPoint& pos, QDialog::DialogCode end) {
            QTimer::singleShot(0, &ui, [&, end] {
                auto dialog = ui.findChild<QColorDialog*>();
                dialog->setCurrentColor(veil);
                static_cast<QDialog*>(dialog)->done(end);
            });
            QTest::mouseClick(&ui, Qt::LeftButton, {}, pos);
        };
        pick({21, 11}, QDialog::Rejected);
        QCOMPARE(ui.foregroundColor(), QColor(Qt::black));
        pick({21, 11}, QDialog::Accepted);
        QCOMPARE(ui.foregroundColor(), veil);
        QCOMPARE(ui.backgroundColor(), QColor(Qt::white));
        pick({8, 5}, QDialog::Accepted);
        QCOMPARE(ui.backgroundColor(), veil);
    }

    void loupeStaysOnTheScreen_data()
    {
        QTest::addColumn<QPoint>("pos");
        QTest::addColumn<QRect>("loupe");
        QTest::newRow("middle") << QPoint(700, 500) << QRect(730, 391, 120, 90);
        QTest::newRow("top") << QPoint(10, 50) << QRect(40, 71, 120, 90);
        QTest::newRow("right") << QPoint(1400, 500) << QRect(1250, 391, 120, 90);
    }

    void loupeStaysOnTheScreen()
    {
        QFETCH(QPoint, pos);
        QFETCH(QRect, loupe);
        QImage desktop(1440, 900, QImage::Format_ARGB32);
        desktop.fill(QColor(255, 0, 0, 100));
        FullPicker picker(desktop, desktop.rect());
        QTest::mousePress(&picker, Qt::LeftButton, {}, pos);
        QCOMPARE(picker.loupe(), loupe);
        QCOMPARE(picker.color(), QColor(Qt::red));
    }

    void picksIntoThePair()
    {
        ToolGlobalSettings pair(nullptr);
        ColorPicker picker(nullptr);
        picker.setupToolGlobalSettings(&pair);
        QSignalSpy ended(&picker, &Tool::deactivated);
        const auto overlay = [&] {
            picker.activateInStack();
            for (QWidget* window : QApplication::topLevelWidgets())
                if (auto found = qobject_cast<FullPicker*>(window); found && found->isVisible())
                    return found;
            return static_cast<FullPicker*>(nullptr);
        };
        emit overlay()->picked(Qt::green, BackgroundColor);
        emit overlay()->picked(Qt::blue, ForegroundColor);
        emit overlay()->picked(QColor(), ForegroundColor);
        QTest::keyClick(overlay(), Qt::Key_Escape);
        QCOMPARE(pair.backgroundColor(), QColor(Qt::green));
        QCOMPARE(pair.foregroundColor(), QColor(Qt::blue));
        QCOMPARE(ended.size(), 4);
        QVERIFY(!picker.toolActions()[0].second->isChecked());
    }

    /// Where nobody may read the screen.
    void picksFromTheWindow()
    {
        QWidget window;
        window.setPalette(QColor(Qt::red));
        QWidget canvas(&window);
        QShortcut shortcut(Qt::Key_B, &window);
        const QSignalSpy triggered(&shortcut, &QShortcut::activated);
        window.show();
        canvas.setFocus();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        ToolGlobalSettings pair(nullptr);
        ColorPicker tool(nullptr);
        tool.setupToolGlobalSettings(&pair);

        qputenv("WAYLAND_DISPLAY", "any");
        tool.activateInStack();
        qunsetenv("WAYLAND_DISPLAY");
        auto* picker = window.findChild<FullPicker*>();
        QVERIFY(picker);
        QCOMPARE(picker->geometry(), window.rect());
        QTest::keyClick(window.windowHandle(), Qt::Key_B);
        QCOMPARE(triggered.size(), 0);
        QTest::mouseClick(picker, Qt::LeftButton, {}, {5, 5});
        QCOMPARE(pair.foregroundColor(), QColor(Qt::red));
        QVERIFY(canvas.hasFocus());
    }
};

static const TestCase<ColorPairTest> colorPairTest("ColorPairTest");
#include "ColorPairTest.moc"
