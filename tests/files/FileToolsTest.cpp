#include "TestCase.h"

#include "DialogAnswers.h"
#include "SampleDocument.h"
#include "UserInput.h"
#include "app/PaintTool.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/ExportTool.h"
#include "files/ExportToolDialog.h"
#include "files/ImportTool.h"
#include "files/PasteResolverTool.h"
#include "layers/LayerMgr.h"
#include "layers/TabLMWidget.h"
#include "tools/paint/BrushTool.h"
#include "tools/transform/CropTool.h"
#include "tools/transform/TransformToolGroup.h"
#include "tools/view/Scale.h"

#include <QClipboard>
#include <QLabel>
#include <QListView>
#include <QMimeData>
#include <QPushButton>
#include <QSlider>
#include <QSpinBox>

/// The import, export and paste tools in the real tool host.
class FileToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();
    void opensWithOwnSizeAndResolution();
    void opensBeforeAnythingElseBegins();
    void fitsDroppedPictures_data();
    void fitsDroppedPictures();
    void importsLayers();
    void scalesByResolution();
    void refusesBrokenFiles();
    void asksForAFile();
    void offersReadableFormats();
    void exportsChosenLayers();
    void exportsAsShown();
    void exportsOneLayerAtOnce();
    void completesFileNames_data();
    void completesFileNames();
    void handsDrawingsBack();
    void asksBeforeReplacing();
    void reportsFailedExports();
    void bringsTheToolInUseBack();
    void exportLeavesTheCropFrame();
    void pastes();

private:
    QString writePicture(const QString& name, const QSize& size, int dpi = 0);
    TEDocument* document() const { return m_host->layerManager()->currentDocument(); }
    void makeThreeLayers();

    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<PaintTool> m_host;
};

void FileToolsTest::init()
{
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    QSettings().clear();
    m_folder = std::make_unique<QTemporaryDir>(QDir::homePath() + "/user");
    m_host = std::make_unique<PaintTool>(nullptr);
    QSettings().setValue("image_file_path", m_folder->filePath("last.png"));
}

void FileToolsTest::cleanup()
{
    while (document()) m_host->layerManager()->deleteDocument(document()->id());
    UndoStack::instance()->setStack(nullptr);
    m_host.reset();
}

QString FileToolsTest::writePicture(const QString& name, const QSize& size, int dpi)
{
    const QString path = m_folder->filePath(name);
    GflAdapter().writeImage(filled(size, Qt::red), path, {}, dpi);
    return path;
}

void FileToolsTest::makeThreeLayers()
{
    m_host->createNewDocument(filled({40, 30}, Qt::white));
    for (const QColor& color : {QColor(Qt::red), QColor(Qt::blue)}) {
        document()->addNormalLayer();
        LayerAdapter layer = document()->layer(document()->layersCount() - 1);
        layer.update(filled({20, 30}, color), QRect(color == Qt::red ? 0 : 10, 0, 20, 30));
    }
    document()->setDpi(150);
}

void FileToolsTest::opensWithOwnSizeAndResolution()
{
    QVERIFY(m_host->openPicture(writePicture("photo.jpg", {300, 150}, 300)));
    QCOMPARE(document()->size(), QSize(300, 150));
    QCOMPARE(document()->dpi(), 300);
    QCOMPARE(document()->layersCount(), 1);
    QCOMPARE(document()->layer(0).realRect(), QRect(0, 0, 300, 150));
    QVERIFY(!document()->isChanged());
    QCOMPARE(m_host->currentToolUuid(), m_host->tool<BrushTool>()->uuid());
}

/// A command that was called just before would meet a document without a layer.
void FileToolsTest::opensBeforeAnythingElseBegins()
{
    int layers = -1;
    const auto command = [&] { layers = document()->layersCount(); };
    QMetaObject::invokeMethod(m_host.get(), command, Qt::QueuedConnection);
    QVERIFY(m_host->openPicture(writePicture("a.png", {30, 20})));
    QCoreApplication::processEvents();
    QCOMPARE(layers, 1);
}

