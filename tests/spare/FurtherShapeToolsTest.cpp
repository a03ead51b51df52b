#include "TestCase.h"

#include "PaintHost.h"
#include "spare/BezierCurveTool.h"
#include "spare/BrushView.h"
#include "spare/LineTool.h"
#include "spare/PolylineTool.h"
#include "spare/PrimitiveToolSettings.h"
#include "tools/GlobalSettings.h"
#include "vector/VectorLayer.h"

#include <QCheckBox>
#include <QTabWidget>

class FurtherShapeToolsTest : public QObject
{
    Q_OBJECT

private:
    static QString points(PaintHost& host)
    {
        const VectorLayer* overlay = host.document()->layer(0).vectorLayer();
        const QPainterPath path = overlay->currentShapePath();
        QStringList result;
        for (int i = 0; i < path.elementCount(); ++i)
            if (path.elementAt(i).type != QPainterPath::CurveToElement && (i % 3 == 0))
                result << QString("%1,%2")
                              .arg(qRound(path.elementAt(i).x))
                              .arg(qRound(path.elementAt(i).y));
        return result.join(" ");
    }

private slots:
    void lineFollowsTheDrag()
    {
        PaintHost host;
        host->createTool<LineTool>()->activate();
        host.drag({{10, 10}, {50, 90}, {60, 40}});
        QCOMPARE(points(host), "10,10 60,40");
    }

    void polylineEndsWithTheRightButton_data()
    {
        QTest::addColumn<bool>("closed");
        QTest::addColumn<QString>("expected");
        QTest::newRow("open") << false << "10,10 60,10 60,50";
        QTest::newRow("closed") << true << "10,10 60,10 60,50 10,10";
    }
    void polylineEndsWithTheRightButton()
    {
        QFETCH(bool, closed);
        PaintHost host;
        auto* tool = host->createTool<PolylineTool>();
        tool->activate();
        if (closed) tool->toolSettings()->findChild<QCheckBox*>()->click();
        host.drag({{10, 10}, {30, 30}, {60, 10}});
        host.drag({{60, 30}, {60, 50}});
        QCOMPARE(host.steps()->count(), 0);
        host.press({60, 50}, Qt::RightButton);
        host.release({60, 50}, Qt::RightButton);
        QTEST(points(host), "expected");
    }

    void bezierIsBentByItsSecondDrag()
    {
        PaintHost host;
        host->createTool<BezierCurveTool>()->activate();
        host.drag({{10, 60}, {70, 60}, {110, 60}});
        QCOMPARE(host.steps()->count(), 0);
        host.drag({{60, 50}, {60, 20}, {60, 10}});
        QCOMPARE(points(host), "10,60 110,60");
        const VectorLayer* overlay = host.document()->layer(0).vectorLayer();
        QCOMPARE(qRound(overlay->currentShapePath().pointAtPercent(0.5).y()), 35);
    }

    void panelGivesPenAndFill()
    {
        struct Colors : GlobalSettings
        {
            QColor foregroundColor() const override { return Qt::red; }
            QColor backgroundColor() const override { return Qt::blue; }
        } colors;
        PrimitiveToolSettings panel;
        panel.setGlobalSettings(&colors);
        QCOMPARE(panel.pen(), QPen(Qt::red, 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        panel.enableOption(PrimitiveToolSettings::Fillable);
        QCOMPARE(panel.brush().color(), QColor(Qt::blue));

        const QList<QCheckBox*> boxes = panel.findChildren<QCheckBox*>();
        auto* textures = panel.findChild<QTabWidget*>();
        QVERIFY(!textures->isEnabled());
        boxes.at(0)->setChecked(true);
        boxes.at(1)->setChecked(false);
        QVERIFY(textures->isEnabled());
        auto* image = textures->widget(1)->findChild<BrushView*>();
        QTest::mouseClick(image, Qt::LeftButton);
        QVERIFY(image->isActivate());
        QCOMPARE(panel.brush().textureImage().size(), QSize(50, 50));
    }
};

static const TestCase<FurtherShapeToolsTest> furtherShapeToolsTest("FurtherShapeToolsTest");
#include "FurtherShapeToolsTest.moc"
