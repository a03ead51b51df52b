#include "TestCase.h"

#include "subsystems/CanvasModifySubsystem.h"
#include "subsystems/CursorsSubsystem.h"
#include "subsystems/PaintSystem.h"
#include "subsystems/PasteResolveSubsystem.h"
#include "subsystems/ShortcutBlockSubsystem.h"
#include "subsystems/TransformInteractor.h"
#include "subsystems/VectorInteractorSystem.h"
#include "tools/CursorReceiver.h"
#include "tools/PasteReceiver.h"
#include "tools/PathReceiver.h"
#include "tools/TransformReceiver.h"
#include "tools/Transformer.h"

namespace {

struct Brush : CanvasTool
{
    Brush()
        : CanvasTool(nullptr)
    {
    }
    QString toolName() const override { return "Brush"; }
    QPixmap toolIcon() const override { return QPixmap(); }
    QString uuid() const override { return "brush"; }
    void setup(ToolHandler*) override {}
    QString category() const override { return QString(); }
    void setCanvas(PaintChain* canvas) override { chain = canvas; }

    PaintChain* chain = nullptr;
};

struct Overlay : VisualiserOnTop
{
    void setTopVisualisationCanvas(VectorPaintChain* canvas) override { chain = canvas; }
    VectorPaintChain* chain = nullptr;
};

struct Object : TransformReceiver
{
    explicit Object(bool there)
        : transformable(there)
    {
    }
    QRect workingRect() const override { return QRect(); }
    void visualize(const QTransform&, PaintChain*) override {}
    void save(const QTransform&, VectorPaintChain*) override {}
    bool canBeTransformed() const override { return transformable; }
    bool transformable;
};

struct Transform : Transformer
{
    void setTransformReceiver(TransformReceiver* given) override { receiver = given; }
    TransformReceiver* receiver = nullptr;
};

struct Canvas : MutableCanvas
{
    void modifyCanvas(const QRect& rect, const QTransform&) override { modified = rect; }
    QRect workingRect() const override { return {0, 0, 8, 6}; }
    int dpi() const override { return resolution; }
    void setDpi(int dpi) override { resolution = dpi; }
    QRect modified;
    int resolution = 96;
};

struct Crop : CanvasModifier
{
    void setMutableCanvas(MutableCanvas* given) override { canvas = given; }
    MutableCanvas* canvas = nullptr;
};

struct Selection : CanvasModificationListener
{
    void onCanvasModified(MutableCanvas* given) override { canvas = given; }
    MutableCanvas* canvas = nullptr;
};

struct CursorDisplay : CursorReceiver
{
    void setCursorBuilder(CursorBuilder* given) override { builder = given; }
    CursorBuilder* builder = nullptr;
};

struct Paster : PasteReceiver
{
    bool checkMime(const QMimeData* data) const override { return data->hasText(); }
    void paste(const QMimeData*, const std::function<void()>&) override { ++pasted; }
    int pasted = 0;
};

struct PathUser : PathReceiver
{
    explicit PathUser(const char* text)
        : name(text)
    {
    }
    QString description() const override { return name; }
    void receviePath(const QPainterPath&, PaintChain*) override { ++paths; }
    QString name;
    int paths = 0;
};

} // namespace

class SubsystemsTest : public QObject
{
    Q_OBJECT

private slots:
    void activeToolHasItsTargetInTheChain()
    {
        MainPaintSystem system;
        PaintChain chain;
        PaintTarget root;
        PaintTarget passing;
        PaintTarget lasting;
        system.setChain(&chain);
        system.setRootTarget(&root);
        system.registerTarget("selection", &lasting, true);
        system.registerTarget("brush", &passing, false);
        QVERIFY(chain.contains(&lasting));
        QVERIFY(!chain.contains(&passing));

        system.activateTool("brush");
        system.activateTool("brush");
        QCOMPARE(chain.previousTarget(&passing), &lasting);
        system.deactivateTool("brush");
        QVERIFY(!chain.contains(&passing));
        system.deactivateTool("selection");
        QVERIFY(chain.contains(&lasting));
    }

    void activeToolHasTheChainAndItsStrokesAreHeardOnce()
    {
        MainPaintSystem system;
        PaintChain chain;
        Brush brush;
        int begun = 0;
        system.setChain(&chain);
        system.addToolConnection(&CanvasTool::paintBegin, this, [&begun] { ++begun; });
        system.registerHandler("brush", &brush);
        brush.beginPainting();
        QCOMPARE(begun, 0);
        system.activateTool("brush");
        system.activateTool("brush");
        QCOMPARE(brush.chain, &chain);
        brush.beginPainting();
        QCOMPARE(begun, 1);
        system.deactivateTool("brush");
        QVERIFY(!brush.chain);
        brush.beginPainting();
        QCOMPARE(begun, 1);
    }

    void overlayToolsKeepTheirChain()
    {
        VisualisationOnTopSystem system;
        VectorPaintChain chain;
        Overlay overlay;
        system.setChain(&chain);
        system.registerHandler("zoom", &overlay);
        system.activateTool("zoom");
        system.deactivateTool("zoom");
        QCOMPARE(overlay.chain, &chain);
    }

    void transformsTheLastToolsObjectOrTheMostImportant()
    {
        TransformInteractor interactor;
        Object layer(true);
        Object selection(false);
        Object firstShape(false);
        Object secondShape(false);
        Transform transform;
        interactor.registerReceiver("layers", &layer, 0);
        interactor.registerReceiver("shape 1", &firstShape, 1);
        interactor.registerReceiver("shape 2", &secondShape, 1);
        interactor.registerReceiver("lasso", &selection, 2);
        interactor.registerTool("transform", &transform);

        interactor.activateTool("transform");
        QCOMPARE(transform.receiver, &layer);
        interactor.deactivateTool("transform");
        QVERIFY(!transform.receiver);

        firstShape.transformable = secondShape.transformable = true;
        interactor.activateTool("transform");
        QCOMPARE(transform.receiver, &firstShape);
        selection.transformable = true;
        interactor.activateTool("transform");
        QCOMPARE(transform.receiver, &selection);
        interactor.activateTool("shape 2");
        interactor.activateTool("transform");
        QCOMPARE(transform.receiver, &secondShape);
    }

