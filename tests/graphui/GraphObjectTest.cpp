#include "TestCase.h"

#include "graphui/HVNGObject.h"
#include "graphui/HVTemplate.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QIcon>
#include <QListWidget>
#include <QTreeWidget>

using HVNodes::NodeGraph;

class GraphObjectTest : public QObject
{
    Q_OBJECT

private slots:
    void objectsFormTheTreeOfGraphs();
    void nearestTemplateCounts();
    void deletingTakesTheGraphAlong();
    void remembersItsTemplate();
    void iconsReachTheViews();
};

namespace {

/// Two graphs in a graph, each with one inside.
struct Tree
{
    ~Tree() { delete object; }

    HVKYXNodes::KYXNodeGraph top;
    NodeGraph* first = top.addSubGraph();
    NodeGraph* firstInner = first->addSubGraph();
    NodeGraph* second = top.addSubGraph();
    NodeGraph* secondInner = second->addSubGraph();
    HVNodes::Node* leaf = secondInner->addNode(QString("operator.blend"));
    HVNGObject* object = new HVNGObject(&top);
};

} // namespace

void GraphObjectTest::objectsFormTheTreeOfGraphs()
{
    const Tree tree;
    using Objects = QList<HVNGObject*>;
    HVNGObject* first = tree.first->graphObject();
    HVNGObject* second = tree.second->graphObject();
    QCOMPARE(tree.object->getChildObjectList(false), Objects({first, second}));
    QCOMPARE(
        tree.object->getChildObjectList(true),
        Objects({first, tree.firstInner->graphObject(), second, tree.secondInner->graphObject()}));
    QCOMPARE(tree.secondInner->graphObject()->getRootObject(), second);
    QCOMPARE(second->getRootObject(), second);
    QCOMPARE(tree.object->getRootObject(), tree.object);

    QVERIFY(!tree.object->containsNode(tree.leaf, false));
    QVERIFY(tree.object->containsNode(tree.leaf, true));
    QVERIFY(tree.object->containsNode(&tree.top, false));
    int total = 0;
    int other = 5;
    tree.object->getTotalNodesCount(total, other);
    QCOMPARE(total, 5);
    QCOMPARE(other, 5);
    QCOMPARE(tree.object->getSignatureNode(HVNGObject::LastNode), tree.second);
    QCOMPARE(tree.object->getSignatureNode(HVNGObject::FirstSubGraphNode), tree.first);
    QVERIFY(!tree.firstInner->graphObject()->getSignatureNode(HVNGObject::LastNode));
}

void GraphObjectTest::nearestTemplateCounts()
{
    const Tree tree;
    HVTemplate borrowed;
    const QPointer<HVTemplate> owned = new HVTemplate;
    HVNGObject* inner = tree.secondInner->graphObject();
    QVERIFY(!inner->getValidTemplate());
    tree.object->setTemplate(&borrowed, true);
    QCOMPARE(inner->getValidTemplate(), &borrowed);
    QCOMPARE(inner->getValidTemplateObject(), tree.object);
    tree.second->graphObject()->setTemplate(owned, false);
    QCOMPARE(inner->getValidTemplate(), owned.data());
    tree.object->deleteNode(tree.second);
    QVERIFY(!owned);
}

void GraphObjectTest::deletingTakesTheGraphAlong()
{
    Tree tree;
    const QPointer<HVNGObject> inner = tree.firstInner->graphObject();
    delete tree.first->graphObject();
    QVERIFY(!inner);
    QCOMPARE(tree.top.nodes().size(), 1);
    delete std::exchange(tree.object, nullptr);
    QVERIFY(tree.top.nodes().isEmpty());
    QVERIFY(!tree.top.graphObject());
}

void GraphObjectTest::remembersItsTemplate()
{
    HVKYXNodes::KYXNodeGraph graph;
    HVNGObject(&graph).setBasedOnTemplateUuid("abc");
    QCOMPARE(HVNGObject(&graph).basedOnTemplateUuid(), "abc");
}

void GraphObjectTest::iconsReachTheViews()
{
    HVKYXNodes::KYXNodeGraph graph;
    HVNGObject object(&graph);
    QListWidget list;
    QTreeWidget tree;
    object.viewItems().list.reset(new QListWidgetItem("One", &list));
    object.viewItems().trees[1].reset(new QTreeWidgetItem(&tree));
    list.item(0)->setHidden(true);
    HVTemplate graphTemplate;
    graphTemplate.materialInstance = &object;
    graphTemplate.materialIcon = QPixmap(130, 90);
    graphTemplate.applyNewMaterialIcon();
    QVERIFY(!list.item(0)->icon().isNull());
    QVERIFY(!list.item(0)->isHidden());
    QVERIFY(!tree.topLevelItem(0)->icon(0).isNull());
    object.deleteUIItems();
    object.deleteUIItems();
    QCOMPARE(list.count(), 0);
    QCOMPARE(tree.topLevelItemCount(), 0);
}

static TestCase<GraphObjectTest> registration("GraphObjectTest");
#include "GraphObjectTest.moc"
