/*
 * Exercises brush presets through the widgets a user touches: the Save dialog, the popup with its
 * name field and list, and the settings boxes of brush and eraser. Both tools share one preset
 * list, kept in QSettings, so a preset saved from one tool shows up in the other. Each test gets a
 * new PaintHost, and the presets are removed after it, because the loader and the settings outlive
 * the host.
 */
#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTemplatesLoader.h"
#include "tools/paint/BrushTemplatesWidget.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/ButtonContainer.h"
#include "tools/paint/EraserTool.h"

#include <QInputDialog>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSettings>

class BrushPresetsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    template <class T>
    T* tool()
    {
        return (*m_host)->tool<T>();
    }
    QSpinBox* number(Tool* tool, const QString& option)
    {
        return ::option<QSpinBox>(tool->toolSettings(), option);
    }
    // Gives the inside of the tool's first ButtonContainer. The callers use it unchecked, so pass
    // only tools that have one.
    BrushTemplatesWidget* popup(Tool* tool)
    {
        for (const auto& [flags, widget] : tool->toolWidgets())
            if (auto* button = qobject_cast<ButtonContainer*>(widget)) return button->innerWidget();
        return nullptr;
    }
    void press(QWidget* panel, const QString& text)
    {
        for (QPushButton* button : panel->findChildren<QPushButton*>())
            if (button->text() == text) return button->click();
        QFAIL("no such button");
    }
    QStringList listed(Tool* tool)
    {
        popup(tool)->show();
        QStringList names;
        const auto* list = popup(tool)->findChild<QListWidget*>();
        for (int i = 0; i < list->count(); ++i) names << list->item(i)->text();
        popup(tool)->hide();
        return names;
    }
    /// Types a name into the dialog that the button opens.
    void save(Tool* tool, const QString& name)
    {
        // Has to be set up before the press: the click returns only when the dialog has closed, so
        // the timer must fire within the dialog's event loop.
        QTimer::singleShot(0, this, [name] {
            auto* dialog = qobject_cast<QInputDialog*>(QApplication::activeModalWidget());
            QVERIFY(dialog);
            dialog->setTextValue(name);
            dialog->accept();
        });
        press(tool->toolSettings(), "Save");
    }
    // Return loads a known name, in whatever case it is typed, and saves the current brush under
    // an unknown one. The tests rely on both.
    void choose(Tool* tool, const QString& name)
    {
        popup(tool)->show();
        auto* field = popup(tool)->findChild<QLineEdit*>();
        field->setText(name);
        QTest::keyClick(field, Qt::Key_Return);
        popup(tool)->hide();
    }

