#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/select/FreeSelector.h"
#include "tools/select/RectSelector.h"
#include "tools/select/SelectionTool.h"
#include "tools/shapes/CurveTool.h"
#include "tools/shapes/ShapeTool.h"
#include "tools/text/TextTool.h"
#include "tools/transform/MoveTransformTool.h"
#include "tools/transform/TransformToolGroup.h"

#include <QDialog>

/// Strokes that are quicker than the program, and those whose release it never gets.
class QuickStrokesTest : public QObject
{
    Q_OBJECT

private:
    struct Outcome
    {
        QImage preview;
        QImage picture;
        QByteArray overlay;
        QPainterPath selection;
        bool operator==(const Outcome&) const = default;
    };

    static Outcome zigzag(const QString& tool, bool isBusy)
    {
        PaintHost host;
        host->tool<GradientTool>()->activate();
        host.drag({{0, 0}, {200, 150}});
        host->toolsMap().value(tool)->activate();
        if (tool == CloneTool::UUID) host.click({60, 90}, Qt::ControlModifier);
        if (isBusy) host.setBusy();
        host.press({20, 20});
        for (const QPointF& bend : {QPointF(50, 120), {80, 20}, {110, 120}, {140, 20}, {180, 90}})
            host.move(bend);
        host.canvas()->deliverMoves();
        const QImage preview = host.canvas()->input().copy();
        host.release({180, 90});
        return {preview, host.document()->merge(host.document()->rect(), true),
                host.document()->selectedLayer().vectorLayer()->serealize(),
                host->tool<SelectionTool>()->currentSelection().fullPath()};
    }

    static Outcome dragged(const QString& tool, const std::function<void(PaintHost*)>& end)
    {
        PaintHost host;
        host->viewport()->show();
        host->tool<GradientTool>()->activate();
        host.drag({{0, 0}, {200, 150}});
        host->toolsMap().value(tool)->activate();
        if (tool == TextTool::UUID) {
            host.click({60, 60});
            host.key(Qt::Key_A, Qt::NoModifier, "a");
        }
        host.press({60, 60});
        host.move({90, 80});
        end(&host);
        if (host.canvas()->isPressed()) return {};
        const QImage shown = host.canvas()->input().copy();
        // What floats lands.
        host->finishEdits();
        return {shown, host.document()->merge(host.document()->rect(), true),
                host.document()->selectedLayer().vectorLayer()->serealize(),
                host->tool<SelectionTool>()->currentSelection().fullPath()};
    }

private slots:
    void everyBendArrives_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::newRow("brush") << BrushTool::UUID;
        QTest::newRow("eraser") << EraserTool::UUID;
        QTest::newRow("clone") << CloneTool::UUID;
        QTest::newRow("pen") << PenTool::UUID;
        QTest::newRow("curve") << CurveTool::UUID;
        QTest::newRow("free selection") << FreeSelector::UUID;
    }
    void everyBendArrives()
    {
        QFETCH(QString, tool);
        QVERIFY(zigzag(tool, true) == zigzag(tool, false));
    }

    void aDialogThatTakesTheReleaseEndsTheStroke_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::newRow("brush") << BrushTool::UUID;
        QTest::newRow("gradient") << GradientTool::UUID;
        QTest::newRow("shape") << ShapeTool::UUID;
        QTest::newRow("text") << TextTool::UUID;
        QTest::newRow("selection") << RectSelector::UUID;
        QTest::newRow("move") << MoveTransformTool::UUID;
        QTest::newRow("transform") << TransformToolGroup::UUID;
    }
    void aDialogThatTakesTheReleaseEndsTheStroke()
    {
        QFETCH(QString, tool);
        const Outcome expected = dragged(tool, [](PaintHost* host) { host->release({90, 80}); });
        QVERIFY(!expected.picture.isNull());
        QVERIFY(expected == dragged(tool, [](PaintHost* host) {
                    QDialog dialog((*host)->viewport());
                    QTimer::singleShot(0, &dialog, &QDialog::reject);
                    dialog.exec();
                    QCoreApplication::processEvents();
                }));
    }
};

static const TestCase<QuickStrokesTest> quickStrokesTest("QuickStrokesTest");
#include "QuickStrokesTest.moc"
