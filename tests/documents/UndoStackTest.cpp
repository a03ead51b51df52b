/*
 * Checks the one shared object that stands in front of the current QUndoStack. Work goes through
 * it or straight to the stack it points at, and the tests look at what follows: index changes,
 * undo and redo signals, the movement a running step sees, and whether the document counts as
 * changed. Since the object outlives each test, every test first gives it a stack of its own, by
 * making a SampleDocument or calling setStack.
 */
#include "TestCase.h"

#include "SampleDocument.h"

#include "documents/UndoMacro.h"
#include "documents/UndoStep.h"

#include <QAction>

class UndoStackTest : public QObject
{
    Q_OBJECT

private slots:
    void tellsUndoFromRedo();
    void followsTheCurrentDocument();
    void undoesWhatWasDoneWithoutDocument();
    void survivesTheStackInUse();
    void macroWithoutStepsLeavesNone();
    void saysWhatMovesTheStack();
    void savedStateIsFoundAgain();
};

static QStringList* listen(QObject* context)
{
    // Freed by the last connection when the context is destroyed, so the returned pointer is good
    // only as long as the context lives.
    auto* heard = new QStringList;
    const UndoStack* undo = UndoStack::instance();
    QObject::connect(undo, &UndoStack::indexChanged, context,
                     [heard](int index) { *heard += QString::number(index); });
    QObject::connect(undo, &UndoStack::undoSignal, context, [heard] { *heard += "undo"; });
    QObject::connect(undo, &UndoStack::redoSignal, context, [heard] { *heard += "redo"; });
    QObject::connect(context, &QObject::destroyed, [heard] { delete heard; });
    return heard;
}

void UndoStackTest::tellsUndoFromRedo()
{
    SampleDocument sample;
    UndoStack* undo = UndoStack::instance();
    QObject context;
    const QStringList* heard = listen(&context);
    undo->offLayer(sample.layer(0));
    undo->offLayer(sample.layer(1));
    undo->stack()->undo();
    undo->stack()->redo();
    // A push counts as redo, since QUndoStack runs redo on a new command. The index is heard
    // before the direction each time.
    QCOMPARE(*heard, QStringList({"1", "redo", "2", "redo", "1", "undo", "2", "redo"}));
}

void UndoStackTest::followsTheCurrentDocument()
{
    SampleDocument sample;
    UndoStack* undo = UndoStack::instance();
    undo->offLayer(sample.layer(0));
    undo->offLayer(sample.layer(1));
    const QAction* firstUndo = undo->createUndoAction(&sample.manager, QString());

    const int second = sample.manager.generateDocumentId();
    sample.manager.slotSetImageList(second, LayerList({pattern({5, 5})}));
    QObject context;
    const QStringList* heard = listen(&context);
    // The first step here is no undo, although the other document's history was longer.
    undo->offLayer(LayerAdapter(0, second));
    QCOMPARE(*heard, QStringList({"1", "redo"}));

    // The action keeps to the stack it was made for: the first document is undone while the second
    // is current, and the listeners hear nothing of it.
    const_cast<QAction*>(firstUndo)->trigger();
    QVERIFY(sample.layer(1).isVisible());
    QCOMPARE(heard->size(), 2);
}

void UndoStackTest::undoesWhatWasDoneWithoutDocument()
{
    struct Counter : QUndoCommand
    {
        explicit Counter(int* count)
            : m_count(count)
        {
        }
        void redo() override { ++*m_count; }
        void undo() override { --*m_count; }
        int* m_count;
    };
    UndoStack* undo = UndoStack::instance();
    undo->setStack(nullptr);
    int count = 0;
    // Without a document there is still a stack to push to. Making the sample document then undoes
    // what was done on it, and the count falls from 1 to 0.
    undo->stack()->push(new Counter(&count));
    QCOMPARE(count, 1);
    const SampleDocument sample;
    QCOMPARE(count, 0);
}

void UndoStackTest::survivesTheStackInUse()
{
    UndoStack* undo = UndoStack::instance();
    auto stack = std::make_unique<QUndoStack>();
    undo->setStack(stack.get());
    stack.reset();
    QVERIFY(undo->stack());
    QCOMPARE(undo->stack()->count(), 0);
    undo->clear();
}

