#include "TestCase.h"

#include "NodeRig.h"
#include "UserInput.h"
#include "graph_editor/HVNGNodeGraphView.h"

#include <QtWidgets>

using namespace HVNodes;

namespace {

/// A view whose wishes are carried out as a program would, with a graph of the original image, the
/// result and an inversion between them, connected by the colours.
struct Host
{
    Host()
    {
        graph.setUp(NodeRig::flat(16, 16, 0x808080));
        source = graph.nodes()[0];
        sink = graph.nodes()[1];
        filter = graph.addNode("operator.inversion");
        source->getTerminal("rgb")->connect(filter->getTerminal("inRgb"));
        filter->getTerminal("outRgb")->connect(sink->getTerminal("rgb"));
        graph.setUndoStack(&undo);
        using View = HVNGNodeGraphView;
        QObject::connect(&view, &View::nodeConnectionChangedInGraphView, &view,
                         [this](View*, HVNGNodeConnection* connection, bool isConnected) {
                             if (isConnected)
                                 view.addConnection(connection);
                             else
                                 view.removeConnection(connection);
                             if (isEager) view.updateGraph();
                         });
        const auto change = [this](auto wish, auto work) {
            QObject::connect(&view, wish, &view, [this, work](View*, Node* node) {
                work(node);
                view.updateGraph();
            });
        };
        change(&View::addNodeToGraphView, [](Node*) {});
        change(&View::deleteNodeFromGraphView, [this](Node* node) { graph.removeNode(node); });
        change(&View::collapseNodeInGraph, [this](Node* node) { graph.collapse(node); });
        change(&View::expandNodeInGraph, [this](Node* node) { graph.expand(node->toNodeGraph()); });
        QObject::connect(&view, &View::nodeDragAndDrop, &view,
                         [this](View*, Node* node, Node* target) {
                             graph.attach(node, target->toNodeGraph());
                             view.updateGraph();
                         });
        view.resize(900, 400);
        view.show();
        view.setObject(&graph);
    }

    QPoint placeOf(Node* node, const char* terminal)
    {
        HVNGNode* item = HVNGNode::of(node);
        const QRectF rect = item->rectForTerminal(view.scene(), node->getTerminal(terminal));
        return view.mapFromScene(rect.center());
    }
    QPoint placeIn(Node* node, int x, int y)
    {
        return view.mapFromScene(HVNGNode::of(node)->pixmapItem(view.scene())->pos() +
                                 QPointF(x, y));
    }
    void drag(const QPoint& from, const QPoint& to)
    {
        Mouse mouse;
        mouse.move(view.viewport(), from);
        mouse.drag(view.viewport(), {from, (from + to) / 2, to});
    }
    int lines() const { return int(view.connections().size()); }

    QUndoStack undo;
    HVKYXNodes::KYXNodeGraph graph;
    HVNGNodeGraphView view;
    Node* source;
    Node* sink;
    Node* filter;
    bool isEager = false; ///< shows the graph anew after every change of a connection
};

QByteArray payload(int firstRole, const QString& kind, const QString& value, const QString& extra)
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    stream << 0 << 0
           << QMap<int, QVariant>{
                  {firstRole, kind}, {firstRole + 1, value}, {firstRole + 2, extra}};
    return data;
}

bool drop(HVNGNodeGraphView* view, const QByteArray& data, const QPoint& position)
{
    QMimeData mime;
    mime.setData("application/x-qabstractitemmodeldatalist", data);
    QDragEnterEvent enter(position, Qt::CopyAction, &mime, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view->viewport(), &enter);
    QDropEvent event(position, Qt::CopyAction, &mime, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view->viewport(), &event);
    return enter.isAccepted() && event.isAccepted();
}

} // namespace

class GraphViewTest : public QObject
{
    Q_OBJECT

private slots:
    void cardsAreAsHighAsTheirContent_data();
    void cardsAreAsHighAsTheirContent();
    void cardsKeepTheirPlace();
    void cardsGoWithTheirNodes();
    void columnsFollowTheLevels();
    void dragConnects_data();
    void dragConnects();
    void refusedConnectionsVanish();
    void picksUpConnections_data();
    void picksUpConnections();
    void clicksKeepConnections();
    void breaksEveryConnection();
    void deletesNodes();
    void movesNodes();
    void dropsNodes_data();
    void dropsNodes();
    void editsCanBeUndone();
    void editsOutliveTheView();
    void survivesAnyGestures();
};

void GraphViewTest::cardsAreAsHighAsTheirContent_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<int>("height");
    QTest::newRow("one row") << "generator.sine" << 69;
    QTest::newRow("two rows") << "operator.inversion" << 83;
    QTest::newRow("four rows") << "operator.join" << 111;
}