void FileToolsTest::fitsDroppedPictures_data()
{
    QTest::addColumn<QSize>("picture");
    QTest::addColumn<QSize>("layer");
    QTest::newRow("small") << QSize(200, 100) << QSize(200, 100);
    QTest::newRow("wide") << QSize(2000, 500) << QSize(1000, 250);
    QTest::newRow("tall") << QSize(500, 2000) << QSize(200, 800);
    QTest::newRow("as wide") << QSize(1000, 100) << QSize(1000, 100);
}

void FileToolsTest::fitsDroppedPictures()
{
    QFETCH(QSize, picture);
    QFETCH(QSize, layer);
    m_host->createNewDocument(QSize(1000, 800));
    m_host->createNewLayer();
    const int steps = UndoStack::instance()->stack()->count();
    m_host->processDrops({writePicture("a.png", picture, 300)});
    QCOMPARE(document()->layersCount(), 3);
    QCOMPARE(document()->layer(2).realRect(), QRect(QPoint(0, 0), layer));
    QCOMPARE(UndoStack::instance()->stack()->count(), steps + 1);
    UndoStack::instance()->stack()->undo();
    QCOMPARE(document()->layersCount(), 2);
}

void FileToolsTest::importsLayers()
{
    constexpr int WHITE = 1;
    qobject_cast<TabLMWidget*>(m_host->layerManager()->toolWidgets()[1].second)
        ->setBackground(WHITE);
    QVERIFY(m_host->openPicture(testData("layers.psd")));
    // What new pictures are filled with does not show behind those that are opened.
    QCOMPARE(m_host->merged(document()->id()).pixelColor(0, 0).alpha(), 0);
    QCOMPARE(document()->size(), QSize(24, 16));
    QCOMPARE(document()->layersCount(), 2);
    QCOMPARE(document()->layer(0).realRect(), QRect(4, 5, 12, 8));
    QCOMPARE(document()->layer(1).realRect(), QRect(17, 2, 6, 4));
}

void FileToolsTest::scalesByResolution()
{
    m_host->createNewDocument(QSize(1000, 800));
    document()->setDpi(72);
    auto* tool = m_host->tool<ImportTool>();
    QVERIFY(tool->importFile(writePicture("a.png", {3000, 1500}, 300)));
    QCOMPARE(document()->layer(1).realRect(), QRect(0, 0, 720, 360));
    // Without a resolution of its own a picture counts as 96 dots an inch.
    QVERIFY(tool->importFile(writePicture("b.webp", {96, 96})));
    QCOMPARE(document()->layer(2).realRect(), QRect(0, 0, 72, 72));
}

void FileToolsTest::refusesBrokenFiles()
{
    const QString path = writePicture("a.png", {300, 200});
    QFile(path).resize(QFileInfo(path).size() / 2);
    QVERIFY(!m_host->openPicture(path));
    QVERIFY(!m_host->hasDocuments());

    m_host->createNewDocument(QSize(100, 80));
    DialogAnswers answers({QMessageBox::Ok});
    m_host->processDrops({path});
    QVERIFY(answers.isDone());
    QCOMPARE(document()->layersCount(), 1);
    QCOMPARE(m_host->tool<ImportTool>()->checkSize(m_folder->filePath("missing.png")),
             QSize(-1, -1));
}

