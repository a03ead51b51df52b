#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/paint/ShapeTool.h"
#include "tools/paint/TextTool.h"

/// A picture painted with one tool after the other.
class AllToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void undoAndRedoGoThroughTheWholePicture()
    {
        PaintHost host;
        const auto picture = [&] { return host.document()->merge(host.document()->rect(), false); };
        const auto shown = [&] { return host.canvas()->input().copy(); };
        QList<QImage> pictures = {picture()};
        const auto take = [&](const QString& uuid) { host->toolsMap().value(uuid)->activate(); };

        take(GradientTool::UUID);
        host.drag({{10, 10}, {150, 120}});
        take(PenTool::UUID);
        host.drag({{20, 100}, {60, 20}, {100, 100}, {20, 50}});
        take(ShadingTool::UUID);
        host.click({60, 60});
        take(ShapeTool::UUID);
        host.drag({{110, 20}, {180, 60}});
        take(BrushTool::UUID);
        host.drag({{20, 130}, {180, 130}});
        take(TextTool::UUID);
        host.drag({{190, 140}, {70, 70}});
        for (const char letter : {'H', 'i'}) host.key(letter, Qt::ShiftModifier, QChar(letter));

        const QImage finished = picture();
        QCOMPARE(host.steps()->count(), 7);
        while (host.steps()->canUndo()) {
            pictures.insert(1, picture());
            host.steps()->undo();
        }
        QCOMPARE(picture(), pictures.takeFirst());
        for (const QImage& expected : std::as_const(pictures)) {
            host.steps()->redo();
            QCOMPARE(picture(), expected);
        }
        QCOMPARE(picture(), finished);
        host->deactivateCurrentTool();
        QCOMPARE(shown(), finished);
    }
};

static const TestCase<AllToolsTest> allToolsTest("AllToolsTest");
#include "AllToolsTest.moc"
