#include "graph_editor/HVNodeDescription.h"

#include "graph_editor/HVNodeDescriptionEdit.h"
#include "graphui/HVNodeDescriptionTitle.h"
#include "nodes/hvn_nodegraph.h"

#include <QVBoxLayout>

HVNodeDescription::HVNodeDescription(QWidget* parent)
    : QWidget(parent)
    , m_text(new HVNodeDescriptionEdit)
{
    auto* title = new HVNodeDescriptionTitle;
    title->setText(tr("Description"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(title);
    layout->addWidget(m_text);
}

void HVNodeDescription::displayHelpItem(const HVUtils::HelpItem* item)
{
    m_text->showHelp(item);
}

void HVNodeDescription::displayHelpForNodeName(const QString& name, HVNodes::NodeGraph* graph)
{
    HVNodes::Node* node = graph->addNode(name, -1);
    if (!node) return;
    if (HVUtils::IParameterContainer* params = node->paramContainer())
        displayHelpItem(params->helpItem());
    graph->removeNode(node);
}

void HVNodeDescription::clear()
{
    m_text->clear();
}