void FileToolsTest::asksForAFile()
{
    m_host->createNewDocument(QSize(100, 80));
    QAction* action = m_host->tool<ImportTool>()->toolActions().actions().first();
    {
        DialogAnswers cancels({[](QWidget* dialog) { dialog->close(); }});
        action->trigger();
        QCoreApplication::processEvents();
        QVERIFY(cancels.isDone());
        QCOMPARE(document()->layersCount(), 1);
        QCOMPARE(m_host->currentToolUuid(), m_host->tool<BrushTool>()->uuid());
    }

    const QString path = writePicture("a.png", {30, 20});
    DialogAnswers chooses({DialogAnswers::chooseFile(path)});
    action->trigger();
    QCoreApplication::processEvents();
    QVERIFY(chooses.isDone());
    QCOMPARE(document()->layersCount(), 2);
    QCOMPARE(QSettings().value("image_file_path").toString(), path);
    // First the picture is placed.
    QCOMPARE(m_host->currentToolUuid(), TransformToolGroup::UUID);
    m_host->tool<TransformToolGroup>()->deactivate();
    QCOMPARE(m_host->currentToolUuid(), m_host->tool<BrushTool>()->uuid());
}

void FileToolsTest::offersReadableFormats()
{
    const auto* tool = m_host->tool<ImportTool>();
    const QStringList entries = tool->openFilter().split(";;");
    QVERIFY(entries.first().startsWith("All supported images (*.png "));
    QVERIFY(entries.first().contains(" *.JPG "));
    QVERIFY(entries.first().endsWith(" *.vrk)"));
    QCOMPARE(entries.size(), tool->supportSufixes().size());
    QVERIFY(tool->supportSufixes().contains("jpg") && tool->supportSufixes().contains("jpeg"));
    QVERIFY(!tool->supportSufixes().contains("pdf"));
    QCOMPARE(tool->supportSufixes().last(), QString("vrk"));
}

void FileToolsTest::exportsChosenLayers()
{
    makeThreeLayers();
    const QString path = m_folder->filePath("out.png");
    DialogAnswers answers({[](QWidget* dialog) {
                               auto* list = dialog->findChild<QListView*>("listView");
                               QCOMPARE(list->selectionModel()->selectedRows().size(), 3);
                               list->selectionModel()->select(list->model()->index(2, 0),
                                                              QItemSelectionModel::Deselect);
                               QMetaObject::invokeMethod(dialog, "accept", Qt::QueuedConnection);
                           },
                           [&](QWidget* dialog) {
                               QVERIFY2(!dialog->findChild<QSlider*>("hsQuality"), "asked before");
                               // It would take the keys while the file is written.
                               for (const QWidget* window : QApplication::topLevelWidgets())
                                   QVERIFY(!qobject_cast<const ExportToolDialog*>(window) ||
                                           window->isHidden());
                               DialogAnswers::chooseFile(path, "png")(dialog);
                           }});
    m_host->tool<ExportTool>()->toolActions().actions().first()->trigger();
    QCoreApplication::processEvents();
    QVERIFY(answers.isDone());
    const QImage image(path);
    QCOMPARE(image.size(), QSize(40, 30));
    QCOMPARE(image.pixelColor(15, 5), QColor(Qt::red));
    QCOMPARE(image.pixelColor(25, 5), QColor(Qt::white));
    QCOMPARE(GflAdapter().dpi(path), 150);
}

void FileToolsTest::exportsAsShown()
{
    makeThreeLayers();
    document()->layer(1).setOpacity(0.5);
    document()->layer(2).setVisible(false);
    ExportToolDialog dialog(document()->layers());
    const auto pictureAt = [&](const QPoint& pos) {
        return dialog.findChild<QLabel*>("lblPreview")->pixmap().toImage().pixelColor(pos);
    };
    // The preview is 128 wide. The hidden layer waits to be chosen.
    QVERIFY(qAbs(pictureAt({10, 40}).green() - 127) < 3);
    QVERIFY(pictureAt({80, 40}) != QColor(Qt::blue));
    dialog.findChild<QPushButton*>("btnSelectAll")->click();
    QCOMPARE(pictureAt({80, 40}), QColor(Qt::blue));
    dialog.findChild<QPushButton*>("btnDeselectAll")->click();
    QVERIFY(pictureAt({80, 40}) != QColor(Qt::blue));

    dialog.findChild<QSlider*>("hsQuality")->setValue(40);
    QCOMPARE(dialog.findChild<QSpinBox*>("spinBox")->value(), 40);
    const DialogAnswers answers;
    dialog.accept();
    QCOMPARE(answers.texts, QStringList());
}

