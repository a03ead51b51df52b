#include "DialogAnswers.h"
#include "TestCase.h"
#include "app/CreateDocument.h"
#include "app/PreferencesDialog.h"
#include "app/WellcomeScreen.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>

namespace {

template <class T>
T* child(QWidget& dialog, const char* name)
{
    return dialog.findChild<T*>(name);
}

void type(QWidget& dialog, const char* field, const QString& text)
{
    auto* edit = child<QLineEdit>(dialog, field);
    edit->selectAll();
    QTest::keyClicks(edit, text);
    emit edit->editingFinished();
}

void choose(QWidget& dialog, const char* box, const QString& entry)
{
    auto* combo = child<QComboBox>(dialog, box);
    combo->setCurrentText(entry);
    emit combo->textActivated(entry);
}

class PreferencePage : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(int preferenceCount MEMBER m_count)
    Q_PROPERTY(bool PreferenceOther MEMBER m_other)

public:
    PreferencePage() { setWindowTitle("Page"); }

    int m_count = 3;
    bool m_other = false;
};

} // namespace

class DialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QSettings().clear(); }

    void newDocumentTakesAnyUnit_data()
    {
        QTest::addColumn<QString>("unit");
        QTest::addColumn<QString>("width");
        QTest::addColumn<QString>("resolution");
        QTest::addColumn<int>("pixels");
        QTest::newRow("as opened") << "Pixels"
                                   << "640"
                                   << "72" << 640;
        QTest::newRow("whole pixels") << "Millimeters"
                                      << "210"
                                      << "300" << 2480;
        QTest::newRow("point") << "Inches"
                               << "8.5"
                               << "72" << 612;
        QTest::newRow("comma") << "Centimeters"
                               << "2,54"
                               << "100" << 100;
        QTest::newRow("empty") << "Pixels"
                               << ""
                               << "72" << 0;
        QTest::newRow("no resolution") << "Inches"
                                       << "4"
                                       << "" << 0;
    }

    void newDocumentTakesAnyUnit()
    {
        QFETCH(const QString, unit);
        QFETCH(const QString, width);
        QFETCH(const QString, resolution);
        CreateDocument dialog;
        choose(dialog, "units", unit);
        child<QLineEdit>(dialog, "txtWidth")->setText(width);
        child<QLineEdit>(dialog, "leResolution")->setText(resolution);
        QTEST(dialog.documentSize().width(), "pixels");
        QCOMPARE(dialog.dpi(), resolution.toInt());
    }

    void newDocumentRefusesWhatIsTooLarge()
    {
        CreateDocument dialog;
        dialog.show();
        auto* width = child<QLineEdit>(dialog, "txtWidth");
        width->selectAll();
        QTest::keyClicks(width, "12000");
        QCOMPARE(width->text(), "12000");
        DialogAnswers answers({QMessageBox::Ok});
        dialog.accept();
        QCOMPARE(answers.texts, QStringList("Please enter a width and a height of at most 5000."));
        QVERIFY(dialog.isVisible());
        // Paper of that size is fine, however many pixels it has.
        choose(dialog, "cbPreset", "A4");
        dialog.accept();
        QVERIFY(!dialog.isVisible());
    }

    void presetsFillTheFieldsUntilTheyAreChanged()
    {
        CreateDocument dialog;
        auto* presets = child<QComboBox>(dialog, "cbPreset");
        choose(dialog, "cbPreset", "A4");
        QCOMPARE(child<QLineEdit>(dialog, "txtWidth")->text(), "210");
        QCOMPARE(child<QComboBox>(dialog, "units")->currentText(), "Millimeters");
        // Leaving a field says that its editing has ended.
        emit child<QLineEdit>(dialog, "txtWidth")->editingFinished();
        QCOMPARE(presets->currentText(), "A4");
        choose(dialog, "cbPreset", "Custom");
        QCOMPARE(child<QLineEdit>(dialog, "txtHeight")->text(), "297");

        choose(dialog, "cbPreset", "A4");
        type(dialog, "txtHeight", "200");
        QCOMPARE(presets->currentText(), "Custom");
        choose(dialog, "cbPreset", "A4");
        choose(dialog, "units", "Inches");
        QCOMPARE(presets->currentText(), "Custom");
        QCOMPARE(child<QLineEdit>(dialog, "txtWidth")->text(), "8.268");
        choose(dialog, "units", "Pixels");
        QCOMPARE(child<QLineEdit>(dialog, "txtWidth")->text(), "595");
    }

    void ownPresetsAreKeptOnce()
    {
        CreateDocument dialog;
        type(dialog, "txtWidth", "123");
        type(dialog, "txtHeight", "45");
        DialogAnswers answers({QMessageBox::Ok, QMessageBox::Ok, QMessageBox::Ok});
        auto* save = child<QPushButton>(dialog, "btnSavePreset");
        save->click();
        save->click();
        choose(dialog, "units", "Inches");
        type(dialog, "txtWidth", "8.5");
        save->click();
        QCOMPARE(answers.texts,
                 QStringList({"New preset was successfully saved", "This preset already exists",
                              "Preset not saved. Input data incorrect"}));
        choose(dialog, "cbPreset", "123 x 45, Custom Preset");
        QCOMPARE(dialog.documentSize(), QSize(123, 45));
    }

    void welcomeOffersRecentFiles()
    {
        QVERIFY(
            !child<QPushButton>(*std::make_unique<WellcomeScreen>(), "btOpenRecent")->isEnabled());
        QSettings().setValue("recent_files", QStringList({"/photos/lake.vrk", "lake.png"}));
        WellcomeScreen welcome;
        QSignalSpy opened(&welcome, &WellcomeScreen::openRecent);
        welcome.show();
        child<QPushButton>(welcome, "btOpenRecent")->click();
        auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        QVERIFY(menu && welcome.isVisible());
        QCOMPARE(menu->actions().size(), 2);
        QCOMPARE(menu->actions().last()->text(), "lake.png");
        menu->actions().first()->trigger();
        QCOMPARE(opened.value(0), QVariantList({"/photos/lake.vrk", true}));
        QVERIFY(!welcome.isVisible());
    }

    void welcomeKeepsItsChoicesHoweverItIsClosed()
    {
        const char* const key = "show_welcome_screen_on_startup";
        WellcomeScreen welcome;
        welcome.show();
        child<QCheckBox>(welcome, "cbShowOnStartUp")->setChecked(false);
        welcome.close();
        QCOMPARE(QSettings().value(key, true).toBool(), false);
        QSignalSpy created(&welcome, &WellcomeScreen::create);
        welcome.show();
        child<QPushButton>(welcome, "btNew")->click();
        QCOMPARE(created.size(), 1);

        QVERIFY(welcome.isNeedUpdateKyxFilters());
        child<QCheckBox>(welcome, "cbUpdateTemplates")->setChecked(false);
        QVERIFY(!WellcomeScreen().isNeedUpdateKyxFilters());
    }

    void preferencesKeepThePagesOfTools()
    {
        QSettings().setValue("Page.preferenceCount", 7);
        PreferencesDialog dialog;
        auto* page = new PreferencePage;
        dialog.addPreferencesTab(page);
        QCOMPARE(page->m_count, 7);
        page->m_count = 8;
        dialog.reject();
        QCOMPARE(QSettings().value("Page.preferenceCount").toInt(), 7);
        dialog.accept();
        QCOMPARE(QSettings().value("Page.preferenceCount").toInt(), 8);
        QVERIFY(!QSettings().contains("Page.PreferenceOther"));
    }

    void preferencesShowWhatTheWelcomeDialogStored()
    {
        PreferencesDialog dialog;
        QSettings().setValue("show_welcome_screen_on_startup", false);
        dialog.show();
        QVERIFY(!child<QCheckBox>(dialog, "cbShowWelcomeScreen")->isChecked());
        dialog.accept();
        QCOMPARE(QSettings().value("show_welcome_screen_on_startup").toBool(), false);
    }
};

static const TestCase<DialogsTest> dialogsTest("DialogsTest");
#include "DialogsTest.moc"
