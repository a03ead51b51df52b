#include "TestCase.h"

#include "DialogAnswers.h"
#include "EventCounter.h"
#include "FileContent.h"
#include "UserInput.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "app/RightPanel.h"
#include "app/TopSettingsWidget.h"
#include "app/WidgetAccess.h"
#include "canvas/PaintCanvas.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/PasteResolverTool.h"
#include "layers/LayerMgr.h"
#include "layers/LayerPreviewSlider.h"
#include "style/HVStyleConfig.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/text/TextTool.h"
#include "tools/transform/MoveTransformTool.h"
#include "widget_style/TEStyle.h"
#include "widgets/LimitedSpinBox.h"

#include <QAccessible>
#include <QClipboard>
#include <QComboBox>
#include <QDockWidget>
#include <QListWidget>
#include <QMenuBar>
#include <QMessageBox>
#include <QScrollArea>
#include <QScrollBar>
#include <QSpinBox>
#include <QStatusBar>
#include <QToolBar>
#include <QToolButton>
#include <QUndoView>

namespace {

/// A tool with whatever actions and widgets a test gives it.
class SampleTool : public Tool
{
public:
    SampleTool(const QString& uuid, QObject* parent)
        : Tool(parent)
        , m_uuid(uuid)
    {
    }
    QString toolName() const override { return "Sample " + m_uuid; }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return m_uuid; }
    QString category() const override { return "Samples"; }
    void setup(ToolHandler* handler) override { handler->registerTool(m_uuid, this, true); }
    ActionList toolActions() override { return actions; }
    QList<QPair<unsigned int, QWidget*>> toolWidgets() override { return widgets; }

    QAction* addAction(unsigned flags, const QString& text)
    {
        actions.append({flags, new QAction(text, this)});
        return actions.last().second;
    }

    ActionList actions;
    QList<QPair<unsigned int, QWidget*>> widgets;

private:
    QString m_uuid;
};

QStringList texts(const QList<QAction*>& actions)
{
    QStringList result;
    for (const QAction* action : actions)
        result.append(action->isSeparator() ? "-" : action->text());
    return result;
}

} // namespace

class MainWindowTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<MainWindow> m_window;

    PaintTool* host() const { return m_window->paintTool(); }

    QMenu* menu(const QString& title) const
    {
        for (QAction* action : m_window->menuBar()->actions())
            if (action->text() == title) return action->menu();
        return nullptr;
    }

    QAction* action(const QString& text) const
    {
        for (QAction* action : m_window->findChildren<QAction*>(Qt::FindDirectChildrenOnly))
            if (action->text() == text) return action;
        return nullptr;
    }

    QToolBar* leftBar() const
    {
        for (auto* bar : m_window->findChildren<QToolBar*>())
            if (m_window->toolBarArea(bar) == Qt::LeftToolBarArea &&
                bar->parent() == m_window.get())
                return bar;
        return nullptr;
    }

    SampleTool* addSample(const QString& uuid)
    {
        auto* tool = new SampleTool(uuid, host());
        tool->setup(host());
        return tool;
    }

