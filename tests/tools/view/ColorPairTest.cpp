#include "TestCase.h"

#include "UserInput.h"
#include "tools/view/ColorPicker.h"
#include "tools/view/ToolGlobalSettings.h"
#include "tools/view/ToolGlobalSettingsUi.h"

#include <QAction>
#include <QColorDialog>
#include <QLineEdit>
#include <QScreen>
#include <QShortcut>
#include <QToolButton>

class ColorPairTest : public QObject
{
    Q_OBJECT

    static QList<FullPicker*> openPickers()
    {
        QList<FullPicker*> pickers;
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* picker = qobject_cast<FullPicker*>(window); picker && picker->isVisible())
                pickers.append(picker);
        return pickers;
    }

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

    /// Of which a unit may have several.
    void picksThePixelUnderThePointer()
    {
        for (const double ratio : {1.0, 1.25, 1.75, 2.0}) {
            QImage desktop(70, 35, QImage::Format_RGB32);
            for (int y = 0; y < desktop.height(); ++y)
                for (int x = 0; x < desktop.width(); ++x) desktop.setPixel(x, y, qRgb(x, y, 0));
            desktop.setDevicePixelRatio(ratio);
            FullPicker picker(desktop, {QPoint(), (desktop.size() / ratio)});
            for (int x = 0; x < desktop.width(); ++x) {
                Mouse().move(&picker, QPointF(x, x / 2) / ratio);
                QCOMPARE(picker.color(), QColor(x, x / 2, 0));
            }
            Mouse().move(&picker, {-1, 0});
            QVERIFY2(!picker.color().isValid(), "the pointer is on another screen");
        }
    }

    void picksIntoThePair()
    {
        ToolGlobalSettings pair(nullptr);
        ColorPicker picker(nullptr);
        picker.setupToolGlobalSettings(&pair);
        QSignalSpy ended(&picker, &Tool::deactivated);
        const auto overlay = [&] {
            picker.activateInStack();
            return openPickers().value(0);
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

    /// Runs with two of them, too.
    void pickersCoverAllScreens()
    {
        ColorPicker tool(nullptr);
        for (const QScreen* screen : QGuiApplication::screens()) {
            tool.activateInStack();
            const QList<FullPicker*> pickers = openPickers();
            QCOMPARE(pickers.size(), QGuiApplication::screens().size());
            const auto there = std::find_if(pickers.begin(), pickers.end(), [&](auto* picker) {
                return picker->geometry() == screen->geometry();
            });
            QVERIFY(there != pickers.end());
            QTest::keyClick((*there)->windowHandle(), Qt::Key_Escape);
            QVERIFY(openPickers().isEmpty());
        }
    }

    /// Where nobody may read the screen, also while a panel has the keyboard.
    void picksFromTheWindow()
    {
        QWidget window;
        window.setPalette(QColor(Qt::red));
        QLineEdit canvas(&window);
        QWidget panel(&window, Qt::Tool);
        QLineEdit field(&panel);
        QShortcut shortcut(Qt::Key_B, &window);
        const QSignalSpy triggered(&shortcut, &QShortcut::activated);
        ToolGlobalSettings pair(nullptr);
        ColorPicker tool(nullptr);
        tool.setupToolGlobalSettings(&pair);

        for (QLineEdit* focus : {&canvas, &field}) {
            focus->window()->show();
            focus->window()->activateWindow();
            focus->setFocus();
            QTRY_VERIFY(focus->hasFocus());
            pair.setColorPen(Qt::black);
            qputenv("WAYLAND_DISPLAY", "any");
            tool.activateInStack();
            qunsetenv("WAYLAND_DISPLAY");
            auto* picker = window.findChild<FullPicker*>(QString(), Qt::FindDirectChildrenOnly);
            QVERIFY(picker);
            QCOMPARE(picker->geometry(), window.rect());
            QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_B);
            QCOMPARE(triggered.size(), 0);
            QCOMPARE(focus->text(), "");
            QTest::mouseClick(picker, Qt::LeftButton, {}, {5, window.height() - 5});
            QCOMPARE(pair.foregroundColor(), QColor(Qt::red));
            QVERIFY(focus->hasFocus());
            QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_A);
            QCOMPARE(focus->text(), "a");
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }
};

static const TestCase<ColorPairTest> colorPairTest("ColorPairTest");
#include "ColorPairTest.moc"
