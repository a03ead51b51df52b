#include "TestCase.h"

#include "PaintHost.h"
#include "tools/ToolActionFlags.h"
#include "tools/paint/BrushTool.h"
#include "tools/text/TextTool.h"
#include "tools/text/TextTopOption.h"

#include <QClipboard>
#include <QComboBox>
#include <QPushButton>
#include <QSpinBox>
#include <QTemporaryDir>

class TextToolTest : public QObject
{
    Q_OBJECT

private:
    using Command = std::function<void(PaintHost&)>;

    static void addCommand(const char* name, const Command& command)
    {
        QTest::newRow(name) << command;
    }
    /// What may come while the tool is at work.
    static void addInterruptions()
    {
        QTest::addColumn<Command>("command");
        addCommand("another tool", [](PaintHost& host) { host->tool<BrushTool>()->activate(); });
        addCommand("another layer", [](PaintHost& host) { host.document()->setChecked({0}); });
        addCommand("a new layer", [](PaintHost& host) { host->createNewLayer(); });
        addCommand("Escape",
                   [](PaintHost& host) { host.key(Qt::Key_Escape, Qt::NoModifier, "\x1b"); });
    }

    /// In the first letter of a text, and a place beside it.
    static constexpr QPoint LETTER{80, 40};
    static constexpr QPoint PLACE{40, 110};

    std::unique_ptr<PaintHost> m_host;

    TextTool* tool() { return (*m_host)->tool<TextTool>(); }
    void type(const QString& text)
    {
        for (const QChar character : text)
            m_host->key(character.toUpper().unicode(),
                        character.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, character);
    }
    /// As an input method does it: `letters` may still change, `chosen` is written.
    void compose(const QString& letters, const QString& chosen = QString())
    {
        QInputMethodEvent event(letters, {});
        event.setCommitString(chosen);
        QApplication::sendEvent(m_host->canvas(), &event);
    }
    /// Where input methods open their lists.
    QRect caret() { return m_host->canvas()->inputMethodQuery(Qt::ImCursorRectangle).toRect(); }
    void paintLayer()
    {
        QImage image(m_host->document()->size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::white);
        m_host->document()->update(image, image.rect());
        m_host->steps()->clear();
    }
    /// Above the one that a new document has, which counts as painted.
    void startOnEmptyLayer()
    {
        (*m_host)->createNewLayer();
        m_host->steps()->clear();
    }
    Text stored() { return m_host->document()->selectedLayer().text(); }
    QImage shown() { return m_host->canvas()->input().copy(); }
    /// Whether B chooses the brush.
    bool isShortcut()
    {
        for (QAction* action : (*m_host)->tool<BrushTool>()->toolActions().actions())
            if (action->shortcut() == QKeySequence(Qt::Key_B)) return true;
        return false;
    }
    QPushButton* button(const QString& name)
    {
        return tool()->toolWidgets().last().second->findChild<QPushButton*>(name);
    }

private slots:
    void init() { m_host = std::make_unique<PaintHost>(); }
    void cleanup() { m_host.reset(); }

    void typingAddsALayerAndCanBeUndone()
    {
        paintLayer();
        tool()->activate();
        QCOMPARE(m_host->steps()->count(), 0);
        type("Hi");
        QCOMPARE(m_host->document()->layersCount(), 2);
        QCOMPARE(stored().text(), "Hi");
        QCOMPARE(m_host->steps()->count(), 2);
        QCOMPARE(m_host->steps()->text(0), "Text Changed");

        m_host->steps()->undo();
        QCOMPARE(stored().text(), "H");
        m_host->steps()->undo();
        QCOMPARE(m_host->document()->layersCount(), 1);
        m_host->steps()->redo();
        m_host->steps()->redo();
        QCOMPARE(stored().text(), "Hi");
        type("!");
        QCOMPARE(stored().text(), "Hi!");
        QCOMPARE(m_host->steps()->count(), 3);
    }