void FileToolsTest::exportsOneLayerAtOnce()
{
    m_host->createNewDocument(filled({40, 30}, Qt::green));
    document()->setName("lake.jpg");
    DialogAnswers answers({[this](QWidget* window) {
        auto* dialog = qobject_cast<QFileDialog*>(window);
        QCOMPARE(dialog->selectedFiles(), QStringList(m_folder->filePath("lake")));
        QVERIFY(dialog->selectedNameFilter().endsWith("(*.jpg)"));
        auto* quality = dialog->findChild<QSlider*>("hsQuality");
        QVERIFY(quality->isEnabled());
        dialog->findChild<QLineEdit*>("fileNameEdit")->setText("one.png");
        QVERIFY(!quality->isEnabled());
        DialogAnswers::chooseFile(m_folder->filePath("one.bmp"), "bmp")(window);
    }});
    m_host->tool<ExportTool>()->toolActions().actions().first()->trigger();
    QCoreApplication::processEvents();
    QVERIFY(answers.isDone());
    QCOMPARE(QImage(m_folder->filePath("one.bmp")).pixelColor(3, 3), QColor(Qt::green));
}

void FileToolsTest::completesFileNames_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("filter");
    QTest::addColumn<QString>("written");
    QTest::newRow("no suffix") << "picture"
                               << "(*.png)"
                               << "picture.png";
    QTest::newRow("a year") << "holiday.2024"
                            << "(*.jpg)"
                            << "holiday.2024.jpg";
    QTest::newRow("complete") << "a.png"
                              << "(*.png)"
                              << "a.png";
    QTest::newRow("capitals") << "a.PNG"
                              << "(*.png)"
                              << "a.PNG";
    QTest::newRow("other suffix of the format") << "a.jpeg"
                                                << "(*.jpg)"
                                                << "a.jpeg";
    QTest::newRow("a format by its suffix") << "a.jpg"
                                            << "(*.png)"
                                            << "a.jpg";
    QTest::newRow("a suffix against the list") << "a.png"
                                               << "(*.bmp)"
                                               << "a.png";
    QTest::newRow("a format that is only read") << "a.psd"
                                                << "(*.png)"
                                                << "a.png";
}

void FileToolsTest::completesFileNames()
{
    QFETCH(QString, typed);
    QFETCH(QString, filter);
    QFETCH(QString, written);
    m_host->createNewDocument(QSize(20, 20));
    DialogAnswers answers({DialogAnswers::chooseFile(m_folder->filePath(typed), filter)});
    m_host->tool<ExportTool>()->saveImage(filled({20, 20}, Qt::red), {}, {});
    QVERIFY(answers.isDone());
    QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files), QStringList(written));
}

void FileToolsTest::handsDrawingsBack()
{
    m_host->createNewDocument(QSize(20, 20));
    DialogAnswers answers({[&](QWidget* window) {
        auto* dialog = qobject_cast<QFileDialog*>(window);
        QCOMPARE(dialog->nameFilters().first(), QString("Drawing (*.vrk)"));
        QVERIFY(dialog->nameFilters().filter("psd").isEmpty());
        QCOMPARE(dialog->selectedFiles(), QStringList(m_folder->filePath("Untitled")));
        DialogAnswers::chooseFile(m_folder->filePath("mine"), "vrk")(window);
    }});
    const QString name = m_host->tool<ExportTool>()->saveImage(filled({20, 20}, Qt::red),
                                                               "Drawing (*.vrk)", "/Untitled.vrk");
    QVERIFY(answers.isDone());
    QCOMPARE(name, m_folder->filePath("mine.vrk"));
    QVERIFY(!QFile::exists(name));
}

