#pragma once

#include "AnyAnswers.h"
#include "DocumentState.h"
#include "EndlessPicture.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "canvas/ScrollCanvas.h"
#include "documents/UndoStack.h"
#include "files/PasteResolverTool.h"
#include "layers/LayerMgr.h"
#include "tools/ToolActionFlags.h"
#include "tools/select/SelectionTool.h"
#include "tools/text/TextTool.h"
#include "tools/view/Scale.h"

#include <QClipboard>
#include <QDockWidget>
#include <QMenuBar>
#include <QTemporaryDir>
#include <QUndoStack>

/// Works with the real window as a user does who tries everything: all tools with their options,
/// all menus and dialogs, layers, clipboard, files, several documents. A new tool or menu entry
/// needs no line here. Each step is told by its number alone.
///
/// check() says whether the canvas shows the document, and whether undo and redo bring back exactly
/// what was there after each step.
class AnyWork
{
public:
    /// Works on documents of about this size.
    AnyWork(MainWindow* window, const QSize& size, int documents)
        : m_window(window)
        , m_size(size)
        , m_documents(documents)
    {
        makeFiles();
        for (int i = 0; i < documents; ++i) host()->createNewDocument(photo(size));
        settle();
    }

    /// Does one thing and gives its name.
    QString step(quint32 seed)
    {
        m_random.seed(seed);
        m_answers.seed(seed);
        int place = number(totalWeight());
        const Work* work = works().constData();
        while (place >= work->weight) place -= (work++)->weight;
        m_name = work->name;
        const QPointer<TEDocument> before = document();
        m_lowest = before->undoStack()->index();
        const auto watch =
            QObject::connect(before->undoStack(), &QUndoStack::indexChanged,
                             [this](int index) { m_lowest = qMin(m_lowest, index); });
        (this->*work->run)();
        settle();
        QObject::disconnect(watch);
        // What was undone does not come back after a new step.
        const bool moved = work->run == &AnyWork::undo || work->run == &AnyWork::redo ||
                           work->run == &AnyWork::goToStep;
        if (before && !moved)
            m_states[before->id()].removeIf(
                [&](const auto& each) { return each.key() > m_lowest; });
        if (before && before == document() && before->undoStack()->index() > m_lowest)
            m_name += " (" + before->undoStack()->undoText() + ")";
        for (const QString& text : m_answers.takeTexts()) m_name += " \"" + text + '"';
        tidy();
        record();
        return m_name;
    }

    /// What is wrong, or nothing. Goes back to the last check and `further` steps beyond.
    QString check(int further = 0)
    {
        const QString tool = host()->currentToolUuid();
        host()->deactivateCurrentTool();
        settle();
        record();
        const int end = document()->undoStack()->index();
        const int start = qMax(0, qMin(m_checked.value(document()->id()), end) - further);
        QList<QRectF> selections;
        QString error = m_error.isEmpty() ? wrongCanvas() : std::exchange(m_error, {});
        if (error.isEmpty()) error = goBackAndForth(start, end, &selections);
        if (error.isEmpty() && further > 0) {
            // A typed position moves the selection without a step of its own, so only the second
            // time is like the first.
            const QList<QRectF> expected = std::exchange(selections, {});
            error = goBackAndForth(start, end, &selections);
            if (error.isEmpty() && selections != expected)
                error = "undo and redo bring back another selection";
        }
        m_checked[document()->id()] = end;
        if (Tool* last = host()->toolsMap().value(tool)) last->activate();
        settle();
        // What floated has landed by that, in place of the steps that were undone.
        if (document()->undoStack()->index() > end) {
            m_states[document()->id()].removeIf([&](const auto& each) { return each.key() > end; });
            record();
        }
        return error;
    }

    /// The pixels of all layers of all documents.
    QList<QImage> layerPictures() const
    {
        QList<QImage> pictures;
        for (const TEDocument* each : host()->layerManager()->documents())
            for (int i = 0; i < each->layersCount(); ++i)
                for (const NormalLayer* layer : each->item(i)->layers())
                    pictures.append(layer->realLayerData());
        return pictures;
    }

    TEDocument* document() const { return host()->layerManager()->currentDocument(); }

private:
    struct Work
    {
        const char* name;
        int weight;
        void (AnyWork::*run)();
    };

