#include "TestCase.h"

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "PressButton.h"
#include "documents/LayerAdapter.h"
#include "files/ImageSizeTool.h"
#include "files/ImageSizeToolGui.h"
#include "tools/select/SelectionTool.h"
#include "tools/select/Selector.h"

#include <QToolButton>

namespace {

void fill(PaintHost& host, const QRect& rect, QRgb color)
{
    QImage image(rect.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(color);
    host.document()->update(image, rect);
}

} // namespace

class ImageSizeTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QSettings().clear(); }

    void keepsProportions();
    void takesAnyUnit_data();
    void takesAnyUnit();
    void convertsToOtherUnits();
    void takesPresets();
    void placesThePictureOnANewCanvas_data();
    void placesThePictureOnANewCanvas();
    void scalesAllLayersAndDropsTheSelection();
    void growsFromACorner();
    void refusesWhatNoImageCanHold();
    void changesNothingWithoutANewSize();
    void changesNothingOnceAnotherToolIsActive();
};

void ImageSizeTest::keepsProportions()
{
    ImageSizeToolGui dialog(false);
    auto* width = option<QDoubleSpinBox>(&dialog, "Width");
    auto* height = option<QDoubleSpinBox>(&dialog, "Height");
    dialog.setCurrentSize({800, 600});
    width->setValue(400);
    QCOMPARE(height->value(), 300);
    height->setValue(601);
    QCOMPARE(width->value(), 801);
    dialog.setCurrentSize({5640, 3172});
    width->setValue(1600);
    QCOMPARE(height->value(), 900);
    // Photos are larger than what the fields offer.
    dialog.setCurrentSize({4000, 6000});
    dialog.setCurrentResolution(2400);
    QCOMPARE(dialog.newSize(), QSize(4000, 6000));
    QCOMPARE(dialog.newResolution(), 2400);
    width->setValue(5000);
    QCOMPARE(height->value(), 7500);
    // Who types a width and goes on to the height doesn't change the height.
    dialog.setCurrentSize({600, 400});
    dialog.show();
    width->selectAll();
    QTest::keyClicks(width, "250");
    QTest::keyClick(width, Qt::Key_Tab);
    QTest::keyClick(height, Qt::Key_Return);
    QCOMPARE(dialog.newSize(), QSize(250, 167));
    dialog.findChild<QCheckBox*>("cbProportional")->setChecked(false);
    width->setValue(100);
    QCOMPARE(dialog.newSize(), QSize(100, 167));
}

void ImageSizeTest::takesAnyUnit_data()
{
    QTest::addColumn<QString>("unit");
    QTest::addColumn<int>("pixels");
    QTest::newRow("pixels") << "Pixels" << 10;
    QTest::newRow("points") << "Points" << 10;
    QTest::newRow("inches") << "Inches" << 3000;
    QTest::newRow("centimeters") << "Centimeters" << 1181;
}

void ImageSizeTest::takesAnyUnit()
{
    QFETCH(const QString, unit);
    QFETCH(const int, pixels);
    ImageSizeToolGui dialog(false);
    dialog.setCurrentSize({10, 10});
    dialog.setCurrentResolution(300);
    dialog.findChild<QComboBox*>("units")->setCurrentText(unit);
    QCOMPARE(dialog.newSize(), QSize(pixels, pixels));
}

/// A change of the unit leaves the picture as large as it is.
void ImageSizeTest::convertsToOtherUnits()
{
    ImageSizeToolGui dialog(false);
    auto* width = option<QDoubleSpinBox>(&dialog, "Width");
    auto* height = option<QDoubleSpinBox>(&dialog, "Height");
    const auto choose = [&](const QString& unit) {
        auto* units = dialog.findChild<QComboBox*>("units");
        units->setCurrentText(unit);
        emit units->textActivated(unit);
    };
    dialog.setCurrentSize({4001, 3001});
    dialog.setCurrentResolution(2400);
    for (const char* unit : {"Inches", "Picas", "Centimeters", "Pixels"}) {
        choose(unit);
        QCOMPARE(dialog.newSize(), QSize(4001, 3001));
    }
    QCOMPARE(width->text(), "4001");

    dialog.setCurrentSize({4000, 3000});
    dialog.setCurrentResolution(300);
    choose("Centimeters");
    QCOMPARE(width->value(), 33.867);
    width->selectAll();
    QTest::keyClicks(width, "12,5");
    QCOMPARE(height->value(), 9.375);
    QCOMPARE(dialog.newSize(), QSize(1476, 1107));
    choose("Millimeters");
    QCOMPARE(width->value(), 125.0);
}