private slots:
    void init() { m_host = std::make_unique<PaintHost>(); }
    void cleanup()
    {
        m_host.reset();
        for (const QString& name : BrushTemplatesLoader::instance()->presetNameList())
            BrushTemplatesLoader::instance()->removePreset(name);
    }

    void presetsAreOneListForAllBrushes()
    {
        save(tool<BrushTool>(), "A");
        save(tool<EraserTool>(), "B");
        QCOMPARE(listed(tool<EraserTool>()), QStringList({"A", "B"}));
        QCOMPARE(QSettings().value("preset_list").toStringList(), QStringList({"A", "B"}));

        BrushTemplatesWidget* list = popup(tool<EraserTool>());
        list->show();
        // Row 0 holds A. Deleting it must take both of its settings entries, the brush and its
        // preview, and leave B.
        list->findChild<QListWidget*>()->setCurrentRow(0);
        press(list, "Delete");
        list->hide();
        QCOMPARE(listed(tool<BrushTool>()), QStringList("B"));
        QVERIFY(!QSettings().contains("A"));
        QVERIFY(!QSettings().contains("A_preview"));

        // The first Delete All is answered No and leaves B, the second Yes and empties the list.
        // isDone then shows that both questions were asked.
        const DialogAnswers answers({QMessageBox::No, QMessageBox::Yes});
        for (const QStringList& left : {QStringList("B"), QStringList()}) {
            list->show();
            press(list, "Delete All");
            QCOMPARE(listed(tool<BrushTool>()), left);
        }
        QVERIFY(answers.isDone());
    }

    void presetsOfAnotherWindowStay()
    {
        // Written past the loader, as another program instance would do. Saving must read the
        // stored list again and add to it, not write back the names known earlier.
        QSettings().setValue("preset_list", QStringList("Theirs"));
        save(tool<BrushTool>(), "Mine");
        QCOMPARE(listed(tool<BrushTool>()), QStringList({"Theirs", "Mine"}));
    }

    void theNameFieldIsEnough()
    {
        BrushTemplatesWidget* list = popup(tool<BrushTool>());
        list->show();
        list->findChild<QLineEdit*>()->setText("Soft");
        press(list, "Save Current Brush");
        QCOMPARE(listed(tool<BrushTool>()), QStringList("Soft"));
        // Return does the same.
        choose(tool<BrushTool>(), "Softer");
        QCOMPARE(listed(tool<BrushTool>()), QStringList({"Soft", "Softer"}));
        choose(tool<BrushTool>(), "soft");
        QCOMPARE(listed(tool<BrushTool>()), QStringList({"Soft", "Softer"}));
    }

    void savingUnderAKnownNameKeepsTheBrush()
    {
        BrushTool* brush = tool<BrushTool>();
        save(brush, "Soft");
        number(brush, "Size")->setValue(77);
        popup(brush)->show();
        auto* field = popup(brush)->findChild<QLineEdit*>();
        // A complete known name and the loss of focus must not load the preset, or the brush about
        // to be saved would be replaced. Return does load it, which brings the size from 77 back
        // to 50.
        QTest::keyClicks(field, "Soft");
        // As when the mouse presses the button.
        QFocusEvent leaving(QEvent::FocusOut, Qt::MouseFocusReason);
        QApplication::sendEvent(field, &leaving);
        QCOMPARE(number(brush, "Size")->value(), 77);
        QTest::keyClick(field, Qt::Key_Return);
        QCOMPARE(number(brush, "Size")->value(), 50);
        popup(brush)->hide();
    }

    void saysWhenNothingCanBeSaved()
    {
        // A folder in the file's place cannot be written.
        const QString file = QSettings().fileName();
        QFile::remove(file);
        QVERIFY(QDir().mkpath(file));
        BrushTemplatesWidget* list = popup(tool<BrushTool>());
        list->show();
        list->findChild<QLineEdit*>()->setText("Lost");
        const DialogAnswers answers({QMessageBox::Ok});
        press(list, "Save Current Brush");
        QCOMPARE(answers.texts, QStringList("Error saving"));
        // Later tests write their settings to this path, so the folder has to go. rmdir succeeds
        // only on an empty one.
        QVERIFY(QDir().rmdir(file));
    }

    void presetsFitBrushesWithAndWithoutShape()
    {
        const QStringList shared = {"Falloff", "Opacity", "Size", "Offset"};
        const auto setAll = [&](Tool* tool, int first) {
            // Counts up from first, so that no two options share a value and a mix-up shows: 20
            // gives Falloff 20, Opacity 21, Size 22 and Offset 23.
            for (const QString& option : shared) number(tool, option)->setValue(first++);
        };
        const auto values = [&](Tool* tool) {
            QList<int> result;
            for (const QString& option : shared) result << number(tool, option)->value();
            for (const QCheckBox* box : tool->toolSettings()->findChildren<QCheckBox*>())
                result << box->isChecked();
            return result;
        };
        BrushTool* brush = tool<BrushTool>();
        EraserTool* eraser = tool<EraserTool>();
        setAll(brush, 20);
        number(brush, "Angle")->setValue(77);
        brush->toolSettings()->findChildren<QCheckBox*>().first()->setChecked(true);
        save(brush, "Shaped");
        choose(eraser, "shaped");
        QCOMPARE(values(eraser), values(brush));

        setAll(eraser, 40);
        save(eraser, "Plain");
        number(brush, "Angle")->setValue(33);
        choose(brush, "Plain");
        QCOMPARE(values(brush), values(eraser));
        // A preset saved from the eraser must leave the angle alone, so the brush keeps the 33 set
        // just before loading.
        QCOMPARE(number(brush, "Angle")->value(), 33);

        const QList<int> before = values(brush);
        // Bytes that cannot be read as a preset must change nothing, not even some of the options.
        QSettings().setValue("Plain", QByteArray("damaged"));
        choose(brush, "Plain");
        QCOMPARE(values(brush), before);
        press(brush->toolSettings(), "Reset");
        // Falloff, Opacity, Size and Offset, then the three check boxes as 0 or 1. The first box,
        // switched on above, is off again.
        QCOMPARE(values(brush), QList<int>({50, 100, 50, 1, 0, 1, 1}));
    }

    void namesOfOtherDataAreRefused_data()
    {
        QTest::addColumn<QString>("name");
        for (const char* name : {"", "  ", "Mine", " Mine ", "Mine_preview", "preset_list",
                                 "recent_files", "/recent_files", "window", "window/size/x"})
            QTest::newRow(name) << QString(name);
    }
    void namesOfOtherDataAreRefused()
    {
        QFETCH(QString, name);
        // Turns window into a group with a key inside, so names both above and below an existing
        // key are tried: window and window/size/x.
        QSettings().setValue("window/size", 5);
        BrushTemplatesLoader* loader = BrushTemplatesLoader::instance();
        loader->savePreset("Mine", "x", QImage());
        QVERIFY(!loader->isFree(name.trimmed()));
        // Without this a loader that refused every name would pass.
        QVERIFY(loader->isFree("Other"));
    }
};

static const TestCase<BrushPresetsTest> brushPresetsTest("BrushPresetsTest");
#include "BrushPresetsTest.moc"