    static const QList<Work>& works()
    {
        static const QList<Work> all{
            {"drag", 24, &AnyWork::drag},
            {"click", 6, &AnyWork::click},
            {"key", 6, &AnyWork::key},
            {"write", 4, &AnyWork::write},
            {"compose", 4, &AnyWork::compose},
            {"interrupted drag", 6, &AnyWork::dragInterrupted},
            {"paste", 4, &AnyWork::paste},
            {"tool", 14, &AnyWork::takeTool},
            {"look around", 4, &AnyWork::lookAround},
            {"option", 8, &AnyWork::changeOption},
            {"File", 2, &AnyWork::useMenu},
            {"Edit", 8, &AnyWork::useMenu},
            {"View", 2, &AnyWork::useMenu},
            {"Selection", 6, &AnyWork::useMenu},
            {"Image", 8, &AnyWork::useMenu},
            {"Layers", 5, &AnyWork::useMenu},
            {"Filter", 12, &AnyWork::useMenu},
            {"panel", 6, &AnyWork::usePanel},
            {"layer", 6, &AnyWork::chooseLayer},
            {"add layer", 3, &AnyWork::addLayer},
            {"group", 2, &AnyWork::group},
            {"hide", 2, &AnyWork::hide},
            {"lock", 2, &AnyWork::lock},
            {"guide", 2, &AnyWork::pullGuide},
            {"undo", 5, &AnyWork::undo},
            {"redo", 4, &AnyWork::redo},
            {"history", 2, &AnyWork::goToStep},
            {"import", 2, &AnyWork::import},
            {"stopped import", 1, &AnyWork::stopImport},
            {"document", 3, &AnyWork::switchDocument},
            {"save", 1, &AnyWork::save},
        };
        return all;
    }
    static int totalWeight()
    {
        return std::accumulate(works().begin(), works().end(), 0,
                               [](int sum, const Work& work) { return sum + work.weight; });
    }

    PaintTool* host() const { return m_window->paintTool(); }
    InnerPaintCanvas* canvas() const { return host()->viewport()->canvas(); }
    Tool* tool() const { return host()->toolsMap().value(host()->currentToolUuid()); }
    UndoStack* history() const { return UndoStack::instance(); }
    int number(qsizetype end)
    {
        return int(m_random.bounded(quint32(std::max<qsizetype>(1, end))));
    }
    LayerAdapter anyLayer() { return document()->layer(number(document()->layersCount())); }

    /// Something of everything, with a red eye.
    static QImage photo(const QSize& size)
    {
        QImage picture(size, QImage::Format_ARGB32_Premultiplied);
        QLinearGradient sky(0, 0, size.width(), size.height());
        sky.setColorAt(0, Qt::darkBlue);
        sky.setColorAt(0.5, QColor(240, 200, 160));
        sky.setColorAt(1, Qt::darkGreen);
        QPainter painter(&picture);
        painter.fillRect(picture.rect(), sky);
        painter.setBrush(QColor(200, 20, 30));
        painter.drawEllipse(QRect(QPoint(), size / 5).translated(size.width() / 3, 5));
        return picture;
    }
    void makeFiles()
    {
        for (const char* name : {"a.png", "b.jpg"})
            photo(m_size * 0.7).save(m_folder.filePath(name));
        // Where nothing opens it by chance.
        QDir(m_folder.path()).mkdir("endless");
        writeEndlessPicture(m_folder.filePath("endless/endless.svg"));
    }

