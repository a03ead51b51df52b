#include "TestCase.h"

#include "PaintHost.h"
#include "tools/shapes/ArrowTool.h"
#include "tools/shapes/CurveTool.h"
#include "tools/shapes/ShapeTool.h"
#include "vector/Shape.h"

class ShapeToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    ShapeTool* tool() { return (*m_host)->tool<ShapeTool>(); }
    void choose(const QString& option, const QString& text)
    {
        ::option<QComboBox>(tool()->toolSettings(), option)->setCurrentText(text);
    }
    const te_vector::Shape* stored(int layer = 0)
    {
        return m_host->document()->layer(layer).vectorLayer()->shape();
    }
    QString storedPoints(int layer = 0)
    {
        QStringList points;
        if (!stored(layer)) return {};
        for (const te_vector::Curve& curve : stored(layer)->impl()->m_curves)
            points << QString("%1,%2")
                          .arg(qRound(curve.start()->m_pos.x()))
                          .arg(qRound(curve.start()->m_pos.y()));
        return points.join(" ");
    }
    QByteArray preview() { return m_host->canvas()->visualisation()->vectorInput(); }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>();
        tool()->activate();
    }
    void cleanup() { m_host.reset(); }

    void polygonsStandOnTheirCircle_data()
    {
        QTest::addColumn<QRectF>("drag");
        QTest::addColumn<QPointF>("first");
        QTest::addColumn<QPointF>("centre");
        QTest::newRow("wide") << QRectF(0, 0, 100, 50) << QPointF(50, 0) << QPointF(50, 25);
        QTest::newRow("tall") << QRectF(0, 0, 50, 100) << QPointF(25, 25) << QPointF(25, 50);
        QTest::newRow("upwards") << QRectF(0, 50, 100, -20) << QPointF(50, 50) << QPointF(50, 40);
    }
    void polygonsStandOnTheirCircle()
    {
        QFETCH(QPointF, first);
        QFETCH(QPointF, centre);
        QFETCH(QRectF, drag);
        const QPainterPath path = tool()->makeShape(ShapeTool::Polygon, drag);
        QCOMPARE(path.elementCount(), 6);
        QCOMPARE(QPointF(path.elementAt(0)), first);
        QCOMPARE(path.pointAtPercent(1), first);
        const double radius = QLineF(centre, first).length();
        for (int i = 0; i < path.elementCount(); ++i)
            QCOMPARE(QLineF(centre, path.elementAt(i)).length(), radius);
    }

    void dragAddsTheChosenShape_data()
    {
        QTest::addColumn<QString>("shape");
        QTest::addColumn<int>("curves");
        QTest::addColumn<bool>("roundness");
        QTest::addColumn<bool>("corners");
        QTest::newRow("rounded") << "Rounded Rectangle" << 8 << true << false;
        QTest::newRow("ellipse") << "Ellipse" << 4 << false << false;
        QTest::newRow("polygon") << "Polygon" << 7 << false << true;
    }
    void dragAddsTheChosenShape()
    {
        QFETCH(QString, shape);
        choose("Shape", shape);
        QWidget* panel = tool()->toolSettings();
        QWidget* bar = tool()->toolWidgets().last().second;
        QTEST(option<QSpinBox>(panel, "Roundness")->isEnabled(), "roundness");
        QTEST(option<QSpinBox>(panel, "Ngon")->isEnabled(), "corners");
        QTEST(option<QSpinBox>(bar, "Ngon")->isEnabled(), "corners");
        option<QSpinBox>(bar, "Ngon")->setValue(7);

        m_host->drag({{20, 20}, {60, 60}, {100, 80}});
        QTEST(int(stored()->impl()->m_curves.size()), "curves");
        QCOMPARE(m_host->steps()->count(), 1);
        // Without squares on its corners.
        for (const te_vector::Curve& curve : stored()->impl()->m_curves)
            QVERIFY(!(curve.m_flags & te_vector::Curve::BasePointsShown));
        m_host->steps()->undo();
        QVERIFY(!stored() || stored()->isEmpty());
    }

    void shiftMakesSquares_data()
    {
        QTest::addColumn<QPointF>("end");
        QTest::addColumn<QString>("expected");
        QTest::newRow("wide") << QPointF(100, 70) << "50,50 100,50 100,100 50,100";
        QTest::newRow("up and left") << QPointF(30, 10) << "50,50 10,50 10,10 50,10";
    }
    void shiftMakesSquares()
    {
        QFETCH(QPointF, end);
        QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::ShiftModifier);
        QApplication::sendEvent(m_host->canvas(), &shift);
        m_host->drag({{50, 50}, {60, 51}, end}, Qt::ShiftModifier);
        QTEST(storedPoints(), "expected");
        QCOMPARE(m_host->steps()->count(), 1);
    }

    void shapesReachTheEdgeThatAttracts()
    {
        m_host->snapToBoundaries();
        m_host->drag({{50, 50}, {100, 100}, {197, 147}});
        QCOMPARE(storedPoints(), "50,50 200,50 200,150 50,150");
    }

    void newShapeGetsALayerOfItsOwn()
    {
        m_host->drag({{10, 10}, {30, 30}});
        choose("Creation Mode", "Create New Shape");
        m_host->drag({{50, 50}, {60, 60}});
        QCOMPARE(m_host->document()->layersCount(), 2);
        QCOMPARE(storedPoints(0), "10,10 30,10 30,30 10,30");
        QCOMPARE(storedPoints(1), "50,50 60,50 60,60 50,60");
        const int steps = m_host->steps()->count();
        m_host->press({5, 5}, Qt::RightButton);
        m_host->release({5, 5}, Qt::RightButton);
        m_host->click({7, 7});
        QCOMPARE(m_host->document()->layersCount(), 2);
        QCOMPARE(m_host->steps()->count(), steps);
    }

    void shapeEndsOnce_data()
    {
        QTest::addColumn<int>("end");
        QTest::addColumn<QString>("expected");
        QTest::newRow("right button") << int(Qt::RightButton) << "10,10 30,10 30,30 10,30";
        QTest::newRow("Return") << int(Qt::Key_Return) << "10,10 30,10 30,30 10,30";
        QTest::newRow("Escape") << int(Qt::Key_Escape) << "";
    }
    void shapeEndsOnce()
    {
        QFETCH(int, end);
        const QByteArray nothing = preview();
        m_host->press({10, 10});
        m_host->move({30, 30});
        QVERIFY(preview() != nothing);
        if (end == Qt::RightButton) {
            m_host->press({30, 30}, Qt::RightButton);
            m_host->release({30, 30}, Qt::RightButton);
        } else {
            m_host->key(end);
        }
        QCOMPARE(preview(), nothing);
        m_host->move({50, 50});
        m_host->release({50, 50});
        QTEST(storedPoints(), "expected");
        QCOMPARE(preview(), nothing);
    }

    void undoTakesTheShapeInProgress()
    {
        m_host->drag({{10, 10}, {30, 30}});
        m_host->press({50, 50});
        m_host->move({70, 70});
        (*m_host)->undo();
        m_host->move({90, 90});
        m_host->release({90, 90});
        QCOMPARE(storedPoints(), "10,10 30,10 30,30 10,30");
        (*m_host)->tool<ArrowTool>()->activate();
        m_host->press({10, 10});
        m_host->move({5, 5});
        (*m_host)->undo();
        m_host->release({5, 5});
        QCOMPARE(storedPoints(), "10,10 30,10 30,30 10,30");
        (*m_host)->redo();
        QCOMPARE(storedPoints(), "5,5 30,10 30,30 10,30");
    }

    void curvesAreSimplifiedOnRelease()
    {
        (*m_host)->tool<CurveTool>()->activate();
        m_host->press({10, 100});
        for (int i = 1; i <= 40; ++i) m_host->move({10.0 + i, 100.0 - i});
        for (int i = 1; i <= 40; ++i) m_host->move({50.0 + i, 60.0 + i});
        m_host->release({90, 100});
        QCOMPARE(storedPoints().section(' ', 0, 0), "10,100");
        QVERIFY(stored()->impl()->m_curves.size() < 8);
        const int steps = m_host->steps()->count();
        m_host->click({20, 20});
        QCOMPARE(m_host->steps()->count(), steps);
        m_host->drag({{20, 20}, {20, 50}, {20, 90}});
        QVERIFY2(m_host->steps()->count() > steps, "a vertical line is one too");
    }

    void shapeSurvivesTheFileAndCanBeMoved()
    {
        m_host->drag({{50, 50}, {130, 130}});
        QTemporaryDir folder;
        const QString file = folder.filePath("shape.vrk");
        QVERIFY((*m_host)->saveToFile(file));
        (*m_host)->removeDocument(m_host->document()->id());
        QVERIFY((*m_host)->loadFile(file));
        (*m_host)->setUndoStack(m_host->steps());
        (*m_host)->tool<Scale>()->setScale(100);
        QCOMPARE(storedPoints(), "50,50 130,50 130,130 50,130");

        (*m_host)->tool<ArrowTool>()->activate();
        m_host->drag({{20, 20}, {145, 145}});
        m_host->drag({{50, 50}, {70, 60}});
        QCOMPARE(storedPoints(), "70,60 150,60 150,140 70,140");
    }
};

static const TestCase<ShapeToolTest> shapeToolTest("ShapeToolTest");
#include "ShapeToolTest.moc"