void GraphViewTest::cardsAreAsHighAsTheirContent()
{
    QFETCH(QString, type);
    Host host;
    Node* node = host.graph.addNode(type);
    host.view.updateGraph();
    HVNGNode* item = HVNGNode::of(node);
    const auto size = [&] {
        return item->pixmapItem(host.view.scene())->boundingRect().size().toSize();
    };
    const auto click = [&](int x, int y) {
        QTest::mouseClick(host.view.viewport(), Qt::LeftButton, {}, host.placeIn(node, x, y));
    };
    QTEST(size().height(), "height");
    click(125, 10);
    QTEST(size().height(), "height");
    click(130, 10);
    QCOMPARE(size(), QSize(154, 38));
    click(25, 28);
    QCOMPARE(size(), QSize(154, 156));
    click(25, 146);
    click(130, 10);
    QTEST(size().height(), "height");
}

void GraphViewTest::cardsKeepTheirPlace()
{
    Host host;
    HVNGNode::of(host.filter)->pixmapItem(host.view.scene())->setPos(321, 123);
    QTest::mouseClick(host.view.viewport(), Qt::LeftButton, {}, host.placeIn(host.filter, 130, 10));
    HVNGNodeGraphView other;
    host.view.setObject(nullptr);
    delete HVNGNode::of(host.filter);
    other.setObject(&host.graph);
    const QGraphicsPixmapItem* picture = HVNGNode::of(host.filter)->pixmapItem(other.scene());
    QCOMPARE(picture->pos(), QPointF(321, 123));
    QCOMPARE(picture->boundingRect().height(), 38.0);
}

void GraphViewTest::cardsGoWithTheirNodes()
{
    Host host;
    const QPointer<HVNGNode> item = HVNGNode::of(host.filter);
    host.graph.removeNode(host.filter);
    QVERIFY(!item);
    QCOMPARE(host.lines(), 1); // that of the alpha
    host.drag(host.placeIn(host.source, 70, 10), QPoint(200, 200));
    host.view.updateGraph();
    QCOMPARE(host.lines(), 1);
}

void GraphViewTest::columnsFollowTheLevels()
{
    Host host;
    const auto x = [&](Node* node) { return host.placeIn(node, 0, 0).x(); };
    QCOMPARE(x(host.source), 20);
    QCOMPARE(x(host.filter), 20 + 154 + 40);
    QCOMPARE(x(host.sink), 20 + 2 * (154 + 40));
}

void GraphViewTest::dragConnects_data()
{
    QTest::addColumn<bool>("isBackward");
    QTest::addColumn<bool>("isEager");
    for (const bool isBackward : {false, true})
        for (const bool isEager : {false, true})
            QTest::addRow("%d%d", isBackward, isEager) << isBackward << isEager;
}

void GraphViewTest::dragConnects()
{
    QFETCH(bool, isBackward);
    Host host;
    Terminal* output = host.source->getTerminal("alpha");
    Terminal* input = host.sink->getTerminal("alpha");
    output->disconnectAll();
    host.view.updateGraph();
    QCOMPARE(host.lines(), 2);
    QFETCH(bool, isEager);
    host.isEager = isEager;
    const QPoint from = host.placeOf(host.source, "alpha");
    const QPoint to = host.placeOf(host.sink, "alpha");
    const QSignalSpy changed(&host.view, &HVNGNodeGraphView::topLevelGraphChanged);
    isBackward ? host.drag(to, from) : host.drag(from, to);
    QCOMPARE(output->peers(), QList{input});
    QCOMPARE(host.lines(), 3);
    QCOMPARE(changed.size(), 1);
    QCOMPARE(host.view.connectionOfTerminal(input)->sourceTerminal(), output);
    host.drag(host.placeOf(host.filter, "outRgb"), QPoint(800, 300));
    QCOMPARE(host.lines(), 3);
}

void GraphViewTest::refusedConnectionsVanish()
{
    Host host;
    Node* second = host.graph.addNode("operator.inversion");
    host.filter->getTerminal("outRgb")->connect(second->getTerminal("inRgb"));
    host.view.updateGraph();
    const int lines = host.lines();
    // This would close a circle.
    host.drag(host.placeOf(second, "outRgb"), host.placeOf(host.filter, "inRgb"));
    QCOMPARE(second->getTerminal("outRgb")->numPeers(), 0);
    QVERIFY(host.lines() <= lines);
    for (const HVNGNodeConnection* line : host.view.connections())
        QVERIFY(line->sourceTerminal()->peers().contains(line->destinationTerminal()));
}

void GraphViewTest::picksUpConnections_data()
{
    QTest::addColumn<bool>("isEager");
    QTest::newRow("line by line") << false;
    QTest::newRow("shown anew") << true;
}