    /// Deletions that wait for the event loop would wait until the end here.
    static void settle()
    {
        for (int i = 0; i < 3; ++i) {
            QApplication::processEvents();
            QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }

    // The steps.

    /// Also a little beside the picture.
    QPointF anywhere()
    {
        const QSize size = canvas()->size();
        return {size.width() * (number(1100) - 50) / 1000.0,
                size.height() * (number(1100) - 50) / 1000.0};
    }
    void drag()
    {
        chooseUsefulLayer();
        static constexpr Qt::KeyboardModifier HELD[] = {Qt::NoModifier, Qt::NoModifier,
                                                        Qt::NoModifier, Qt::ShiftModifier};
        const Qt::KeyboardModifier held = HELD[number(4)];
        m_mouse.press(canvas(), anywhere(), held);
        for (int moves = 1 + number(5); moves > 0; --moves)
            m_mouse.move(canvas(), anywhere(), held);
        m_mouse.release(canvas(), anywhere(), held);
    }
    void click()
    {
        const QPointF pos = anywhere();
        m_mouse.press(canvas(), pos);
        m_mouse.release(canvas(), pos);
    }
    void key()
    {
        static constexpr int KEYS[] = {Qt::Key_Return,    Qt::Key_Escape, Qt::Key_Delete,
                                       Qt::Key_Backspace, Qt::Key_Left,   Qt::Key_Down};
        if (number(2)) return pressKey(canvas(), KEYS[number(6)]);
        const int letter = number(26);
        pressKey(canvas(), Qt::Key_A + letter, QChar('a' + letter));
    }
    void write()
    {
        host()->tool<TextTool>()->activate();
        clickText();
        static const QString LETTERS = "a B\n";
        for (int count = number(6); count > 0; --count) {
            number(3) ? typeText(canvas(), LETTERS.at(number(LETTERS.size()))) : key();
        }
    }
    /// On one that is there already, or anywhere.
    void clickText()
    {
        QList<QRect> texts;
        for (const LayerAdapter& layer : document()->layers())
            if (layer.isTextLayer()) texts += layer.text().rect() & document()->rect();
        const QRect text = texts.value(number(texts.size() + 1));
        if (text.isEmpty()) return click();
        const double scale = double(canvas()->width()) / document()->size().width();
        m_mouse.drag(canvas(), {QRectF(text).center() * scale});
    }
    /// With an input method, which may write its letters later, or never.
    void compose()
    {
        if (number(2)) write();
        if (!canvas()->testAttribute(Qt::WA_InputMethodEnabled)) return;
        static const QStringList LETTERS{"", "n", "ni", "\u00e9"};
        for (int count = 1 + number(3); count > 0; --count) {
            QInputMethodEvent event(LETTERS.at(number(LETTERS.size())), {});
            if (number(3) == 0) event.setCommitString(LETTERS.at(number(LETTERS.size())));
            QApplication::sendEvent(canvas(), &event);
        }
    }
    /// Something else happens while the button is down, such as a dialog that opens. Its release
    /// may never come.
    void dragInterrupted()
    {
        static constexpr void (AnyWork::*BETWEEN[])() = {
            &AnyWork::useMenu, &AnyWork::useMenu,    &AnyWork::key,  &AnyWork::takeTool,
            &AnyWork::undo,    &AnyWork::hide,       &AnyWork::lock, &AnyWork::switchDocument,
            &AnyWork::paste,   &AnyWork::chooseLayer};
        static const QStringList MENUS{"File", "Edit", "Selection", "Image", "Layers", "Filter"};
        chooseUsefulLayer();
        m_mouse.press(canvas(), anywhere());
        m_mouse.move(canvas(), anywhere());
        m_name = MENUS.at(number(MENUS.size()));
        (this->*BETWEEN[number(std::size(BETWEEN))])();
        m_name = "drag interrupted by " + m_name;
        if (number(2)) m_mouse.move(canvas(), anywhere());
        if (number(4)) return m_mouse.release(canvas(), anywhere());
        m_mouse = Mouse();
        m_mouse.move(canvas(), anywhere());
    }
    /// From elsewhere, and often larger than the canvas.
    void paste()
    {
        QGuiApplication::clipboard()->setImage(photo(m_size * (0.2 + number(20) / 10.0)));
        const ActionList commands = host()->tool<PasteResolverTool>()->toolActions();
        commands.actions().at(number(2))->trigger();
    }
    void takeTool()
    {
        QList<QAction*> buttons;
        for (Tool* each : host()->toolPlainList())
            for (const auto& [flags, action] : each->toolActions())
                if (flags & ToolActionFlags::ToolBoxButton) buttons += action;
        QAction* button = buttons.at(number(buttons.size()));
        m_name += " " + button->text();
        button->trigger();
        drag();
    }
    /// With Space held, where it is no letter.
    void lookAround()
    {
        for (QAction* action : host()->tool<Scale>()->toolActions().actions())
            if (action->shortcut() == Scale::TEMPORALLY_HAND_KEY) action->trigger();
        number(3) ? drag() : takeTool();
        QKeyEvent release(QEvent::KeyRelease, Qt::Key_Space, Qt::NoModifier, " ");
        QApplication::sendEvent(canvas(), &release);
    }
    void changeOption()
    {
        if (!tool()) return;
        QWidget* panel = tool()->toolSettings();
        if (panel) m_answers.play(panel);
    }
    void useMenu()
    {
        // Documents stay open, and the program runs on.
        static const QStringList NEVER{"Close", "Exit", "Clear Recent Files List"};
        QList<QAction*> actions;
        const std::function<void(const QMenu*)> collect = [&](const QMenu* menu) {
            for (QAction* action : menu->actions()) {
                if (action->menu()) {
                    collect(action->menu());
                } else if (action->isEnabled() && !action->isSeparator() &&
                           !NEVER.contains(action->text())) {
                    actions += action;
                }
            }
        };
        for (const QAction* menu : m_window->menuBar()->actions())
            if (menu->text() == m_name && menu->isEnabled()) collect(menu->menu());
        if (actions.isEmpty()) return;
        chooseUsefulLayer();
        QAction* action = actions.at(number(actions.size()));
        m_name += " > " + action->text();
        action->trigger();
    }
    /// The pages at the right: layers, filters, history and the others.
    void usePanel()
    {
        const QList<QDockWidget*> pages = m_window->findChildren<QDockWidget*>();
        QDockWidget* page = pages.at(number(pages.size()));
        m_name += " " + page->windowTitle();
        if (page->widget()) m_answers.play(page->widget());
    }
    void chooseLayer() { document()->setChecked({anyLayer().index()}); }
    /// Mostly people know what can be changed.
    void chooseUsefulLayer()
    {
        if (number(4) == 0) return;
        QList<int> useful;
        for (const LayerAdapter& layer : document()->layers()) {
            const NormalLayer* top = document()->item(layer.index())->layers().last();
            if (layer.isVisible() && !layer.isLocked() && !layer.isGroup() &&
                !layer.isTextLayer() && top->holdsPixels())
                useful += layer.index();
        }
        if (useful.isEmpty() || useful.contains(document()->selectedLayer().index())) return;
        document()->setChecked({useful.at(number(useful.size()))});
    }
    void addLayer() { host()->createNewLayer(); }
    void group()
    {
        const LayerAdapter layer = anyLayer();
        if (layer.isGroup() && number(2)) {
            if (layer.isVisible() && number(2)) history()->offLayer(layer);
            history()->rasterizeLayer(document()->id(), layer.index());
        } else if (layer.isGroup()) {
            history()->ungroupLayer(document()->id(), layer.index());
        } else if (layer.index() > 0) {
            if (layer.isVisible() && number(3) == 0) history()->offLayer(layer);
            history()->groupLayers(document()->id(), {layer.index() - 1, layer.index()});
        }
    }
    /// Not too many at a time, or little could be done.
    template <class Is>
    LayerAdapter oneThat(Is is)
    {
        for (const LayerAdapter& layer : document()->layers())
            if (is(layer)) return layer;
        return anyLayer();
    }
    void hide()
    {
        const LayerAdapter layer =
            oneThat([](const LayerAdapter& each) { return !each.isVisible(); });
        if (layer.isVisible()) {
            history()->offLayer(layer);
        } else {
            history()->onLayer(layer);
        }
    }
    void lock()
    {
        const LayerAdapter layer =
            oneThat([](const LayerAdapter& each) { return each.isLocked(); });
        if (layer.isLocked()) {
            history()->unlockLayer(document()->id(), layer.index());
        } else {
            history()->lockLayer(document()->id(), layer.index());
        }
    }
    /// Out of one of the rulers.
    void pullGuide()
    {
        constexpr int IN_RULER = 5;
        QWidget* view = host()->viewport()->scrollArea();
        const QPointF end(number(view->width()), number(view->height()));
        const QPointF start = number(2) ? QPointF(end.x(), IN_RULER) : QPointF(IN_RULER, end.y());
        m_mouse.drag(view, {start, (start + end) / 2, end});
    }
    void undo()
    {
        for (int count = 1 + number(3); count > 0; --count) host()->undo();
    }
    void redo()
    {
        for (int count = 1 + number(3); count > 0; --count) host()->redo();
    }
    /// As a click in the list of steps.
    void goToStep() { host()->goToStep(number(document()->undoStack()->count() + 1)); }
    void import()
    {
        const QStringList files = QDir(m_folder.path()).entryList(QDir::Files, QDir::Name);
        host()->processDrops({m_folder.filePath(files.at(number(files.size())))});
    }
    void stopImport()
    {
        const QString path = m_folder.filePath("endless/endless.svg");
        m_answers.stopWork(true);
        host()->processDrops({path});
        m_answers.stopWork(false);
    }
    void switchDocument() { host()->switchToNextDocument(); }
    /// What is opened again is what was saved.
    void save()
    {
        const QString path = m_folder.filePath("drawing.vrk");
        if (!host()->saveToFile(path) || number(2)) return;
        const QByteArray saved = stateOf(document());
        if (!host()->loadFile(path)) {
            m_error = "what was saved is damaged";
        } else if (stateOf(document()) != saved) {
            m_error = "saved was\n" + saved + "\nand opened is\n" + stateOf(document());
        }
    }

    /// Documents of about the size that was asked for, and not too many of them, nor of layers.
    void tidy()
    {
        const auto documents = host()->layerManager()->documents();
        // New ones can be as large as pictures get, and each step would take seconds.
        const auto isHuge = [this](const TEDocument* each) {
            constexpr int MOST_TIMES = 10;
            return double(each->size().width()) * each->size().height() >
                       MOST_TIMES * double(m_size.width()) * m_size.height() &&
                   !each->undoStack()->canUndo();
        };
        for (qsizetype i = documents.size() - 1; i >= 0; --i) {
            if (i < m_documents && !isHuge(documents.at(i))) continue;
            const int id = documents.at(i)->id();
            documents.at(i)->setChanged(false);
            m_window->closeDocument(id);
            m_states.remove(id);
            m_checked.remove(id);
        }
        // Removing all layers may have closed the last one.
        if (!document()) host()->createNewDocument(photo(m_size));
        settle();
        QUndoStack* steps = document()->undoStack();
        const double area = double(m_size.width()) * m_size.height();
        const auto isOff = [&] {
            const double now = double(document()->size().width()) * document()->size().height();
            return now > 1.6 * area || now < 0.3 * area;
        };
        while (isOff() && steps->canUndo()) steps->undo();
        constexpr int MOST_LAYERS = 5;
        while (document()->layersCount() > MOST_LAYERS) history()->removeLayer(anyLayer());
        if (document()->isEmpty()) host()->createNewLayer();
    }

    // The checks.

    void record()
    {
        m_states[document()->id()][document()->undoStack()->index()] = stateOf(document());
    }

    /// Gives the selection at each step on the way forth.
    QString goBackAndForth(int start, int end, QList<QRectF>* selections) const
    {
        QUndoStack* steps = document()->undoStack();
        QString error;
        while (error.isEmpty() && steps->index() > start) {
            const QString name = steps->undoText();
            steps->undo();
            error = compared("undoing", name);
        }
        if (error.isEmpty()) error = wrongCanvas();
        while (error.isEmpty() && steps->index() < end) {
            const QString name = steps->redoText();
            steps->redo();
            error = compared("redoing", name);
            *selections += host()->tool<SelectionTool>()->currentSelection().boundingRect(false);
        }
        return error.isEmpty() ? wrongCanvas() : error;
    }
    QString compared(const QString& what, const QString& name) const
    {
        const auto states = m_states.value(document()->id());
        const auto expected = states.constFind(document()->undoStack()->index());
        if (expected == states.constEnd()) return {};
        const QByteArray now = stateOf(document());
        if (now == *expected) return {};
        return QString("%1 \"%2\": the document was\n%3\nand is now\n%4")
            .arg(what, name, *expected, now);
    }
    QString wrongCanvas() const
    {
        const auto* selection = host()->tool<SelectionTool>();
        // What floats is shown, but is not in the document yet.
        if (selection->hasFloatingPixels()) return {};
        // Out of sight the canvas may keep what floated there, until somebody looks.
        const QRect all = document()->rect();
        const QRect seen =
            selection->visibleRect().isEmpty() ? all : selection->visibleRect() & all;
        return canvas()->input().copy(seen) == document()->merge(all, true).copy(seen)
                   ? QString()
                   : "the canvas does not show the document";
    }

    MainWindow* m_window;
    QSize m_size;
    int m_documents;
    QTemporaryDir m_folder;
    Mouse m_mouse;
    AnyAnswers m_answers{m_folder.path()};
    QRandomGenerator m_random;
    QString m_name;
    QString m_error;
    int m_lowest = 0;
    /// By document and place in its history.
    QMap<int, QMap<int, QByteArray>> m_states;
    QMap<int, int> m_checked;
};