private slots:
    void initTestCase() { TEStyle::install(); }

    void init()
    {
        QSettings().clear();
        m_window = std::make_unique<MainWindow>();
        m_window->skipWelcomeScreen();
        m_window->show();
    }

    void cleanup()
    {
        for (TEDocument* document : host()->layerManager()->documents())
            document->setChanged(false);
        m_window->close();
        m_window.reset();
    }

    void fileMenuBeginsAndEndsAsUsersKnowIt()
    {
        const QStringList entries = texts(menu("File")->actions());
        QCOMPARE(entries.mid(0, 8), QStringList({"New...", "New from Clipboard", "-", "Open...",
                                                 "Close", "Save", "Save As...", "-"}));
        QCOMPARE(entries.mid(entries.size() - 5),
                 QStringList({"-", "Open Recent File", "Clear Recent Files List", "-", "Exit"}));
        QCOMPARE(texts(m_window->menuBar()->actions()),
                 QStringList(
                     {"File", "Edit", "View", "Selection", "Image", "Layers", "Filter", "Help"}));
        QCOMPARE(m_window->windowTitle(), "Tessaro v1.5[*]");
    }

    void toolsStandWhereUsersKnowThem()
    {
        QCOMPARE(texts(leftBar()->actions()).join(", "),
                 "Move Tool, Crop Tool, Rectangular Selection, Elliptic Selection, "
                 "Lasso Selection Tool, Magic Wand, Paint Bucket, Gradient Tool, Brush Tool, Pen, "
                 "Eraser Tool, Clone Tool, Red Eye Tool, text tool, Arrow Tool, Polyline, Curve, "
                 "Shape, Color picker, Hand Tool, Zoom Tool");
        QCOMPARE(texts(menu("Image")->actions()).join(", "),
                 "Image Size..., Canvas Size..., -, Flip Horizontal, Flip Vertical, -, Rotate 180, "
                 "Rotate 90 Left, Rotate 90 Right, -, Crop to Selection, To Grayscale, "
                 "Invert Image, Color Balance..., Hue/Saturation..., Levels..., Curves...");
    }

    void emptyMenusAreGrey()
    {
        const auto isUsable = [this](const char* title) {
            return menu(title)->menuAction()->isEnabled();
        };
        QVERIFY(isUsable("File") && isUsable("Edit"));
        QVERIFY(!isUsable("Layers") && !action("Invert Image")->isEnabled());
        host()->createNewDocument(QSize(20, 10));
        QVERIFY(isUsable("Layers") && action("Invert Image")->isEnabled());
        SampleTool* tool = addSample("first");
        tool->addAction(ToolActionFlags::SelectionMenu, "Select All");
        m_window->setupToolActions(tool);
        QVERIFY(isUsable("Selection"));
    }

    void documentActionsFollowTheDocuments()
    {
        const auto usable = [this] {
            QStringList found;
            for (const char* text :
                 {"Close", "Save", "Save As...", "Export...", "Cut", "Copy", "Paste in New Layer",
                  "Paste in Current Layer", "Select All", "Edit Guides", "New Guide..."})
                if (action(text)->isEnabled()) found.append(text);
            return found;
        };
        QCOMPARE(usable(), QStringList());
        host()->createNewDocument(QSize(20, 10));
        host()->createNewDocument(QSize(20, 10));
        QCOMPARE(usable().size(), 11);
        host()->createNewLayer();
        QVERIFY(m_window->isWindowModified());
        QCOMPARE(m_window->windowHandle()->title(), "Tessaro v1.5*");
        QVERIFY(action("Undo New Layer")->isEnabled());
        host()->switchToNextDocument();
        QVERIFY(!m_window->isWindowModified());
        QVERIFY(!action("Undo")->isEnabled());
        host()->layerManager()->documents().last()->setChanged(false);
        m_window->onCloseCurrentDocument();
        m_window->onCloseCurrentDocument();
        QCOMPARE(usable(), QStringList());
        QVERIFY(!action("Undo")->isEnabled());
        QVERIFY(m_window->findChild<QUndoView*>()->model()->rowCount() <= 1);
    }

    /// There is no step yet, but something to take back.
    void undoTakesBackTheFirstMove()
    {
        QImage picture(200, 100, QImage::Format_ARGB32_Premultiplied);
        picture.fill(Qt::red);
        host()->createNewDocument(picture);
        const NormalLayer* layer = host()->layerManager()->currentDocument()->item(0)->toLayer();
        QAction* undo = action("Undo");
        QVERIFY(!undo->isEnabled());
        host()->tool<MoveTransformTool>()->activate();
        QWidget* canvas = host()->viewport()->canvas();
        QTest::mousePress(canvas, Qt::LeftButton, {}, {50, 50});
        QTest::mouseRelease(canvas, Qt::LeftButton, {}, {70, 50});
        QVERIFY(undo->isEnabled());
        undo->trigger();
        QVERIFY(!undo->isEnabled());
        QCOMPARE(layer->realLayerRect(), picture.rect());
        action("Redo Transforming")->trigger();
        QVERIFY(layer->realLayerRect().left() > 0);
        QVERIFY(undo->isEnabled());
    }

    void pendingEditsCountAsChanges()
    {
        host()->createNewDocument(QSize(20, 10));
        TEDocument* document = host()->layerManager()->currentDocument();
        UndoStack::instance()->offLayer(document->layer(0));
        document->setChanged(false);
        QAction* undo = action("Undo Layer hide");
        SampleTool* tool = addSample("pending");
        for (const bool isPending : {true, false}) {
            emit tool->editPending(isPending);
            QCOMPARE(undo->text(), isPending ? "Undo" : "Undo Layer hide");
            QCOMPARE(document->name(), isPending ? "Untitled*" : "Untitled");
            QCOMPARE(m_window->isWindowModified(), isPending);
        }
    }

    void historyGoesToTheStepClicked()
    {
        host()->createNewDocument(QSize(20, 10));
        const LayerAdapter layer = host()->layerManager()->currentDocument()->layer(0);
        for (const char* name : {"a", "b", "c"})
            UndoStack::instance()->changeLayerName(layer, name);
        auto* history = m_window->findChild<QUndoView*>();
        for (const auto& [step, name] : {std::pair(1, "a"), std::pair(3, "c"), std::pair(2, "b")}) {
            history->setCurrentIndex(history->model()->index(step, 0));
            QTRY_COMPARE(layer.name(), name);
            QCOMPARE(UndoStack::instance()->stack()->index(), step);
        }
    }

    /// While the program works, input piles up and then comes all at once.
    void undoTakesBackWhatWasCalledBefore()
    {
        QImage picture(20, 10, QImage::Format_ARGB32_Premultiplied);
        picture.fill(Qt::red);
        host()->createNewDocument(picture);
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        QWindow* window = m_window->windowHandle();
        const QUndoStack* stack = UndoStack::instance()->stack();
        for (const char* filter : {"Invert Image", "Emboss"}) {
            action(filter)->setShortcut(Qt::Key_F7);
            QTest::keyClick(window, Qt::Key_F7);
            QTest::keyClick(window, Qt::Key_Z, Qt::ControlModifier);
            action(filter)->setShortcut({});
            QVERIFY(stack->index() == 0 && stack->count() == 1);
        }
        for (int i = 0; i < 3; ++i) host()->createNewLayer();
        auto* history = m_window->findChild<QUndoView*>();
        history->setCurrentIndex(history->model()->index(2, 0));
        QTest::keyClick(window, Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(stack->index(), 1);
    }

    /// Once there is later work, a paste is one step.
    void historyShowsWhereOneCanStop()
    {
        host()->createNewDocument(QSize(20, 10));
        QApplication::clipboard()->setImage(QImage(5, 5, QImage::Format_RGB32));
        auto* history = m_window->findChild<QUndoView*>();
        const auto shown = [history] {
            QStringList texts;
            for (int row = 0; row < history->model()->rowCount(); ++row)
                if (!history->isRowHidden(row))
                    texts += history->model()->index(row, 0).data().toString();
            return texts;
        };
        host()->tool<PasteResolverTool>()->toolActions().actions().first()->trigger();
        pressKey(host()->viewport()->canvas(), Qt::Key_Left);
        QCOMPARE(shown(), QStringList({"Original", "Paste", "Selection moved"}));
        host()->createNewLayer();
        QCOMPARE(shown(), QStringList({"Original", "Paste", "New Layer"}));
    }

    void keysReachTheToolAfterAClickBesideThePicture()
    {
        host()->createNewDocument(QSize(20, 10));
        m_window->findChild<QSpinBox*>()->setFocus();
        auto* area = m_window->findChild<QScrollArea*>("canvasScrollArea");
        QTest::mouseClick(area->viewport(), Qt::LeftButton, {}, {5, 5});
        QCOMPARE(m_window->focusWidget(), host()->viewport()->canvas());
        // Who holds a key there has not let go of it.
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        QSignalSpy left(qApp, &QApplication::focusChanged);
        QTest::mouseClick(area->viewport(), Qt::LeftButton, {}, {5, 5});
        QVERIFY(left.isEmpty());
    }

    /// Quick hands press it before they have let go of the button.
    void handComesWithSpaceAfterAStroke()
    {
        host()->createNewDocument(QSize(200, 100));
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        QWidget* canvas = host()->viewport()->canvas();
        canvas->setFocus();
        const QUndoStack* steps = host()->layerManager()->currentDocument()->undoStack();
        Mouse mouse;
        mouse.press(canvas, {20, 20});
        mouse.move(canvas, {50, 50});
        QTest::keyPress(canvas, Qt::Key_Space);
        mouse.release(canvas, {50, 50});
        QCOMPARE(steps->count(), 1);
        mouse.drag(canvas, {{20, 50}, {90, 50}});
        QCOMPARE(steps->count(), 1);
        QTest::keyRelease(canvas, Qt::Key_Space);
        mouse.drag(canvas, {{20, 50}, {90, 50}});
        QCOMPARE(steps->count(), 2);
    }

    void newDocumentsAsTyped_data()
    {
        QTest::addColumn<QString>("side");
        QTest::addColumn<QString>("units");
        QTest::addColumn<QString>("resolution");
        QTest::addColumn<QSize>("size");
        QTest::addColumn<int>("dpi");
        QTest::addColumn<int>("warnings");
        QTest::newRow("pixels") << "200"
                                << "Pixels"
                                << "72" << QSize(200, 200) << 72 << 0;
        QTest::newRow("inches") << "2"
                                << "Inches"
                                << "150" << QSize(300, 300) << 150 << 0;
        QTest::newRow("no resolution") << "200"
                                       << "Pixels"
                                       << "" << QSize(200, 200) << 96 << 0;
        QTest::newRow("nothing") << "0"
                                 << "Pixels"
                                 << "72" << QSize() << 0 << 1;
        QTest::newRow("too large") << "5000"
                                   << "Inches"
                                   << "2000" << QSize() << 0 << 1;
    }

    void newDocumentsAsTyped()
    {
        QFETCH(const QString, side);
        QFETCH(const QString, units);
        QFETCH(const QString, resolution);
        QFETCH(const QSize, size);
        QFETCH(const int, dpi);
        QFETCH(const int, warnings);
        QTimer::singleShot(0, this, [&] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            dialog->findChild<QComboBox*>("units")->setCurrentText(units);
            dialog->findChild<QLineEdit*>("txtWidth")->setText(side);
            dialog->findChild<QLineEdit*>("txtHeight")->setText(side);
            dialog->findChild<QLineEdit*>("leResolution")->setText(resolution);
            dialog->accept();
            // What was refused can still be corrected.
            QCOMPARE(dialog->isVisible(), warnings > 0);
            if (dialog->isVisible()) dialog->reject();
        });
        DialogAnswers answers({QMessageBox::Ok});
        m_window->onNew();
        QCOMPARE(answers.texts.size(), warnings);
        const TEDocument* document = host()->layerManager()->currentDocument();
        QCOMPARE(document != nullptr, size.isValid());
        if (!document) return;
        QCOMPARE(document->size(), size);
        QCOMPARE(document->dpi(), dpi);
        QVERIFY(!document->isChanged());
    }

    void welcomeComesOnceUnlessUnwanted()
    {
        const auto welcome = [](const MainWindow& window) {
            for (auto* dialog : window.findChildren<QDialog*>())
                if (dialog->inherits("WellcomeScreen")) return dialog;
            return static_cast<QDialog*>(nullptr);
        };
        MainWindow first;
        first.show();
        QTRY_VERIFY(welcome(first)->isVisible());
        welcome(first)->close();
        first.hide();
        first.show();
        QApplication::processEvents();
        QVERIFY(!welcome(first)->isVisible());

        MainWindow busy;
        busy.show();
        QTRY_VERIFY(welcome(busy)->isVisible());
        busy.paintTool()->createNewDocument(QSize(20, 10));
        QVERIFY2(!welcome(busy)->isVisible(), "there is something to work on");

        QSettings().setValue("show_welcome_screen_on_startup", false);
        MainWindow second;
        second.show();
        QApplication::processEvents();
        QVERIFY(!welcome(second)->isVisible());
    }

    void newFromClipboardTakesThePicture()
    {
        QImage picture(30, 20, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QGuiApplication::clipboard()->setImage(picture);
        m_window->createFromClipboard();
        QCOMPARE(host()->layerManager()->currentDocument()->size(), picture.size());
        QCOMPARE(host()->layerManager()->currentDocument()->layersCount(), 1);
        QGuiApplication::clipboard()->setText("no picture");
        m_window->createFromClipboard();
        QCOMPARE(host()->layerManager()->documents().size(), 1);
    }

    void recentFilesKeepTheLastTen()
    {
        const auto stored = [] { return QSettings().value("recent_files").toStringList(); };
        for (const char* name : {"/a", "/a", "/b", "/a"}) m_window->saveRecent(name);
        QCOMPARE(stored(), QStringList({"/a", "/b", "/a"}));
        for (int i = 0; i < 10; ++i) m_window->saveRecent("/folder/" + QString::number(i));
        QCOMPARE(stored().size(), 10);
        QMenu* recent = action("Open Recent File")->menu();
        QCOMPARE(recent->actions().first()->text(), "9");
        QCOMPARE(recent->actions().first()->data().toString(), "/folder/9");
        m_window->saveRecent("/folder/" + QString(200, 'x') + ".png");
        QVERIFY(recent->sizeHint().width() < 400);
        QVERIFY(recent->actions().first()->text().endsWith(".png"));

        m_window->onClearRecent();
        QVERIFY(stored().isEmpty());
        QVERIFY(!action("Open Recent File")->isEnabled());
        QVERIFY(!action("Clear Recent Files List")->isEnabled());
    }

    void allToolsOfTheLeftBarAreVisible()
    {
        SampleTool* tool = addSample("many");
        QPixmap icon(29, 27);
        icon.fill(Qt::white);
        while (tool->actions.size() < 21 - leftBar()->actions().size())
            tool->addAction(ToolActionFlags::ToolBoxButton, "Tool")->setIcon(icon);
        m_window->setupToolActions(tool);
        m_window->resize(1200, 800);
        QApplication::processEvents();
        QVERIFY(leftBar()->actions().size() >= 21);
        for (QAction* action : leftBar()->actions())
            QVERIFY(leftBar()->widgetForAction(action)->isVisible());
    }

    /// Two actions with one key are both dead, and nothing says so.
    void everyKeyHasOneActionAndStandsInTheHelp()
    {
        host()->createNewDocument(QSize(20, 10));
        const QList<QWidget*> widgets =
            m_window->findChildren<QWidget*>() + QList<QWidget*>{m_window.get()};
        QSet<QAction*> actions;
        for (const QWidget* widget : widgets)
            for (QAction* action : widget->actions()) actions.insert(action);
        const QByteArray page = contentOf(testData("../../resources/help/pages/shortcuts.html"));
        QVERIFY(!page.isEmpty());
        QMap<QString, QString> owners;
        QStringList faults;
        for (const QAction* action : std::as_const(actions)) {
            if (!action->isEnabled()) continue;
            for (const QKeySequence& sequence : action->shortcuts()) {
                const QString key = sequence.toString();
                const QString other = std::exchange(owners[key], action->text());
                if (!other.isNull())
                    faults += key + " belongs to " + other + " and " + action->text();
                const bool isPlain = !key.contains("Ctrl") && !key.contains("Alt");
                if (isPlain && !page.contains("<th>" + key.toUtf8() + "</th>"))
                    faults += key + " is missing in the help: " + action->text();
            }
        }
        QVERIFY(owners.size() > 20);
        QVERIFY2(faults.isEmpty(), qPrintable(faults.join('\n')));
    }

    void escapeFoldsTheToolsOfALowWindow()
    {
        host()->createNewDocument(QSize(20, 10));
        m_window->resize(1200, 500);
        QApplication::processEvents();
        auto* unfold = leftBar()->findChild<QToolButton*>("qt_toolbar_ext_button");
        QVERIFY(unfold && unfold->isVisible());
        unfold->click();
        QVERIFY(unfold->isChecked());
        QTest::keyClick(host()->viewport()->canvas(), Qt::Key_Escape);
        QVERIFY(!unfold->isChecked());
    }

    void groupedActionsStandForTheToolUsedLast()
    {
        host()->createNewDocument(QSize(20, 10));
        constexpr unsigned flags = ToolActionFlags::ImageMenu | ToolActionFlags::Grouped;
        SampleTool* first = addSample("first");
        SampleTool* second = addSample("second");
        QSignalSpy firstSpy(first->addAction(flags, "Do It"), &QAction::triggered);
        QSignalSpy secondSpy(second->addAction(flags, "Do It"), &QAction::triggered);
        m_window->setupToolActions(first);
        m_window->setupToolActions(second);
        QCOMPARE(texts(menu("Image")->actions()).count("Do It"), 1);
        QAction* shown = nullptr;
        for (QAction* action : menu("Image")->actions())
            if (action->text() == "Do It") shown = action;

        shown->trigger();
        QCOMPARE(firstSpy.size(), 1);
        second->activate();
        shown->trigger();
        QCOMPARE(secondSpy.size(), 1);
        // A tool without such an action leads back to the first.
        SampleTool* third = addSample("third");
        m_window->setupToolActions(third);
        third->activate();
        shown->trigger();
        QCOMPARE(firstSpy.size(), 2);
    }

    void settingsFollowTheActiveTool()
    {
        SampleTool* first = addSample("first");
        SampleTool* second = addSample("second");
        auto* inBar = new QSpinBox;
        auto* always = new QSpinBox;
        auto* page = new QSpinBox;
        first->widgets = {
            {ToolWidgetFlags::SettingsBarBack, inBar},
            {ToolWidgetFlags::SettingsBarBack | ToolWidgetFlags::AlwaysVisible, always},
            {ToolWidgetFlags::ToolWidgetPage, page}};
        for (SampleTool* tool : {first, second}) {
            m_window->setupToolActions(tool);
            m_window->setupToolWidgets(tool);
        }
        auto* button = m_window->findChild<QToolButton*>("toolSettings");
        QVERIFY(!inBar->isVisible() && always->isVisible() && !button->isEnabled());
        first->activate();
        QVERIFY(inBar->isVisible() && always->isVisible() && button->isEnabled());
        QVERIFY(!page->isVisible());
        button->click();
        QVERIFY(page->isVisible());
        QCOMPARE(page->window()->windowTitle(), "Sample first");

        auto* dock = page->window()->findChild<QToolBar*>()->actions().first();
        dock->trigger();
        QCOMPARE(page->window()->windowType(), Qt::Tool);
        second->activate();
        QVERIFY(!inBar->isVisible() && always->isVisible() && !button->isEnabled());
        QVERIFY(!page->window()->isVisible());
        first->activate();
        QVERIFY2(page->isVisible(), "the undocked window follows the tool");
        dock->trigger();
        QCOMPARE(page->window()->windowType(), Qt::Popup);
        QVERIFY(page->isVisible());
        page->window()->close();
    }

    void screenReadersPressToolButtons()
    {
        installWidgetAccess();
        SampleTool* tool = addSample("first");
        QAction* action = tool->addAction(ToolActionFlags::ToolBoxButton, "Tool");
        action->setCheckable(true);
        QSignalSpy triggered(action, &QAction::triggered);
        m_window->setupToolActions(tool);
        QAccessibleInterface* button =
            QAccessible::queryAccessibleInterface(leftBar()->widgetForAction(action));
        QCOMPARE(button->text(QAccessible::Name), "Tool");
        QCOMPARE(button->role(), QAccessible::CheckBox);
        button->actionInterface()->doAction(button->actionInterface()->actionNames().first());
        QTRY_COMPARE(triggered.size(), 1);
        QVERIFY(button->state().checked);
        QToolBar bar("Some tools");
        QCOMPARE(QAccessible::queryAccessibleInterface(&bar)->text(QAccessible::Name),
                 "Some tools");
    }

    /// A scroll bar may go between a reader's questions.
    void screenReadersAskForChildrenThatHaveGone()
    {
        installWidgetAccess();
        QScrollArea area;
        QAccessibleInterface* access = QAccessible::queryAccessibleInterface(&area);
        QVERIFY(access->childCount() > 0);
        QCOMPARE(access->child(access->childCount()), nullptr);
    }

    void narrowWindowsCutTheSettingsBarOff()
    {
        SampleTool* tool = addSample("first");
        auto* wide = new QWidget;
        wide->setFixedSize(2000, 20);
        tool->widgets = {{ToolWidgetFlags::SettingsBarBack, wide}};
        m_window->setupToolActions(tool);
        m_window->setupToolWidgets(tool);
        tool->activate();
        QApplication::processEvents();
        QVERIFY(wide->isVisible());
        QVERIFY(m_window->minimumSizeHint().width() < 1000);

        QVERIFY(EventCounter(QEvent::LayoutRequest, m_window->findChild<TopSettingsWidget*>())
                    .comeToRest());
    }

    void newPicturesFitBelowTheirTab()
    {
        host()->createNewDocument(QSize(4000, 3000));
        QApplication::processEvents();
        for (const auto* bar : host()->viewport()->findChildren<QScrollBar*>())
            QVERIFY(!bar->isVisible());
    }

    void pagesWithoutRoomScroll()
    {
        host()->createNewDocument(QSize(20, 10));
        const QSize size = m_window->size();
        for (const char* page : {"Histogram", "History"}) action(page)->trigger();
        QApplication::processEvents();
        QCOMPARE(m_window->size(), size);
        auto* layers = m_window->findChild<QWidget*>("tableWidget");
        QVERIFY(layers->height() > 2 * layers->findChild<QWidget*>("AbstractLayerView")->height());
    }

    void pagesStayWhileAListUnderThePointerCanScroll()
    {
        RightPanel panel;
        QList<QListWidget*> lists;
        for (const int entries : {2, 200}) {
            lists.append(new QListWidget);
            lists.last()->setMinimumHeight(300);
            for (int i = 0; i < entries; ++i) lists.last()->addItem("Step");
            auto* action = new QAction("Page", &panel);
            action->setCheckable(true);
            action->setChecked(true);
            panel.addTool(action, lists.last());
        }
        panel.resize(300, 400);
        panel.show();
        QApplication::processEvents();
        auto* area = panel.findChild<QScrollArea*>();
        // What a list leaves over arrives there.
        const auto turnWheel = [viewport = area->viewport()](const QListWidget* list) {
            Mouse().turn(viewport, list->mapTo(viewport, QPointF(5, 5)), {0, -120});
        };
        turnWheel(lists[1]);
        QCOMPARE(area->verticalScrollBar()->value(), 0);
        turnWheel(lists[0]);
        QVERIFY(area->verticalScrollBar()->value() > 0);
    }

    void rightPanelHidesItsPages()
    {
        QDockWidget* history = nullptr;
        for (auto* dock : m_window->findChildren<QDockWidget*>())
            if (dock->windowTitle() == "History") history = dock;
        QVERIFY(!history->isVisible());
        const qint64 icon = action("History")->icon().cacheKey();
        action("History")->trigger();
        QVERIFY(history->isVisible());
        QVERIFY(action("History")->icon().cacheKey() != icon);
        action("Right Panel")->trigger();
        QVERIFY(!history->isVisible());
        action("Right Panel")->trigger();
        QVERIFY(history->isVisible());
    }

    void noCommandStartsWhileADialogIsOpen()
    {
        host()->createNewDocument(QSize(20, 10));
        QAction* brush = action("Brush Tool");
        const bool isBrush = brush->isChecked();
        const DialogAnswers answers({[&](QWidget* dialog) {
            for (const char* command : {"Add New Layer", "New...", "Image Size...", "Brush Tool"})
                action(command)->trigger();
            QApplication::processEvents();
            QCOMPARE(QApplication::activeModalWidget(), dialog);
            dialog->close();
        }});
        // The second click of a user who has seen nothing happen.
        for (int click = 0; click < 2; ++click) action("New...")->trigger();
        QTRY_VERIFY(answers.isDone());
        QApplication::processEvents();
        QCOMPARE(answers.texts.size(), 1);
        QCOMPARE(host()->layerManager()->currentDocument()->layersCount(), 1);
        QCOMPARE(brush->isChecked(), isBrush);
    }

    void theMenuOpensByAKeyFromAnyTool()
    {
        host()->createNewDocument(QSize(20, 10));
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        for (const char* tool : {"Brush Tool", "text tool"}) {
            action(tool)->trigger();
            QTest::keyClick(host()->viewport()->canvas(), Qt::Key_F10);
            QCOMPARE(QApplication::activePopupWidget(), menu("File"));
            menu("File")->close();
        }
    }

    void hintsGoWithTheirTool()
    {
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        host()->createNewDocument(QSize(20, 10));
        action("Brush Tool")->trigger();
        const int brush = host()->currentDocumentId();
        host()->createNewDocument(QSize(20, 10));
        action("Clone Tool")->trigger();
        QVERIFY(m_window->statusBar()->currentMessage().contains("clone source"));
        host()->switchDocument(brush);
        QCOMPARE(m_window->statusBar()->currentMessage(), "");
    }

    void keysGoToThePictureAfterAFieldIsFilled()
    {
        host()->createNewDocument(QSize(20, 10));
        auto* number = new QSpinBox(m_window->centralWidget());
        auto* choice = new QComboBox(m_window->centralWidget());
        choice->setEditable(true);
        for (QWidget* field : {static_cast<QWidget*>(number), static_cast<QWidget*>(choice)}) {
            field->show();
            field->setFocus();
            QTest::keyClicks(field, "42");
            QCOMPARE(m_window->focusWidget(), field);
            QTest::keyClick(field, Qt::Key_Return);
            QCOMPARE(m_window->focusWidget(), host()->viewport()->canvas());
        }
    }

    void theTextGoesOnAfterTheMouseWorkedElsewhere()
    {
        host()->createNewDocument(QSize(200, 100));
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        host()->tool<TextTool>()->activate();
        const auto type = [this](const QString& letters) {
            QTest::keyClicks(m_window->focusWidget(), letters);
        };
        const auto text = [this] {
            return host()->layerManager()->currentDocument()->selectedLayer().text();
        };
        type("a");
        QTest::mouseClick(m_window->findChild<LayerPreviewSlider*>(), Qt::LeftButton);
        type("b");
        auto* fonts = m_window->findChild<QComboBox*>("fontComboBox");
        QTest::mouseClick(fonts, Qt::LeftButton);
        fonts->hidePopup();
        type("c");
        auto* size = m_window->findChild<QSpinBox*>("sbSize");
        QTest::mouseClick(size, Qt::LeftButton, {}, {size->width() - 5, 5});
        type("1");
        QCOMPARE(text().text(), "abc1");
        QCOMPARE(text().font().pointSize(), 25);

        // Who clicks into the number types one.
        auto* number = size->findChild<QLineEdit*>();
        const auto typeSize = [&](const QString& digits) {
            QTest::mouseDClick(number, Qt::LeftButton);
            type(digits);
        };
        for (const Qt::Key end : {Qt::Key_Return, Qt::Key_Tab}) {
            const int next = text().font().pointSize() + 12;
            typeSize(QString::number(next));
            QTest::keyClick(m_window->focusWidget(), end);
            QCOMPARE(text().font().pointSize(), next);
        }
        type("2");
        typeSize("36");
        QTest::mouseClick(m_window->findChild<QPushButton*>("btnBold"), Qt::LeftButton);
        type("3");
        auto* name = m_window->findChild<QLineEdit*>("txtName");
        QTest::mouseDClick(name, Qt::LeftButton);
        type("Title");
        QTest::keyClick(name, Qt::Key_Return);
        QCOMPARE(name->text(), "Title");
        type("4");
        QCOMPARE(text().text(), "abc1234");
        QCOMPARE(text().font().pointSize(), 36);
    }

    void thePointerLeavesTypingAlone()
    {
        host()->createNewDocument(QSize(20, 10));
        QWidget* canvas = host()->viewport()->canvas();
        auto* first = new QSpinBox(m_window->centralWidget());
        auto* between = new QPushButton(m_window->centralWidget());
        auto* second = new QSpinBox(m_window->centralWidget());
        for (QWidget* widget : std::initializer_list<QWidget*>{first, between, second})
            widget->show();
        const auto focusAfterPointerEnters = [&] {
            QEnterEvent event({1, 1}, {1, 1}, {1, 1});
            QApplication::sendEvent(canvas, &event);
            return m_window->focusWidget();
        };
        first->setFocus();
        QCOMPARE(focusAfterPointerEnters(), canvas);
        first->setFocus();
        QTest::keyClicks(first, "4");
        QCOMPARE(focusAfterPointerEnters(), first);
        QTest::keyClick(first, Qt::Key_Tab);
        QCOMPARE(m_window->focusWidget(), second);
    }

    void fieldsKeepTheirKeys_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<int>("key");
        QTest::addColumn<bool>("keeps");
        const auto add = [](const char* field, QKeyCombination key, bool keeps) {
            QTest::addRow("%s %s", field,
                          qPrintable(QKeySequence(key).toString(QKeySequence::PortableText)))
                << QString(field) << key.toCombined() << keeps;
        };
        for (const char* field : {"QLineEdit", "QSpinBox"}) {
            for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Return, Qt::Key_Escape, Qt::Key_F})
                add(field, key, true);
            add(field, Qt::CTRL | Qt::Key_Backspace, true);
            add(field, Qt::ALT | Qt::Key_Backspace, true);
            add(field, Qt::CTRL | Qt::Key_S, false);
            add(field, Qt::Key_F5, false);
        }
        add("QLineEdit", Qt::Key_Space, true);
        // No number has one: it calls the hand.
        add("QSpinBox", Qt::Key_Space, false);
        add("QListWidget", Qt::Key_F, true);
        add("QListWidget", Qt::Key_Return, true);
        add("QListWidget", Qt::Key_Tab, false);
        // Tools can be chosen by their keys after something was chosen from a list.
        add("QComboBox", Qt::Key_F, false);
        add("QComboBox", Qt::Key_Down, true);
        add("QWidget", Qt::Key_F, false);
        add("QWidget", Qt::CTRL | Qt::Key_Backspace, false);
    }

    void fieldsKeepTheirKeys()
    {
        QFETCH(const QString, field);
        QFETCH(const int, key);
        QFETCH(const bool, keeps);
        const std::unique_ptr<QWidget> widget(field == "QLineEdit"   ? new QLineEdit
                                              : field == "QSpinBox"  ? new LimitedSpinBox<QSpinBox>
                                              : field == "QComboBox" ? new QComboBox
                                              : field == "QListWidget" ? new QListWidget
                                                                       : new QWidget);
        widget->setFocusPolicy(Qt::StrongFocus);
        widget->setParent(m_window->centralWidget());
        widget->show();
        QAction shortcut;
        shortcut.setShortcut(QKeySequence(key));
        for (QAction* action : m_window->findChildren<QAction*>()) action->setShortcuts({});
        m_window->addAction(&shortcut);
        QSignalSpy triggered(&shortcut, &QAction::triggered);
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        widget->setFocus();
        const auto combination = QKeyCombination::fromCombined(key);
        QTest::keyClick(widget.get(), combination.key(), combination.keyboardModifiers());
        QCOMPARE(triggered.isEmpty(), keeps);
    }
};

static const TestCase<MainWindowTest> mainWindowTest("MainWindowTest");
#include "MainWindowTest.moc"