void GraphViewTest::picksUpConnections()
{
    Host host;
    QFETCH(bool, isEager);
    host.isEager = isEager;
    const int lines = host.lines();
    host.drag(host.placeOf(host.filter, "inRgb"), host.placeOf(host.sink, "rgb"));
    QCOMPARE(host.filter->getTerminal("inRgb")->numPeers(), 0);
    QCOMPARE(host.source->getTerminal("rgb")->peers(), QList{host.sink->getTerminal("rgb")});
    QCOMPARE(host.lines(), lines - 1); // the result gave up its old input
    host.drag(host.placeOf(host.sink, "rgb"), QPoint(800, 300));
    QCOMPARE(host.source->getTerminal("rgb")->numPeers(), 0);
    QCOMPARE(host.lines(), lines - 2);
}

void GraphViewTest::clicksKeepConnections()
{
    Host host;
    const int lines = host.lines();
    QTest::mouseClick(host.view.viewport(), Qt::LeftButton, {}, host.placeOf(host.filter, "inRgb"));
    QCOMPARE(host.filter->getTerminal("inRgb")->numPeers(), 1);
    QCOMPARE(host.lines(), lines);
}

void GraphViewTest::breaksEveryConnection()
{
    Host host;
    Terminal* output = host.source->getTerminal("rgb");
    for (int i = 0; i < 4; ++i)
        output->connect(host.graph.addNode("operator.inversion")->getTerminal("inRgb"));
    host.view.updateGraph();
    QCOMPARE(output->numPeers(), 5);
    QTest::mouseClick(host.view.viewport(), Qt::RightButton, {}, host.placeOf(host.source, "rgb"));
    auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    QVERIFY(menu);
    QCOMPARE(menu->actions().size(), 1);
    menu->actions().first()->trigger();
    menu->close();
    QCOMPARE(output->numPeers(), 0);
}

void GraphViewTest::deletesNodes()
{
    Host host;
    host.view.setSelectedNode(HVNGNode::of(host.source));
    QTest::keyClick(&host.view, Qt::Key_Delete);
    QCOMPARE(host.graph.nodes().size(), 3); // the original stays
    QTest::mouseClick(host.view.viewport(), Qt::LeftButton, {}, host.placeIn(host.filter, 70, 10));
    QTest::keyClick(&host.view, Qt::Key_Backspace);
    QCOMPARE(host.graph.nodes().size(), 2);
    QVERIFY(!host.view.selectedNode());
    host.drag(QPoint(230, 40), QPoint(300, 80));

    // While it is dragged onto a graph.
    Node* node = host.graph.addNode("operator.inversion");
    Node* inner = host.graph.addSubGraph();
    host.view.updateGraph();
    const QPoint start = host.placeIn(node, 70, 10);
    const QPoint end = host.placeIn(inner, 70, 10);
    Mouse mouse;
    mouse.press(host.view.viewport(), start);
    mouse.move(host.view.viewport(), end);
    QTest::keyClick(&host.view, Qt::Key_Delete);
    mouse.release(host.view.viewport(), end);
    QCOMPARE(host.graph.nodes().size(), 3);
}

void GraphViewTest::movesNodes()
{
    Host host;
    host.view.resize(300, 200);
    host.view.horizontalScrollBar()->setValue(200);
    const QPoint corner = host.placeIn(host.filter, 0, 0);
    host.drag(host.placeIn(host.filter, 70, 10),
              host.placeIn(host.filter, 70, 10) + QPoint(10, 30));
    QCOMPARE(host.placeIn(host.filter, 0, 0), corner + QPoint(10, 30));
}

void GraphViewTest::dropsNodes_data()
{
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<QPoint>("position");
    QTest::addColumn<QPoint>("corner"); ///< null when the drop is refused
    const QString type = "operator.inversion";
    const QByteArray good = payload(Qt::UserRole, "Insert:NodePath", type, {});
    QTest::newRow("new roles") << good << QPoint(10, 20) << QPoint(10, 20);
    QTest::newRow("old roles") << payload(32, "Insert:NodePath", type, {}) << QPoint(10, 20)
                               << QPoint(10, 20);
    QTest::newRow("at the edge") << good << QPoint(0, 120) << QPoint(300, 300);
    QTest::newRow("unknown type") << payload(32, "Insert:NodePath", "no.such", {}) << QPoint(10, 20)
                                  << QPoint();
    QTest::newRow("other kind") << payload(32, "Insert", type, {}) << QPoint(10, 20) << QPoint();
    QTest::newRow("cut short") << good.left(good.size() - 5) << QPoint(10, 20) << QPoint();
    QTest::newRow("noise") << QByteArray(1000, '\x7F') << QPoint(10, 20) << QPoint();
}