void ImageSizeTest::takesPresets()
{
    ImageSizeToolGui dialog(false);
    dialog.setCurrentSize({300, 300});
    dialog.findChild<QCheckBox*>("cbProportional")->setChecked(false);
    auto* presets = dialog.findChild<QComboBox*>("cbPreset");
    auto* width = option<QDoubleSpinBox>(&dialog, "Width");
    presets->setCurrentText("A4");
    emit presets->textActivated("A4");
    QCOMPARE(width->value(), 210);
    QCOMPARE(option<QDoubleSpinBox>(&dialog, "Height")->value(), 297);
    QCOMPARE(dialog.findChild<QComboBox*>("units")->currentText(), "Millimeters");
    emit width->editingFinished(); // the focus has only passed by
    QCOMPARE(presets->currentText(), "A4");
    width->setValue(200);
    emit width->editingFinished();
    QCOMPARE(presets->currentText(), "Custom");

    DialogAnswers answers({QMessageBox::Ok, QMessageBox::Ok, QMessageBox::Ok});
    auto* save = dialog.findChild<QPushButton*>("btnSavePresets");
    save->click();
    save->click();
    width->setValue(0);
    save->click();
    QCOMPARE(answers.texts,
             QStringList({"New preset was successfully saved", "This preset already exists",
                          "Preset not saved. Input data incorrect"}));
    QVERIFY(presets->findText("200 x 297, Custom Preset") > 0);
}

void ImageSizeTest::placesThePictureOnANewCanvas_data()
{
    QTest::addColumn<QString>("place");
    QTest::addColumn<QPoint>("corner");
    QTest::newRow("top left") << "Top left" << QPoint(0, 0);
    QTest::newRow("top") << "Top" << QPoint(-50, 0);
    QTest::newRow("right") << "Right" << QPoint(-100, -50);
    QTest::newRow("center") << "Center" << QPoint(-50, -50);
    QTest::newRow("bottom right") << "Bottom right" << QPoint(-100, -100);
}

void ImageSizeTest::placesThePictureOnANewCanvas()
{
    QFETCH(const QString, place);
    QFETCH(const QPoint, corner);
    ImageSizeToolGui dialog(true);
    option<QToolButton>(&dialog, place)->click();
    QCOMPARE(dialog.alignRect(QRect(0, 0, 100, 100), {200, 200}), QRect(corner, QSize(200, 200)));
}

void ImageSizeTest::scalesAllLayersAndDropsTheSelection()
{
    PaintHost host({800, 600});
    fill(host, {0, 0, 800, 600}, qRgb(0, 100, 0));
    host->createNewLayer();
    // The selected layer holds next to nothing: the size is that of the document.
    fill(host, {400, 300, 8, 8}, qRgb(200, 0, 0));
    const auto* selection = host->tool<SelectionTool>();
    host->tool<SelectionTool>()->selectAll();
    QVERIFY(selection->currentSelection().isValid());
    const int before = host.steps()->count();
    DialogAnswers answers({[](QWidget* dialog) {
        option<QDoubleSpinBox>(dialog, "Width")->setValue(400);
        option<QSpinBox>(dialog, "Resolution")->setValue(144);
        pressButton(dialog, QDialogButtonBox::Ok);
    }});
    host->tool<ImageSizeTool>()->onResizeImage();
    QVERIFY(answers.isDone());
    QCOMPARE(host.document()->rect(), QRect(0, 0, 400, 300));
    QCOMPARE(host.document()->dpi(), 144);
    QCOMPARE(host.document()->input().pixel(202, 152), qRgb(200, 0, 0));
    QVERIFY(!selection->currentSelection().isValid());
    QCOMPARE(host.steps()->count(), before + 1);
    QVERIFY(host->currentToolUuid() != ImageSizeTool::UUID);
    while (host.steps()->index() > before) host.steps()->undo();
    QCOMPARE(host.document()->rect(), QRect(0, 0, 800, 600));
    QVERIFY(selection->currentSelection().isValid());
}