    void pathsGoToTheChosenReceiver()
    {
        VectorInteractorSystem interactor;
        PathUser fill("Paint Bucket");
        PathUser select("Selection Tool");
        interactor.registerReceiver("{b}", &fill);
        interactor.registerReceiver("{a}", &select);
        const QList<QPair<QString, QString>> expected = {{"{b}", "Paint Bucket"},
                                                         {"{a}", "Selection Tool"}};
        QCOMPARE(interactor.availableReceivers(), expected);
        interactor.sendPath("{a}", nullptr, QPainterPath());
        interactor.sendPath("{c}", nullptr, QPainterPath());
        QCOMPARE(select.paths, 1);
        QCOMPARE(fill.paths, 0);
    }

    void canvasChangesReachTheListeners()
    {
        CanvasModifySubsystem subsystem;
        Canvas canvas;
        Crop crop;
        Selection selection;
        subsystem.setMutableCanvas(&canvas);
        subsystem.addModifier("crop", &crop);
        subsystem.addListener("selection", &selection);
        subsystem.activateTool("crop");
        crop.canvas->setDpi(300);
        QCOMPARE(canvas.resolution, 300);
        QVERIFY(!selection.canvas);
        crop.canvas->modifyCanvas({1, 2, 3, 4}, QTransform());
        QCOMPARE(canvas.modified, QRect(1, 2, 3, 4));
        QCOMPARE(selection.canvas, &canvas);
        subsystem.deactivateTool("crop");
        QVERIFY(!crop.canvas);
    }

    void cursorFollowsTheActiveTool()
    {
        CursorsSubsystem subsystem;
        CursorDisplay display;
        DefaultCursor cross(Qt::CrossCursor, nullptr);
        DefaultCursor hand(Qt::OpenHandCursor, nullptr);
        subsystem.addReceiver(&display);
        subsystem.registerCursor("brush", &cross);
        subsystem.registerCursor("hand", &hand);
        subsystem.activateTool("brush");
        subsystem.activateTool("hand");
        subsystem.deactivateTool("brush");
        QCOMPARE(display.builder, &hand);
        subsystem.deactivateTool("hand");
        QCOMPARE(display.builder->makeCursor(1.0).shape(), Qt::ArrowCursor);
        subsystem.activateTool("brush");
        subsystem.activateTool("layers");
        QCOMPARE(display.builder->makeCursor(1.0).shape(), Qt::ArrowCursor);
    }

    void pasteGoesToOneReceiver()
    {
        PasteResolveSubsystem subsystem;
        Paster selection;
        Paster text;
        subsystem.addPasteReceiver("selection", "application/x-selection", &selection);
        subsystem.addPasteReceiver("selection", "image/.*", &selection);
        subsystem.addPasteReceiver("broken", "(", &text);
        subsystem.addPasteReceiver("text", "image/png", &text);
        QMimeData data;
        subsystem.resolveMime(&data);
        QVERIFY(!subsystem.checkMime(&data));
        data.setData("my/image/png", "x");
        subsystem.resolveMime(&data);
        QCOMPARE(selection.pasted + text.pasted, 0);

        data.setData("image/png", "x");
        data.setData("image/jpeg", "x");
        data.setText("x");
        QVERIFY(subsystem.checkMime(&data));
        subsystem.activateTool("paste resolver");
        subsystem.resolveMime(&data);
        QCOMPARE(selection.pasted, 1);
        subsystem.activateTool("text");
        subsystem.resolveMime(&data);
        QCOMPARE(text.pasted, 1);
        subsystem.deactivateTool("text");
        subsystem.resolveMime(&data);
        QCOMPARE(selection.pasted, 2);
    }

    void textToolGetsThePlainKeys()
    {
        const QList<QKeySequence> brushKeys = {QKeySequence("Ctrl+B"), QKeySequence("Shift+B")};
        QAction brush("Brush");
        QAction save("Save");
        QAction fill("Fill");
        QAction chord("Chord");
        auto gone = std::make_unique<QAction>("Gone");
        brush.setShortcuts(brushKeys);
        save.setShortcut(QKeySequence("Ctrl+S"));
        fill.setShortcut(QKeySequence("Ctrl+Backspace"));
        chord.setShortcut(QKeySequence("K, L"));
        gone->setShortcut(QKeySequence("G"));
        ShortcutBlockSubsystem subsystem;
        for (QAction* action : {&brush, &save, &fill, &chord, gone.get()})
            subsystem.addActionToBlock(action);
        subsystem.registerTool("text");
        gone.reset();

        subsystem.activateTool("brush");
        QCOMPARE(brush.shortcuts(), brushKeys);
        subsystem.activateTool("text");
        QVERIFY(brush.shortcuts().isEmpty());
        QVERIFY2(fill.shortcuts().isEmpty(), "it deletes a word");
        QCOMPARE(save.shortcuts().size(), 1);
        QCOMPARE(chord.shortcuts().size(), 1);
        subsystem.deactivateTool("text");
        QCOMPARE(brush.shortcuts(), brushKeys);
    }
};

static const TestCase<SubsystemsTest> subsystemsTest("SubsystemsTest");
#include "SubsystemsTest.moc"
