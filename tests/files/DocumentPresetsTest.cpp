/*
 * Checks the list of document sizes, with built-in ones read from an XML file and custom ones kept
 * in QSettings. Before each test the settings are emptied and the file is written anew. Each call
 * of presetsAfterStart builds a new object from both, as a starting program would, so a test that
 * calls it again sees what was really stored.
 */
#include "TestCase.h"

#include "files/DocumentPresets.h"

#include <QBuffer>

namespace {

// Only Screen, Flat and Photo are to be accepted. The second entry repeats the size and unit of
// Screen, the third has its unit in lower case, and the fourth has a negative side; a zero side
// passes.
constexpr char BUILT_IN[] = R"(<?xml version="1.0"?>
<sizes><group>
  <size width="1024" height="768" units="Pixels" menu_name="Screen" category="Web"/>
  <size width="1024" height="768" units="Pixels" menu_name="Same again" category="Web"/>
  <size width="1024" height="768" units="pixels" menu_name="Unknown unit" category="Web"/>
  <size width="-1" height="768" units="Pixels" menu_name="Negative" category="Web"/>
  <size width="0" height="7" units="Inches" menu_name="Flat" category="Paper"/>
  <size width="8" height="6" units="Inches" menu_name="Photo" category="Paper"/>
</group></sizes>)";

const QString CUSTOM = "Custom presets";

} // namespace

class DocumentPresetsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void readsPresets();
    void addsAndRemoves();
    void keepsCustomPresets();
    void keepsThoseOfAnotherWindow();
    void reportsFailingStore();
    void offersSuppliedPresets();

private:
    DocumentPresets presetsAfterStart() const;

    QTemporaryDir m_folder;
};

DocumentPresets DocumentPresetsTest::presetsAfterStart() const
{
    DocumentPresets presets;
    presets.setupSourceSettings(m_folder.filePath("presets.xml"));
    return presets;
}

void DocumentPresetsTest::init()
{
    QSettings().clear();
    QFile file(m_folder.filePath("presets.xml"));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(BUILT_IN);
}

void DocumentPresetsTest::readsPresets()
{
    const DocumentPresets presets = presetsAfterStart();
    const QMap<QString, QStringList> expected = {{"Paper", {"Flat", "Photo"}}, {"Web", {"Screen"}}};
    QCOMPARE(presets.allPresets(), expected);
    QCOMPARE(presets.sizeTemplateAt("Photo").size(), QSize(8, 6));
    QCOMPARE(presets.sizeTemplateAt("Photo").units(), QString("Inches"));
    QCOMPARE(presets.sizeTemplateAt("Missing").size(), QSize(-1, -1));
    QVERIFY(!presets.sizeTemplateAt("Missing").isValid());
}

void DocumentPresetsTest::addsAndRemoves()
{
    DocumentPresets presets = presetsAfterStart();
    QCOMPARE(presets.addCustomPreset("None", {0, 5}, "Pixels"),
             int(DocumentPresets::IncorrectData));
    // Size and unit decide, not the name: 8 by 6 inches is already Photo. The same name with
    // another unit is accepted, and the custom preset then comes first when that name is looked
    // up.
    QCOMPARE(presets.addCustomPreset("Mine", {8, 6}, "Inches"),
             int(DocumentPresets::AlreadyExists));
    QCOMPARE(presets.addCustomPreset("Photo", {8, 6}, "Picas"), int(DocumentPresets::Saved));
    QCOMPARE(presets.statusOperation(), int(DocumentPresets::Saved));
    QCOMPARE(presets.sizeTemplateAt("Photo").units(), QString("Picas"));
    QVERIFY(presets.isCustomTemplate(presets.sizeTemplateAt("Photo")));
    QCOMPARE(presets.allPresets().firstKey(), CUSTOM);

    presets.removeCustomPreset("Photo", {8, 6}, "Picas");
    // With the custom one gone, the built-in of that name shows again, while the custom group
    // stays, empty.
    QCOMPARE(presets.sizeTemplateAt("Photo").units(), QString("Inches"));
    QVERIFY(presets.allPresets().contains(CUSTOM));
    QVERIFY(presets.allPresets().value(CUSTOM).isEmpty());
}

void DocumentPresetsTest::keepsCustomPresets()
{
    // Each call uses a new object, so the second must keep what the first stored. The name holds
    // characters that are special in XML.
    presetsAfterStart().addCustomPreset("Post & card <1>", {148, 105}, "Millimeters");
    presetsAfterStart().addCustomPreset("Poster", {60, 80}, "Centimeters");
    const DocumentPresets presets = presetsAfterStart();
    QCOMPARE(presets.allPresets().value(CUSTOM), QStringList({"Post & card <1>", "Poster"}));
    QCOMPARE(presets.sizeTemplateAt("Poster").size(), QSize(60, 80));
}

void DocumentPresetsTest::keepsThoseOfAnotherWindow()
{
    DocumentPresets mine = presetsAfterStart();
    // Both are loaded before either writes. Writing back a list remembered from loading would drop
    // the other window's preset or bring back a removed one.
    DocumentPresets theirs = presetsAfterStart();
    mine.addCustomPreset("Mine", {30, 40}, "Pixels");
    theirs.addCustomPreset("Theirs", {50, 60}, "Pixels");
    mine.removeCustomPreset("Mine", {30, 40}, "Pixels");
    QCOMPARE(presetsAfterStart().allPresets().value(CUSTOM), QStringList("Theirs"));
    // Mine has given up this size, so theirs may take it.
    QCOMPARE(theirs.addCustomPreset("Again", {30, 40}, "Pixels"), int(DocumentPresets::Saved));
}

void DocumentPresetsTest::reportsFailingStore()
{
    // A folder in the file's place cannot be written.
    const QString file = QSettings().fileName();
    // A folder cannot be made while a file has that name.
    QFile::remove(file);
    QVERIFY(QDir().mkpath(file));
    DocumentPresets presets = presetsAfterStart();
    QCOMPARE(presets.addCustomPreset("Lost", {30, 40}, "Pixels"),
             int(DocumentPresets::SettingsError));
    // Gives the path back to the settings for the tests that follow.
    QVERIFY(QDir().rmdir(file));
}

void DocumentPresetsTest::offersSuppliedPresets()
{
    const DocumentPresets* presets = DocumentPresets::instance();
    QVERIFY(presets->allPresets().size() > 1);
    for (const QStringList& names : presets->allPresets())
        for (const QString& name : names)
            QVERIFY2(presets->sizeTemplateAt(name).isValid(), qPrintable(name));
}

static const TestCase<DocumentPresetsTest> documentPresetsTest("DocumentPresetsTest");

#include "DocumentPresetsTest.moc"
