#include "TestCase.h"

#include "graph_editor/HVNodeDescription.h"
#include "graph_editor/HVNodeDescriptionEdit.h"
#include "kyx_nodes/hvkn_nodegraph.h"

class HVNodeDescriptionTest : public QObject
{
    Q_OBJECT

private slots:
    void helpIsShownAsItIs()
    {
        HVNodeDescription description;
        const auto* text = description.findChild<HVNodeDescriptionEdit*>();
        HVUtils::HelpItem item{"Noise", "Has {octaves:0} <b>octaves</b>.", {}};
        description.displayHelpItem(&item);
        QCOMPARE(text->toPlainText(), "Noise\nHas {octaves:0} octaves.");
        item.links = {{"One", QUrl("http://one.example")}, {"Two", QUrl("http://two.example")}};
        description.displayHelpItem(&item);
        description.displayHelpItem(nullptr);
        QVERIFY(text->toPlainText().endsWith("One, Two"));
        QVERIFY(text->toHtml().contains("href=\"http://two.example\""));
        description.clear();
        QCOMPARE(text->toPlainText(), "");
    }

    void helpOfATypeOfNodes()
    {
        HVKYXNodes::KYXNodeGraph graph;
        HVNodeDescription description;
        description.displayHelpForNodeName("operator.sharpen", &graph);
        const QString help = description.findChild<HVNodeDescriptionEdit*>()->toPlainText();
        QVERIFY(help.startsWith("Sharpen"));
        description.displayHelpForNodeName("no.such.node", &graph);
        QCOMPARE(description.findChild<HVNodeDescriptionEdit*>()->toPlainText(), help);
        QVERIFY(graph.nodes().isEmpty());
    }
};

static const TestCase<HVNodeDescriptionTest> registration("HVNodeDescriptionTest");
#include "HVNodeDescriptionTest.moc"