void ImageSizeTest::growsFromACorner()
{
    PaintHost host({100, 100});
    fill(host, {0, 0, 100, 100}, qRgb(200, 0, 0));
    DialogAnswers answers({[](QWidget* dialog) {
        option<QToolButton>(dialog, "Top left")->click();
        option<QDoubleSpinBox>(dialog, "Width")->setValue(200);
        pressButton(dialog, QDialogButtonBox::Ok);
    }});
    host->tool<ImageSizeTool>()->onResizeCanvas();
    const QImage picture = host.document()->input();
    QCOMPARE(picture.size(), QSize(200, 200));
    QCOMPARE(picture.pixel(99, 99), qRgb(200, 0, 0));
    QCOMPARE(picture.pixel(100, 100), 0U);
}

void ImageSizeTest::refusesWhatNoImageCanHold()
{
    PaintHost host;
    const auto tryToAccept = [](const QString& unit, int width) {
        return [=](QWidget* dialog) {
            dialog->findChild<QComboBox*>("units")->setCurrentText(unit);
            option<QDoubleSpinBox>(dialog, "Width")->setValue(width);
            QTimer::singleShot(0, dialog, [dialog] { pressButton(dialog, QDialogButtonBox::Ok); });
        };
    };
    QString empty;
    QString tooLarge;
    const auto read = [](QString* text) {
        return [=](QWidget* box) {
            *text = qobject_cast<QMessageBox*>(box)->text();
            box->close();
        };
    };
    DialogAnswers answers({tryToAccept("Pixels", 0), read(&empty), tryToAccept("Inches", 5000),
                           read(&tooLarge), [](QWidget* dialog) { dialog->close(); }});
    host->tool<ImageSizeTool>()->onResizeImage();
    QVERIFY(answers.isDone());
    QVERIFY2(empty.contains("enter a width"), qPrintable(empty));
    QVERIFY2(tooLarge.contains("too large"), qPrintable(tooLarge));
    QCOMPARE(host.document()->rect(), QRect(0, 0, 200, 150));
}

void ImageSizeTest::changesNothingWithoutANewSize()
{
    PaintHost host;
    const int before = host.steps()->count();
    const int dpi = host.document()->dpi();
    DialogAnswers answers({[](QWidget* dialog) {
        option<QSpinBox>(dialog, "Resolution")->setValue(301);
        pressButton(dialog, QDialogButtonBox::Ok);
    }});
    host->tool<ImageSizeTool>()->onResizeImage();
    QVERIFY(answers.isDone());
    QCOMPARE(host.steps()->count(), before);
    QCOMPARE(host.document()->dpi(), dpi);

    PaintTool empty(nullptr);
    empty.tool<ImageSizeTool>()->onResizeImage();
    QCOMPARE(answers.texts.size(), 1);
}

/// A screen reader reaches the menus behind a dialog.
void ImageSizeTest::changesNothingOnceAnotherToolIsActive()
{
    PaintHost host(QSize(40, 30));
    const DialogAnswers answers({[&](QWidget* dialog) {
        option<QDoubleSpinBox>(dialog, "Width")->setValue(20);
        host->tool<SelectionTool>()->currentSelector()->activate();
        static_cast<QDialog*>(dialog)->accept();
    }});
    host->tool<ImageSizeTool>()->onResizeImage();
    QVERIFY(answers.isDone());
    QCOMPARE(host.document()->size(), QSize(40, 30));
}

static const TestCase<ImageSizeTest> imageSizeTest("ImageSizeTest");

#include "ImageSizeTest.moc"