    void emptyLayerTakesTheText()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("a");
        QCOMPARE(m_host->document()->layersCount(), 2);
        // Choosing the tool again or clicking reads the text, and leaves it alone.
        (*m_host)->tool<BrushTool>()->activate();
        tool()->activate();
        m_host->click({100, 100});
        m_host->key(Qt::Key_Left);
        m_host->key(Qt::Key_Control, Qt::ControlModifier);
        QCOMPARE(m_host->steps()->count(), 1);
    }

    void aTextOfItsOwnCanStandOnAnother()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({30, 60});
        type("first");
        const QPoint letters = stored().rect().center();
        button("btnAddText")->click();
        m_host->click(letters);
        type("x");
        QCOMPARE(stored().text(), "x");
        QVERIFY(stored().rect().contains(letters));
    }

    void keysEditAtTheCaret()
    {
        tool()->activate();
        type("ac");
        m_host->key(Qt::Key_Left);
        type("B");
        QCOMPARE(stored().text(), "aBc");
        m_host->key(Qt::Key_Return, Qt::ShiftModifier, "\r");
        QCOMPARE(stored().text(), "aB\nc");
        m_host->key(Qt::Key_Backspace);
        QCOMPARE(stored().text(), "aBc");

        // Return ends the work on the text; what comes next goes on at its end.
        const QImage editing = shown();
        m_host->key(Qt::Key_Return, Qt::NoModifier, "\r");
        QVERIFY(shown() != editing);
        QCOMPARE(stored().text(), "aBc");
        type("d");
        QCOMPARE(stored().text(), "aBcd");
    }

    /// Also where nobody has clicked to place it.
    void aTextThatIsEmptiedGoesOn()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("a");
        m_host->key(Qt::Key_Backspace);
        type("b");
        QCOMPARE(stored().text(), "b");
    }

    void frameAndCaretLeaveNoTrace()
    {
        tool()->activate();
        m_host->drag({{150, 100}, {60, 50}});
        QCOMPARE(m_host->steps()->count(), 0);
        type("Hello");
        (*m_host)->tool<BrushTool>()->activate();
        QCOMPARE(shown(), m_host->document()->merge(m_host->document()->rect(), false));
        QCOMPARE(stored().rect().topLeft(), QPoint(60, 50));
    }

    void smallPicturesShowNoFrameOfAFinishedText()
    {
        QImage small;
        QObject listener;
        (*m_host)->registerCanvasImageListener(
            &listener, [&](const QImage& picture) { small = picture.copy(); });
        tool()->activate();
        type("Hi");
        (*m_host)->undo();
        m_host->key(Qt::Key_Return, Qt::NoModifier, "\r");
        QCOMPARE(small, m_host->document()->merge(m_host->document()->rect(), false));
    }

    void dragMovesTheText()
    {
        tool()->activate();
        type("Hello");
        const int steps = m_host->steps()->count();
        m_host->drag({{9, 9}, {15, 40}, {29, 19}});
        QCOMPARE(stored().rect().topLeft(), QPoint(19, 9));
        m_host->drag({{190, 140}, {100, 100}});
        QCOMPARE(stored().rect().topLeft(), QPoint(100, 100));
        QCOMPARE(m_host->steps()->count(), steps + 2);

        // A drag that began with another tool moves nothing.
        DialogAnswers answers;
        (*m_host)->tool<BrushTool>()->activate();
        m_host->press({10, 10});
        tool()->activate();
        m_host->move({50, 50});
        m_host->release({50, 50});
        QCOMPARE(stored().rect().topLeft(), QPoint(100, 100));
    }

    void aTextIsSeenWhereItIsDraggedTo()
    {
        m_host->newDocument({600, 300});
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({60, 60});
        type("Hi");
        const QPoint hand = stored().rect().center();
        m_host->press(hand);
        for (const QPoint& way : {QPoint(40, 90), QPoint(300, 100)}) m_host->move(hand + way);
        const QImage dragged = shown();
        m_host->release(hand + QPoint(300, 100));
        QCOMPARE(dragged, shown());
    }

    /// Whatever comes in the middle of one.
    void aDragLosesNothing_data()
    {
        addInterruptions();
        addCommand("another picture", [](PaintHost& host) {
            const int first = host.document()->id();
            host.newDocument({50, 50});
            host.showDocument(first);
        });
        addCommand("undo and redo", [](PaintHost& host) {
            host->undo();
            host->redo();
        });
    }
    void aDragLosesNothing()
    {
        QFETCH(Command, command);
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({60, 60});
        type("Hi");
        const QRect before = stored().rect();
        const QRect after = before.translated(20, 10);
        const auto place = [&] { return m_host->document()->layer(1).text().rect(); };
        m_host->press(before.center());
        m_host->move(after.center());
        command(*m_host);
        QCOMPARE(place(), after);
        // The hand that still holds the button takes nothing along.
        m_host->move(before.center());
        m_host->release(before.center());
        QCOMPARE(place(), after);
    }

    void aDragGoesOnAfterSaving()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        const QRect before = stored().rect();
        const int steps = m_host->steps()->count();
        m_host->press(before.center());
        for (const int way : {20, 40}) {
            m_host->move(before.center() + QPoint(way, way));
            (*m_host)->finishEdits();
            QCOMPARE(stored().rect(), before.translated(way, way));
        }
        m_host->release(before.center() + QPoint(40, 40));
        QCOMPARE(m_host->steps()->count(), steps + 2);
    }

    void undoTakesBackWhatIsBeingDragged()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        const QRect before = stored().rect();
        m_host->press(before.center());
        for (const int way : {20, 40}) m_host->move(before.center() + QPoint(way, way));
        (*m_host)->undo();
        QCOMPARE(stored().text(), "Hi");
        QCOMPARE(stored().rect(), before);
        m_host->release(before.center() + QPoint(40, 40));
        QCOMPARE(stored().rect(), before);
    }

    void clickPlacesTheCaret()
    {
        tool()->activate();
        type("WWWW");
        const QRect box = stored().rect();
        m_host->click(box.topLeft() + QPoint(box.width() / 4, box.height() / 2));
        type("x");
        QCOMPARE(stored().text(), "WxWWW");
    }

    void textBeginsWhereOneClicks()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({80, 60});
        QCOMPARE(m_host->steps()->count(), 0);
        type("Hi");
        const QRect first = stored().rect();
        QVERIFY(first.contains(80, 60));
        QVERIFY(first.left() > 70);

        // Return ends it; a click into it goes on, one beside it begins another.
        m_host->key(Qt::Key_Return, Qt::NoModifier, "\r");
        m_host->click(first.center());
        QCOMPARE(m_host->document()->layersCount(), 2);
        m_host->key(Qt::Key_Enter, Qt::KeypadModifier, "\r");
        m_host->click({30, 120});
        type("x");
        QCOMPARE(m_host->document()->layersCount(), 3);
        QCOMPARE(stored().text(), "x");
        QVERIFY(stored().rect().contains(30, 120));
        QCOMPARE(m_host->document()->layer(1).text().text(), "Hi");
    }

    void clickFarFromAnOpenTextBeginsAnother()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({60, 30});
        type("ab");
        const int steps = m_host->steps()->count();
        // Just beside it the click was meant for this text.
        m_host->click(stored().rect().bottomRight() + QPoint(5, 5));
        type("c");
        QCOMPARE(stored().text(), "abc");
        m_host->drag({{61, 119}, {60, 120}});
        QCOMPARE(m_host->steps()->count(), steps + 1);
        button("btnBold")->click();
        m_host->key(Qt::Key_Backspace);
        QCOMPARE(m_host->steps()->count(), steps + 1);
        type("x");
        QCOMPARE(m_host->document()->layersCount(), 3);
        QCOMPARE(stored().text(), "x");
        QVERIFY(stored().rect().contains(60, 120));
        QCOMPARE(m_host->document()->layer(1).text().text(), "abc");
        type("y");
        QCOMPARE(stored().text(), "xy");
    }

    void aClickOnAnotherTextGoesOnWithIt()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({30, 30});
        type("first");
        const QRect first = stored().rect();
        m_host->click({30, 110});
        type("second");
        const QRect second = stored().rect();
        const int steps = m_host->steps()->count();

        m_host->click(first.center());
        QCOMPARE(m_host->steps()->count(), steps);
        m_host->key(Qt::Key_End);
        type("x");
        QCOMPARE(stored().text(), "firstx");
        QCOMPARE(m_host->document()->layersCount(), 3);

        // The text that is dragged moves, also while none is open.
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        m_host->drag({second.center(), second.center() + QPoint(0, 15)});
        QCOMPARE(stored().rect(), second.translated(0, 15));
        QCOMPARE(m_host->document()->layer(1).text().rect().topLeft(), first.topLeft());
    }

    /// What the next letter does after each command in each state of the tool: it goes on with the
    /// "text", begins one at the "place" that was clicked or in the "corner", or chooses "tools".
    void theNextLetterIsMeantForWhatOneSees_data()
    {
        QTest::addColumn<Command>("begin");
        QTest::addColumn<Command>("command");
        QTest::addColumn<QString>("meaning");
        const auto press = [](Qt::Key key) {
            return [key](PaintHost& host) {
                host.key(key, Qt::NoModifier, key == Qt::Key_Return ? "\r" : "\x1b");
            };
        };
        const auto click = [](const QPoint& pos) {
            return [pos](PaintHost& host) { host.click(pos); };
        };
        const auto choose = [](const QList<int>& layers) {
            return [layers](PaintHost& host) {
                for (const int layer : layers) host.document()->setChecked({layer});
            };
        };
        const Command addText = [this](PaintHost&) { button("btnAddText")->click(); };
        const QList<std::pair<const char*, Command>> states{
            {"writing", [](PaintHost&) {}},
            {"beside the text", click(PLACE)},
            {"new text layer", addText},
            {"after Return", press(Qt::Key_Return)},
            {"after Escape", press(Qt::Key_Escape)},
        };
        const auto add = [&](const char* name, const QString& meanings, const Command& command) {
            const QStringList words = meanings.split(' ');
            QCOMPARE(words.size(), states.size());
            for (int i = 0; i < states.size(); ++i)
                QTest::addRow("%s, %s", states[i].first, name)
                    << states[i].second << command << words[i];
        };
        // In the order of the states.
        add("nothing", "text place corner text tools", [](PaintHost&) {});
        add("Return", "text tools tools text tools", press(Qt::Key_Return));
        add("Escape", "tools tools tools tools tools", press(Qt::Key_Escape));
        add("a click beside the text", "place place place place place", click(PLACE));
        add("a click on the text", "text text place text text", click(LETTER));
        add("two clicks on the text", "text text place text text", [](PaintHost& host) {
            for (int i = 0; i < 2; ++i) host.click(LETTER);
        });
        add("a click outside the picture", "tools tools tools tools tools", click({80, -40}));
        add("the button", "corner corner corner corner corner", addText);
        add("the button and undo", "text place corner text tools", [addText](PaintHost& host) {
            addText(host);
            host->undo();
        });
        add("the button, Escape and the tool", "corner corner corner corner corner",
            [this, addText, press](PaintHost& host) {
                addText(host);
                press(Qt::Key_Escape)(host);
                tool()->activate();
            });
        add("Bold", "text place corner text tools",
            [this](PaintHost&) { button("btnBold")->click(); });
        add("undo", "text text text text tools", [](PaintHost& host) { host->undo(); });
        add("undo and redo", "text text corner text tools", [](PaintHost& host) {
            host->undo();
            host->redo();
        });
        add("a letter and undo", "text place corner text tools", [this](PaintHost& host) {
            if (isShortcut()) return;
            type("y");
            host->undo();
        });
        add("a letter, undo and redo", "text place corner text tools", [this](PaintHost& host) {
            if (isShortcut()) return;
            type("y");
            host->undo();
            host->redo();
        });
        add("another opacity", "text place corner text tools", [](PaintHost& host) {
            UndoStack::instance()->changeLayerOpacity(host.document()->selectedLayer(), 0.5);
        });
        add("a new layer", "tools place tools tools tools",
            [](PaintHost& host) { host->createNewLayer(); });
        add("another layer", "tools place tools tools tools", choose({0}));
        add("another layer and back", "text text text text tools", choose({0, 1}));
        add("a removed layer", "tools place tools tools tools", [](PaintHost& host) {
            UndoStack::instance()->removeLayer(host.document()->selectedLayer());
        });
        add("a layer that becomes pixels", "tools place corner tools tools", [](PaintHost& host) {
            UndoStack::instance()->rasterizeLayer(host.document()->id(),
                                                  host.document()->selectedLayer().index());
        });
        add("a hidden layer that is shown again", "text place corner text tools",
            [](PaintHost& host) {
                UndoStack::instance()->offLayer(host.document()->selectedLayer());
                UndoStack::instance()->onLayer(host.document()->selectedLayer());
            });
        add("another tool", "text text corner text text", [](PaintHost& host) {
            host->tool<BrushTool>()->activate();
            host->tool<TextTool>()->activate();
        });
        add("the same tool", "text text corner text text",
            [](PaintHost& host) { host->tool<TextTool>()->activate(); });
        add("a tool in between", "text place corner text tools", [](PaintHost& host) {
            host->tool<BrushTool>()->activateInStack();
            host->tool<BrushTool>()->deactivateInStack();
        });
        add("another picture", "text place corner text tools", [](PaintHost& host) {
            const int first = host.document()->id();
            host.newDocument({50, 50});
            host->tool<TextTool>()->activate();
            host.click({20, 20});
            host.showDocument(first);
        });
        add("a drag beside the text", "text place place text text", [](PaintHost& host) {
            host.drag({PLACE + QPoint(30, 10), PLACE});
        });
        add("saving", "text place corner text tools", [](PaintHost& host) { host->finishEdits(); });
    }
    void theNextLetterIsMeantForWhatOneSees()
    {
        QFETCH(Command, begin);
        QFETCH(Command, command);
        QFETCH(QString, meaning);
        startOnEmptyLayer();
        tool()->activate();
        m_host->click(LETTER - QPoint(8, 0));
        type("Hi");
        begin(*m_host);
        command(*m_host);
        QString found = "tools";
        if (!isShortcut()) {
            type("x");
            const QRect box = stored().rect();
            if (stored().text().contains('H')) {
                found = "text";
            } else if (box.topLeft() == QPoint(-1, -1)) {
                found = "corner";
            } else {
                found = box.contains(PLACE) || box.contains(LETTER) ? "place" : "elsewhere";
            }
        }
        QCOMPARE(found, meaning);
    }

    void aStyleIsMeantForTheTextAtHand_data()
    {
        QTest::addColumn<QList<Qt::Key>>("keys");
        QTest::addColumn<bool>("isForNewText");
        QTest::newRow("a place beside the text") << QList<Qt::Key>() << true;
        QTest::newRow("given up by Return") << QList{Qt::Key_Return} << false;
        QTest::newRow("given up by Escape") << QList{Qt::Key_Escape} << false;
    }
    void aStyleIsMeantForTheTextAtHand()
    {
        QFETCH(QList<Qt::Key>, keys);
        QFETCH(bool, isForNewText);
        startOnEmptyLayer();
        tool()->activate();
        m_host->click(LETTER);
        type("Hi");
        m_host->click(PLACE);
        for (const Qt::Key key : keys) m_host->key(key);
        button("btnBold")->click();
        m_host->click(PLACE);
        type("x");
        const auto isBold = [&](int layer) {
            return m_host->document()->layer(layer).text().font().weight() == QFont::Bold;
        };
        QCOMPARE(isBold(1), !isForNewText);
        QVERIFY(isBold(2));
    }

    void aPlaceStaysWhileAnotherToolWorks()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click(PLACE);
        (*m_host)->tool<BrushTool>()->activate();
        tool()->activate();
        type("x");
        QVERIFY(stored().rect().contains(PLACE));
    }

    /// It writes capitals.
    void shiftLeavesTheTextWhereItIs_data()
    {
        QTest::addColumn<bool>("isHeld");
        QTest::newRow("held") << true;
        QTest::newRow("let go, as an input method has noticed alone") << false;
    }
    void shiftLeavesTheTextWhereItIs()
    {
        QFETCH(bool, isHeld);
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        const QRect first = stored().rect();
        QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::ShiftModifier);
        QApplication::sendEvent(m_host->canvas(), &shift);
        for (const QPoint& pos : {QPoint(60, 60), QPoint(100, 120)})
            m_host->click(pos, isHeld ? Qt::ShiftModifier : Qt::NoModifier);
        QCOMPARE(stored().rect(), first);
        type("x");
        QVERIFY(stored().rect().contains(100, 120));
    }

    void theTextIsMeantThatOneSees_data()
    {
        QTest::addColumn<Command>("change");
        QTest::addColumn<bool>("isMeant");
        const auto cover = [](QPainter::CompositionMode mode, double opacity) {
            return [=](PaintHost& host) {
                QImage sheet(host.document()->size(), QImage::Format_ARGB32_Premultiplied);
                sheet.fill(Qt::white);
                UndoStack::instance()->addLayer(host.document()->id(), 2, sheet, QString());
                host.document()->layer(2).setCompositionMode(mode);
                host.document()->layer(2).setOpacity(opacity);
            };
        };
        const auto add = [](const char* name, const Command& change, bool isMeant) {
            QTest::newRow(name) << change << isMeant;
        };
        add(
            "hidden", [](PaintHost& host) { host.document()->layer(1).setVisible(false); }, false);
        add(
            "clear", [](PaintHost& host) { host.document()->layer(1).setOpacity(0); }, false);
        add("covered", cover(QPainter::CompositionMode_SourceOver, 1), false);
        add("seen through a layer", cover(QPainter::CompositionMode_SourceOver, 0.5), true);
        add("multiplied", cover(QPainter::CompositionMode_Multiply, 1), true);
        add(
            "in a group",
            [](PaintHost& host) {
                UndoStack::instance()->groupLayers(host.document()->id(), {0, 1});
            },
            true);
    }
    void theTextIsMeantThatOneSees()
    {
        QFETCH(Command, change);
        QFETCH(bool, isMeant);
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({60, 60});
        type("WWW");
        const QPoint letters = stored().rect().center();
        change(*m_host);
        (*m_host)->createNewLayer();
        const int layers = m_host->document()->layersCount();
        m_host->click(letters);
        type("x");
        QCOMPARE(stored().text().size(), isMeant ? 4 : 1);
        QCOMPARE(m_host->document()->layersCount(), layers);
    }

    void lettersAreMeantBeforeTheBoxOfAHeadline()
    {
        m_host->newDocument({600, 300});
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({40, 150});
        type("small");
        const QPoint small = stored().rect().center();
        auto* size = tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize");
        m_host->click({40, 40});
        size->setValue(100);
        type("LARGE");
        m_host->drag(
            {stored().rect().center(),
             stored().rect().center() + QPoint(0, small.y() - stored().rect().bottom() + 5)});
        QVERIFY(stored().rect().contains(small));
        m_host->click(small);
        type("x");
        QCOMPARE(stored().text().size(), 6);
        QVERIFY(stored().text().startsWith('s'));
    }

    void selectedTextIsReplaced()
    {
        tool()->activate();
        type("old");
        const auto press = [&](Qt::Key key) {
            const QString text = QChar(key - Qt::Key_A + 1);
            QKeyEvent shortcut(QEvent::ShortcutOverride, key, Qt::ControlModifier, text);
            shortcut.ignore();
            QApplication::sendEvent(m_host->canvas(), &shortcut);
            if (shortcut.isAccepted()) m_host->key(key, Qt::ControlModifier, text);
            return shortcut.isAccepted();
        };
        const auto selectAll = [&] { QVERIFY2(press(Qt::Key_A), "it would select the picture"); };
        QVERIFY(!press(Qt::Key_C)); // of the picture, as no letters are selected
        selectAll();
        m_host->key(Qt::Key_Left);
        QCOMPARE(stored().text(), "old");
        selectAll();
        type("new");
        QCOMPARE(stored().text(), "new");
        selectAll();
        m_host->key(Qt::Key_Backspace);
        QCOMPARE(stored().text(), "");

        type("cut");
        selectAll();
        for (const Qt::Key key : {Qt::Key_C, Qt::Key_X}) {
            QCOMPARE(stored().text(), "cut");
            QApplication::clipboard()->clear();
            QVERIFY(press(key));
            QCOMPARE(QApplication::clipboard()->text(), "cut");
        }
        QCOMPARE(stored().text(), "");
        QVERIFY(press(Qt::Key_V));
        QCOMPARE(stored().text(), "cut");
    }

    void keysWriteNothingAfterAnotherCommand()
    {
        paintLayer();
        tool()->activate();
        auto* brush = (*m_host)->tool<BrushTool>();
        brush->activateInStack();
        brush->deactivateInStack();
        QCOMPARE((*m_host)->currentToolUuid(), TextTool::UUID);
        type("c");
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->click({60, 60});
        type("c");
        QCOMPARE(stored().text(), "c");
        // A text that is open goes on.
        brush->activateInStack();
        brush->deactivateInStack();
        type("d");
        QCOMPARE(stored().text(), "cd");
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        type("m");
        QCOMPARE(stored().text(), "cd");
    }

    void anUndoneTextGoesOnInItsPlace_data()
    {
        QTest::addColumn<bool>("isPainted");
        QTest::newRow("on an empty layer") << false;
        QTest::newRow("on a layer of its own") << true;
    }
    void anUndoneTextGoesOnInItsPlace()
    {
        QFETCH(bool, isPainted);
        isPainted ? paintLayer() : startOnEmptyLayer();
        tool()->activate();
        m_host->click({80, 60});
        type("H");
        const QPoint place = stored().rect().topLeft();
        (*m_host)->undo();
        type("J");
        QCOMPARE(stored().text(), "J");
        QCOMPARE(stored().rect().topLeft(), place);
    }

    void undoLeavesTheCaretWhereItChangedTheText()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Hell");
        (*m_host)->undo();
        type("lo");
        QCOMPARE(stored().text(), "Hello");
        m_host->key(Qt::Key_Left);
        m_host->key(Qt::Key_Left);
        type("XY");
        (*m_host)->undo();
        type("Z");
        QCOMPARE(stored().text(), "HelXZlo");
        (*m_host)->undo();
        (*m_host)->redo();
        type("!");
        QCOMPARE(stored().text(), "HelXZ!lo");
    }

    void anotherPictureIsNoNewText()
    {
        startOnEmptyLayer();
        tool()->activate();
        const int first = m_host->document()->id();
        m_host->newDocument({50, 50});
        m_host->showDocument(first);
        QCOMPARE((*m_host)->currentToolUuid(), TextTool::UUID);
        type("b");
        QCOMPARE(m_host->steps()->count(), 0);
    }

    void aNewLayerIsNoNewText()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Sale");
        const int steps = m_host->steps()->count();
        (*m_host)->createNewLayer();
        QCOMPARE(shown(), m_host->document()->merge(m_host->document()->rect(), false));
        type("m");
        QCOMPARE(m_host->steps()->count(), steps + 1);
        m_host->click({60, 100});
        type("m");
        QCOMPARE(stored().text(), "m");
    }

    void composedAndPastedCharactersAreTyped()
    {
        QVERIFY(!m_host->canvas()->testAttribute(Qt::WA_InputMethodEnabled));
        tool()->activate();
        QVERIFY(m_host->canvas()->testAttribute(Qt::WA_InputMethodEnabled));
        compose("", "é");
        QCOMPARE(stored().text(), "é");

        const int layers = m_host->document()->layersCount();
        QGuiApplication::clipboard()->setText("two\r\nlines");
        QKeyEvent paste(QEvent::ShortcutOverride, Qt::Key_V, Qt::ControlModifier, "\x16");
        paste.ignore();
        QApplication::sendEvent(m_host->canvas(), &paste);
        QVERIFY(paste.isAccepted());
        m_host->key(Qt::Key_V, Qt::ControlModifier, "\x16");
        QCOMPARE(stored().text(), "étwo\nlines");
        QCOMPARE(m_host->document()->layersCount(), layers);
    }

    void composedLettersAreSeenAndNotWritten()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({60, 60});
        type("Hi");
        const auto picture = [&] {
            return m_host->document()->merge(m_host->document()->rect(), false);
        };
        const QImage written = picture();
        const int steps = m_host->steps()->count();
        const QRect before = caret();
        QVERIFY(stored().rect().contains(before));
        const auto seen = [&] {
            // Of the letters; the frame and the caret come and go.
            return shown().copy(stored().rect().translated(stored().rect().width() + 4, 0));
        };
        const QImage empty = seen();
        compose("nihao");
        QVERIFY(seen() != empty);
        QVERIFY(caret().left() > before.right());
        QCOMPARE(caret().top(), before.top());
        QCOMPARE(picture(), written);
        QCOMPARE(m_host->steps()->count(), steps);

        compose("", "你好");
        QCOMPARE(stored().text(), "Hi你好");
        QCOMPARE(m_host->steps()->count(), steps + 1);
    }

    void nothingStaysOfComposedLettersThatAreLeft_data()
    {
        addInterruptions();
        addCommand("undo and redo", [](PaintHost& host) {
            host.steps()->undo();
            host.steps()->redo();
            host.key(Qt::Key_Return, Qt::NoModifier, "\r");
        });
    }
    void nothingStaysOfComposedLettersThatAreLeft()
    {
        QFETCH(Command, command);
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        compose("ni");
        command(*m_host);
        QCOMPARE(m_host->document()->layer(1).text().text(), "Hi");
        QCOMPARE(shown(), m_host->document()->merge(m_host->document()->rect(), false));
        // Nor do they come back.
        tool()->activate();
        m_host->click(m_host->document()->layer(1).text().rect().center());
        m_host->key(Qt::Key_End);
        QVERIFY(stored().rect().contains(caret()));
    }

    void lettersWrittenTwiceCountOnce()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        compose("녕");
        m_host->click({60, 100});
        compose("", "녕");
        QCOMPARE(m_host->document()->layersCount(), 2);
        compose("녕");
        compose("", "녕");
        QCOMPARE(stored().text(), "녕");
    }

    void settingsBarChangesTheText()
    {
        tool()->activate();
        type("Hi");
        button("btnBold")->click();
        QCOMPARE(stored().font().weight(), int(QFont::Bold));
        QVERIFY(button("btnBold")->isDefault());
        button("btnBold")->click();
        QCOMPARE(stored().font().weight(), int(QFont::Normal));
        button("btnAlignCenter")->click();
        QCOMPARE(int(stored().alignment()), 132);
        auto* size = tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize");
        QCOMPARE(size->value(), 24);
        size->setValue(40);
        QCOMPARE(stored().font().pointSize(), 40);
        QCOMPARE(m_host->steps()->count(), 6);
        m_host->steps()->undo();
        QCOMPARE(size->value(), 24);
        QCOMPARE(m_host->steps()->count(), 6);
        QCOMPARE(stored().text(), "Hi");
    }

    void aTypedSizeCountsWhenAButtonFollows()
    {
        tool()->activate();
        type("Hi");
        auto* size = tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize");
        size->selectAll();
        QTest::keyClicks(size, "48");
        button("btnBold")->click();
        QCOMPARE(size->value(), 48);
        QCOMPARE(stored().font().pointSize(), 48);
        QCOMPARE(stored().font().weight(), int(QFont::Bold));
    }

    void lettersBeginInTheirPlaceInAnySize()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({80, 60});
        type("Hi");
        const QPoint place = stored().linesRect().topLeft();
        const int margin = place.x() - stored().rect().left();
        auto* size = tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize");
        size->setValue(100);
        QVERIFY(stored().linesRect().left() - stored().rect().left() > margin);
        QCOMPARE(stored().linesRect().topLeft(), place);
    }

    void aTextBeginsWhereOneHasClickedInAnyStyle()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click(PLACE);
        auto* size = tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize");
        for (const int next : {7, 101, 60}) size->setValue(next);
        button("btnItalic")->click();
        type("x");
        const QRect lines = stored().linesRect();
        // As it does when all that is chosen before the click.
        (*m_host)->undo();
        m_host->click(LETTER);
        m_host->click(PLACE);
        type("x");
        QCOMPARE(stored().linesRect(), lines);
    }

    void keysChooseToolsWhenNobodyWrites()
    {
        startOnEmptyLayer();
        tool()->activate();
        QVERIFY(!isShortcut());
        type("b");
        m_host->key(Qt::Key_Return, Qt::NoModifier, "\r");
        QVERIFY2(!isShortcut(), "the text can go on");
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        QVERIFY(isShortcut());
        m_host->click(stored().rect().center());
        QVERIFY(!isShortcut());
        (*m_host)->tool<BrushTool>()->activate();
        QVERIFY(isShortcut());
    }

    void noOtherCommandGoesOnWithATextThatWasLeft()
    {
        paintLayer();
        tool()->activate();
        m_host->click({80, 60});
        type("Hi");
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        for (int i = 0; i < 2; ++i) {
            (*m_host)->undo();
            QVERIFY(isShortcut());
        }
        for (int i = 0; i < 2; ++i) {
            (*m_host)->redo();
            QVERIFY(isShortcut());
        }
        QCOMPARE(stored().text(), "Hi");
        (*m_host)->createNewLayer();
        QVERIFY(isShortcut());
        (*m_host)->undo();
        QVERIFY(isShortcut());
        m_host->click(stored().rect().center());
        QVERIFY(!isShortcut());
        type("b");
        QCOMPARE(stored().text().size(), 3);
    }

    void commandsLeaveATextAloneThatWasLeft_data()
    {
        QTest::addColumn<Command>("command");
        const auto add = [](const QString& name, const Command& command) {
            QTest::newRow(qPrintable(name)) << command;
        };
        constexpr unsigned menus = ToolActionFlags::EditMenu | ToolActionFlags::SelectionMenu |
                                   ToolActionFlags::ImageMenu | ToolActionFlags::LayersMenu |
                                   ToolActionFlags::BasicFilter;
        PaintHost host;
        for (Tool* tool : host->toolPlainList())
            for (const auto& [flags, action] : tool->toolActions())
                if (flags & menus)
                    add(action->text(), [name = action->text()](PaintHost& in) {
                        in.trigger(name);
                        // It waits for the dialog.
                        QCoreApplication::processEvents();
                    });
        add("another picture", [](PaintHost& in) {
            const int first = in.document()->id();
            in.newDocument({50, 50});
            in->tool<TextTool>()->activate();
            in.click({20, 20});
            in.key(Qt::Key_A, Qt::NoModifier, "a");
            in.showDocument(first);
        });
        add("an imported picture", [](PaintHost& in) {
            const QTemporaryDir folder;
            const QString file = folder.filePath("a.png");
            QImage(20, 20, QImage::Format_RGB32).save(file);
            in->processDrops({file});
        });
        add("another layer", [](PaintHost& in) {
            for (const int next : {0, 1}) {
                in.document()->setChecked({next});
            }
        });
        add("the hand", [](PaintHost& in) {
            for (QAction* action : in->tool<Scale>()->toolActions().actions())
                if (action->shortcut() == Scale::TEMPORALLY_HAND_KEY) action->trigger();
            in.drag({{20, 20}, {60, 60}});
            QKeyEvent release(QEvent::KeyRelease, Qt::Key_Space, Qt::NoModifier, " ");
            QApplication::sendEvent(in.canvas(), &release);
        });
    }
    void commandsLeaveATextAloneThatWasLeft()
    {
        QFETCH(Command, command);
        startOnEmptyLayer();
        QGuiApplication::clipboard()->setImage(QImage(20, 20, QImage::Format_RGB32));
        tool()->activate();
        m_host->click({80, 60});
        type("Hi");
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        const DialogAnswers::Work accept = [](QWidget* dialog) {
            static_cast<QDialog*>(dialog)->accept();
        };
        const DialogAnswers answers({accept});
        command(*m_host);
        QVERIFY(isShortcut());
        // Lands what is in the air, and so ends the tool that moves it.
        m_host->key(Qt::Key_Return, Qt::NoModifier, "\r");
        QVERIFY(isShortcut());
        (*m_host)->undo();
        QVERIFY(isShortcut());
    }

    void aTextGoesOnInItsPicture()
    {
        startOnEmptyLayer();
        const int first = m_host->document()->id();
        tool()->activate();
        type("Hi");
        const int second = m_host->newDocument({50, 50});
        tool()->activate();
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        m_host->showDocument(first);
        type("!");
        QCOMPARE(stored().text(), "Hi!");
        m_host->showDocument(second);
        QVERIFY(isShortcut());
        // Whoever chooses the tool again wants to write.
        tool()->activate();
        QVERIFY(!isShortcut());
    }

    void aTextGoesOnWhenItsLayerIsChosenAgain()
    {
        paintLayer();
        tool()->activate();
        type("Hi");
        for (const int next : {0, 1}) {
            m_host->document()->setChecked({next});
            QCOMPARE(isShortcut(), next == 0);
        }
        type("!");
        QCOMPARE(stored().text(), "Hi!");
    }

    void textsThatOverlapStayAsTheyAreWhenOneIsChosen()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({60, 60});
        type("WWW");
        TEDocument* document = m_host->document();
        document->cloneLayer(1, 2);
        // Beneath the white letters their shadow.
        Text white = stored();
        white.setColor(Qt::white);
        white.setPosition(white.rect().topLeft() - QPoint(2, 2));
        document->layer(2).setText(white);
        document->layer(1).setOpacity(0.6);
        (*m_host)->layerManager()->updateChain();
        // Not the caret at the end.
        const QRect letters = white.linesRect().adjusted(5, 5, -10, -5);
        for (const int next : {1, 2, 1}) {
            document->setChecked({next});
            QCOMPARE(shown().copy(letters), document->merge(letters, false));
        }
    }

    void aTextThatBecomesPixelsHasEnded()
    {
        startOnEmptyLayer();
        tool()->activate();
        m_host->click({80, 60});
        type("Hi");
        QVERIFY(!isShortcut());
        UndoStack::instance()->rasterizeLayer(m_host->document()->id(), 1);
        QVERIFY(isShortcut());
        (*m_host)->undo();
        (*m_host)->redo();
        QVERIFY(isShortcut());
    }

    void aClickBesideThePictureEndsTheText()
    {
        startOnEmptyLayer();
        tool()->activate();
        for (const QString before : {"", "Hi"}) {
            m_host->click({80, 60});
            type(before);
            const int steps = m_host->steps()->count();
            m_host->click({80, -40});
            QVERIFY(isShortcut());
            type("b");
            QCOMPARE(m_host->steps()->count(), steps);
        }
    }

    void aTextStaysAsLargeAsAPictureCanBe()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("old");
        const int steps = m_host->steps()->count();
        const DialogAnswers answers;
        m_host->key(Qt::Key_Left);
        QGuiApplication::clipboard()->setText(QString(4500, 'W'));
        m_host->key(Qt::Key_V, Qt::ControlModifier, "\x16");
        QTRY_COMPARE(answers.texts, QStringList("The text would be larger than a picture can be."));
        QCOMPARE(m_host->steps()->count(), steps);
        type("n");
        QCOMPARE(stored().text(), "olnd");

        QGuiApplication::clipboard()->setText(QString(200, 'W'));
        m_host->key(Qt::Key_V, Qt::ControlModifier, "\x16");
        auto* size = tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize");
        size->setValue(1000);
        QTRY_COMPARE(answers.texts.size(), 2);
        QCOMPARE(size->value(), 24);
        QCOMPARE(stored().font().pointSize(), 24);
        QCOMPARE(stored().text().size(), 204);
    }

    void theNextLineIsNotTheHeadline_data()
    {
        QTest::addColumn<int>("zoom");
        QTest::addColumn<int>("size");
        QTest::addColumn<double>("distance");
        QTest::addColumn<bool>("isMeantForIt");
        // In lines of the text, or in pixels of the screen.
        QTest::newRow("just missed") << 100 << 40 << 0.2 << true;
        QTest::newRow("next line") << 100 << 40 << 0.5 << false;
        QTest::newRow("small letters, just missed") << 100 << 6 << 4.0 << true;
        QTest::newRow("small letters on a small picture") << 25 << 6 << 4.0 << true;
    }
    void theNextLineIsNotTheHeadline()
    {
        QFETCH(int, zoom);
        QFETCH(int, size);
        QFETCH(double, distance);
        QFETCH(bool, isMeantForIt);
        m_host->newDocument({800, 600});
        m_host->setZoom(zoom);
        startOnEmptyLayer();
        tool()->activate();
        tool()->toolWidgets().last().second->findChild<QSpinBox*>("sbSize")->setValue(size);
        m_host->click({60, 100});
        type("ab");
        const QRect box = stored().rect();
        const double way = distance < 1 ? distance * box.height() : distance * 100 / zoom;
        m_host->click({double(box.center().x()), box.bottom() + way});
        type("c");
        QCOMPARE(m_host->document()->layersCount(), isMeantForIt ? 2 : 3);
    }

    void eachFontIsListedOnce()
    {
        tool()->activate();
        type("Hi");
        auto* fonts = tool()->toolWidgets().last().second->findChild<QComboBox*>("fontComboBox");
        const QString before = fonts->currentText();
        QVERIFY(!before.isEmpty());
        for (int i = 0; i < fonts->count(); ++i) {
            QVERIFY2(!fonts->itemText(i).contains('['), "the font's maker");
            QCOMPARE(fonts->findText(fonts->itemText(i)), i);
        }
        fonts->setCurrentIndex(before == fonts->itemText(0) ? 1 : 0);
        QCOMPARE(stored().font().family(), fonts->currentText());
        m_host->steps()->undo();
        QCOMPARE(fonts->currentText(), before);
    }

    void settingsBarFollowsThePanelsAlignment()
    {
        tool()->activate();
        type("Hi");
        QVERIFY(button("btnAlignLeft")->isDefault());
        tool()->toolSettings()->findChild<QComboBox*>()->setCurrentIndex(2);
        QCOMPARE(int(stored().alignment()), int(Qt::AlignRight));
        QVERIFY(button("btnAlignRight")->isDefault());
        QVERIFY(!button("btnAlignLeft")->isDefault());
    }

    void otherLayersKeepTheirTexts()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("one");
        button("btnAddText")->click();
        QCOMPARE(m_host->document()->layersCount(), 3);
        type("two");
        QCOMPARE(m_host->document()->layer(1).text().text(), "one");
        QCOMPARE(m_host->document()->layer(2).text().text(), "two");

        m_host->document()->setChecked({1});
        type("s");
        QCOMPARE(m_host->document()->layer(1).text().text(), "ones");
        QCOMPARE(m_host->document()->layer(2).text().text(), "two");
    }

    /// As the message takes the focus, some input methods write the same letters again.
    void refusedLettersAreExplainedOnce()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        UndoStack::instance()->lockLayer(m_host->document()->id(), 1);
        const DialogAnswers::Work writeAgain = [this](QWidget* dialog) {
            compose("", "é");
            dialog->close();
        };
        const DialogAnswers answers({writeAgain});
        compose("", "é");
        QVERIFY(answers.texts.isEmpty());
        QTRY_COMPARE(answers.texts.size(), 1);
        QTest::qWait(50);
        QCOMPARE(answers.texts.size(), 1);
    }

    void theToolStaysWhileItsLayerIsHidden()
    {
        startOnEmptyLayer();
        UndoStack::instance()->offLayer(m_host->document()->layer(1));
        tool()->activate();
        const DialogAnswers answers;
        m_host->click(PLACE);
        QTRY_COMPARE(answers.texts, QStringList("You are trying to draw on invisible layer."));
        UndoStack::instance()->onLayer(m_host->document()->layer(1));
        m_host->click(PLACE);
        type("x");
        QCOMPARE(stored().text(), "x");
    }

    void hiddenAndLockedLayersStay()
    {
        startOnEmptyLayer();
        tool()->activate();
        type("Hi");
        UndoStack::instance()->offLayer(m_host->document()->layer(1));
        DialogAnswers answers;
        type("x");
        QTRY_COMPARE(answers.texts.value(0), "You are trying to draw on invisible layer.");
        UndoStack::instance()->groupLayers(m_host->document()->id(), {0, 1});
        type("x");
        QTRY_COMPARE(answers.texts.value(1), "You are trying to draw on invisible layer.");
        UndoStack::instance()->undo();
        UndoStack::instance()->onLayer(m_host->document()->layer(1));
        UndoStack::instance()->lockLayer(m_host->document()->id(), 1);
        const int steps = m_host->steps()->count();
        type("x");
        QTRY_COMPARE(answers.texts.value(2),
                     "The layer is locked, to unlock use the unlock button.");
        m_host->drag({{9, 9}, {29, 19}});
        button("btnBold")->click();
        QTRY_COMPARE(answers.texts.size(), 4);
        QVERIFY(!button("btnBold")->isDefault());
        QCOMPARE(m_host->steps()->count(), steps);
        QCOMPARE(stored().text(), "Hi");
        // It can be left all the same.
        m_host->key(Qt::Key_Escape, Qt::NoModifier, "\x1b");
        QVERIFY(isShortcut());
        m_host->click(stored().rect().center());
        m_host->key(Qt::Key_End);
        QTest::qWait(50);
        QCOMPARE(answers.texts.size(), 4);

        UndoStack::instance()->unlockLayer(m_host->document()->id(), 1);
        type("x");
        QCOMPARE(stored().text(), "Hix");
    }
};

static const TestCase<TextToolTest> textToolTest("TextToolTest");
#include "TextToolTest.moc"