void FileToolsTest::asksBeforeReplacing()
{
    m_host->createNewDocument(QSize(20, 20));
    const QString old = writePicture("old.png", {5, 5});
    const QString typed = m_folder->filePath("old");
    // "No" leads back to the file dialog.
    DialogAnswers answers({DialogAnswers::chooseFile(typed, "png"), QMessageBox::No,
                           [](QWidget* dialog) { dialog->close(); }});
    m_host->tool<ExportTool>()->saveImage(filled({20, 20}, Qt::red), {}, {});
    QVERIFY(answers.isDone());
    QCOMPARE(QImage(old).size(), QSize(5, 5));
}

void FileToolsTest::reportsFailedExports()
{
    m_host->createNewDocument(QSize(20, 20));
    DialogAnswers answers(
        {DialogAnswers::chooseFile(m_folder->filePath("wide"), "webp"), QMessageBox::Ok});
    m_host->tool<ExportTool>()->saveImage(filled({20000, 2}, Qt::red), {}, {});
    QVERIFY(answers.isDone());
    QVERIFY(!QFile::exists(m_folder->filePath("wide.webp")));
}

void FileToolsTest::bringsTheToolInUseBack()
{
    m_host->createNewDocument(QSize(100, 80));
    const QString inUse = Scale::UUID;
    m_host->tool<Scale>()->activate();
    QCOMPARE(m_host->currentToolUuid(), inUse);
    m_host->processDrops({writePicture("a.png", {30, 20})});
    QCOMPARE(document()->layersCount(), 2);
    QCOMPARE(m_host->currentToolUuid(), TransformToolGroup::UUID);
    m_host->tool<TransformToolGroup>()->deactivate();
    QCOMPARE(m_host->currentToolUuid(), inUse);

    DialogAnswers answers({[](QWidget* dialog) { dialog->close(); }});
    m_host->tool<ExportTool>()->toolActions().actions().first()->trigger();
    QCoreApplication::processEvents();
    QVERIFY(answers.isDone());
    QCOMPARE(m_host->currentToolUuid(), inUse);
}

/// It is a question that the user has not answered yet.
void FileToolsTest::exportLeavesTheCropFrame()
{
    m_host->createNewDocument(QSize(100, 80));
    auto* crop = m_host->tool<CropTool>();
    crop->activate();
    QSpinBox* width = option<QSpinBox>(crop->toolSettings(), "Width");
    width->setValue(40);
    const QRect frame = crop->cropRect();
    QCOMPARE(frame.width(), 40);
    DialogAnswers answers({[](QWidget* dialog) { dialog->close(); }});
    m_host->tool<ExportTool>()->toolActions().actions().first()->trigger();
    QCoreApplication::processEvents();
    QVERIFY(answers.isDone());
    QCOMPARE(crop->cropRect(), frame);
}

void FileToolsTest::pastes()
{
    m_host->createNewDocument(QSize(20, 20));
    auto* tool = m_host->tool<PasteResolverTool>();
    const QList<QAction*> actions = tool->toolActions().actions();
    QSignalSpy deactivated(tool, &Tool::deactivated);

    QApplication::clipboard()->setText("words");
    actions[0]->trigger();
    QCOMPARE(document()->layersCount(), 1);
    QCOMPARE(deactivated.size(), 1);
    auto* unreadable = new QMimeData;
    unreadable->setImageData(QImage());
    QApplication::clipboard()->setMimeData(unreadable);
    actions[0]->trigger();
    QCOMPARE(document()->layersCount(), 1);
    QCOMPARE(deactivated.size(), 2);
    QApplication::clipboard()->setImage(filled({5, 5}, Qt::red));
    actions[0]->trigger();
    QCOMPARE(document()->layersCount(), 2);
    actions[1]->trigger();
    QCOMPARE(document()->layersCount(), 2);
    m_host->finishEdits();
    QCOMPARE(document()->layer(1).realRect().size(), QSize(5, 5));
    QVERIFY(m_host->currentToolUuid() != tool->uuid());
}

static const TestCase<FileToolsTest> fileToolsTest("FileToolsTest");

#include "FileToolsTest.moc"