void GraphViewTest::dropsNodes()
{
    QFETCH(QByteArray, data);
    QFETCH(QPoint, position);
    QFETCH(QPoint, corner);
    Host host;
    const QSignalSpy added(&host.view, &HVNGNodeGraphView::addNodeToGraphView);
    QCOMPARE(drop(&host.view, data, position), !corner.isNull());
    QCOMPARE(added.size(), corner.isNull() ? 0 : 1);
    if (corner.isNull()) return;
    host.view.updateGraph();
    QCOMPARE(host.placeIn(host.graph.nodes().last(), 0, 0), corner);
}

void GraphViewTest::editsCanBeUndone()
{
    Host host;
    Node* node = host.graph.addNode("generator.const");
    host.view.updateGraph();
    HVNGNode* panel = HVNGNode::of(node);
    panel->show();
    const QSignalSpy changed(&host.view, &HVNGNodeGraphView::nodeParameterChanged);
    const int before = node->paramContainer()->getIntParam("value1d");
    auto* slider = panel->findChild<QSlider*>();
    QVERIFY(slider);
    slider->setValue(77);
    QCOMPARE(node->paramContainer()->getIntParam("value1d"), 77);
    QCOMPARE(host.undo.undoText(), node->displayName() + " edit");
    host.undo.undo();
    QCOMPARE(node->paramContainer()->getIntParam("value1d"), before);
    QCOMPARE(slider->value(), before);
    host.undo.redo();
    QCOMPARE(slider->value(), 77);
    QCOMPARE(changed.size(), 3);
}

void GraphViewTest::editsOutliveTheView()
{
    HVKYXNodes::KYXNodeGraph graph;
    Node* node = graph.addNode("generator.const");
    QUndoStack undo;
    {
        HVNGNodeGraphView view;
        view.setObject(&graph);
        HVNGNode* panel = HVNGNode::of(node);
        panel->ensurePolished();
        panel->findChild<QSlider*>()->setValue(33); // nothing records it
        graph.setUndoStack(&undo);
        panel->findChild<QSlider*>()->setValue(77);
    }
    QCOMPARE(undo.count(), 1);
    undo.undo();
    QCOMPARE(node->paramContainer()->getIntParam("value1d"), 33);
}

/// Presses, moves, keys, menus, drops, edits and runs in any order, most of them on terminals.
void GraphViewTest::survivesAnyGestures()
{
    for (quint32 seed = 0; seed < 10; ++seed) {
        QRandomGenerator random(seed);
        const auto anyOf = [&](const auto& list) {
            return list.isEmpty() ? nullptr : list[random.bounded(int(list.size()))];
        };
        Host host;
        host.isEager = seed % 2;
        QWidget* viewport = host.view.viewport();
        Mouse mouse;
        const auto anyPlace = [&] {
            Node* node = anyOf(host.graph.nodes());
            const Terminal* terminal = node ? anyOf(node->terminals()) : nullptr;
            if (terminal && random.bounded(3)) return host.placeOf(node, terminal->name().toUtf8());
            return QPoint(random.bounded(viewport->width()), random.bounded(viewport->height()));
        };
        const auto chooseFromMenu = [&] {
            mouse.press(viewport, anyPlace(), {}, Qt::RightButton);
            mouse.release(viewport, anyPlace(), {}, Qt::RightButton);
            auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu) return;
            if (QAction* action = anyOf(menu->actions())) action->trigger();
            menu->close();
        };
        const auto dropNode = [&] {
            const QString type = anyOf(*host.graph.descriptors())->typeId;
            drop(&host.view, payload(Qt::UserRole, "Insert:NodePath", type, {}), anyPlace());
        };
        const auto editNode = [&] {
            if (!host.view.selectedNode()) return;
            host.view.selectedNode()->ensurePolished();
            QSlider* slider = anyOf(host.view.selectedNode()->findChildren<QSlider*>());
            if (slider) slider->setValue(slider->minimum() + random.bounded(20));
        };
        const std::function<void()> gestures[] = {
            [&] { mouse.press(viewport, anyPlace()); },
            [&] { mouse.move(viewport, anyPlace()); },
            [&] { mouse.move(viewport, anyPlace()); },
            [&] { mouse.release(viewport, anyPlace()); },
            [&] { QTest::keyClick(&host.view, Qt::Key_Delete); },
            [&] { host.undo.undo(); },
            [&] { host.undo.redo(); },
            [&] { host.graph.filter(nullptr); },
            chooseFromMenu,
            dropNode,
            editNode,
        };
        for (int i = 0; i < 300; ++i) gestures[random.bounded(int(std::size(gestures)))]();
    }
}

static const TestCase<GraphViewTest> test("GraphViewTest");

#include "GraphViewTest.moc"