void UndoStackTest::macroWithoutStepsLeavesNone()
{
    SampleDocument sample;
    QUndoStack* stack = UndoStack::instance()->stack();
    {
        const UndoMacro outer("Outer");
        UndoStack::instance()->offLayer(sample.layer(0));
        // Closes before outer, in reverse order of declaration, and adds nothing to it as it holds
        // no step.
        const UndoMacro inner("Inner");
    }
    {
        const UndoMacro empty("Empty");
    }
    QCOMPARE(stack->count(), 1);
    QCOMPARE(stack->undoText(), "Outer");
    stack->undo();
    QVERIFY(sample.layer(0).isVisible());
    {
        // Opening a macro discards the undone Outer step, as any new push would, and an empty one
        // leaves nothing in its place: the count is 0, not 1.
        const UndoMacro first("First");
    }
    QCOMPARE(stack->count(), 0);
}

void UndoStackTest::saysWhatMovesTheStack()
{
    // Static, as the member functions of a local struct cannot use the automatic variables around
    // it.
    static QList<int> seen;
    const auto look = [] { seen.append(int(UndoStep::movement())); };
    struct Witness : UndoStep
    {
        void perform() override { seen.append(int(movement())); }
        void revert() override { seen.append(int(movement())); }
    };
    const SampleDocument sample;
    QUndoStack* stack = UndoStack::instance()->stack();
    QObject context;
    connect(UndoStack::instance(), &UndoStack::indexChanged, &context, look);
    const auto seenAfter = [&](const std::function<void()>& change) {
        seen.clear();
        change();
        return std::exchange(seen, {}) + QList<int>({int(UndoStep::movement())});
    };

    // The step itself, the listeners after it, and the time when all is done.
    const int none = int(UndoStep::Movement::None);
    const int undo = int(UndoStep::Movement::Undo);
    const int redo = int(UndoStep::Movement::Redo);
    QCOMPARE(seenAfter([=] { stack->push(new Witness); }), QList<int>({none, none, none}));
    QCOMPARE(seenAfter([=] { stack->undo(); }), QList<int>({undo, undo, none}));
    QCOMPARE(seenAfter([=] { stack->redo(); }), QList<int>({redo, redo, none}));
    QCOMPARE(seenAfter([=] { stack->push(new Witness); }), QList<int>({none, none, none}));
    const auto pushTwo = [=] {
        const UndoMacro macro("Two");
        stack->push(new Witness);
        stack->push(new Witness);
    };
    // Two steps, one listener call for the closed macro, and the reading at the end make four
    // entries.
    QCOMPARE(seenAfter(pushTwo), QList<int>({none, none, none, none}));
    QCOMPARE(seenAfter([=] { stack->undo(); }), QList<int>({undo, undo, undo, none}));
    QCOMPARE(seenAfter([=] { stack->redo(); }), QList<int>({redo, redo, redo, none}));
}

void UndoStackTest::savedStateIsFoundAgain()
{
    SampleDocument sample;
    UndoStack* undo = UndoStack::instance();
    const auto isChangedAfter = [&](void (UndoStack::*move)()) {
        (undo->*move)();
        return sample.document->isChanged();
    };
    undo->offLayer(sample.layer(0));
    QVERIFY(sample.document->isChanged());
    QVERIFY(!isChangedAfter(&UndoStack::undo));
    QVERIFY(isChangedAfter(&UndoStack::redo));
    // The saved state moves from index 0 to 1, so now undo leads away from it and redo back to it.
    sample.document->setChanged(false);
    QVERIFY(isChangedAfter(&UndoStack::undo));
    QVERIFY(!isChangedAfter(&UndoStack::redo));

    // What is no step is not taken back.
    sample.layer(SampleDocument::Shape).setVisibleVector(false);
    QVERIFY(isChangedAfter(&UndoStack::undo));
    QVERIFY(isChangedAfter(&UndoStack::redo));

    sample.document->setChanged(false);
    undo->offLayer(sample.layer(1));
    // The index is 0 once more, but the step on layer 1 came after saving and can no longer be
    // undone, so no later undo may find the saved state.
    undo->clear();
    undo->offLayer(sample.layer(SampleDocument::Small));
    QVERIFY(isChangedAfter(&UndoStack::undo));
}

static const TestCase<UndoStackTest> undoStackTest("UndoStackTest");
#include "UndoStackTest.moc"
