#pragma once

#include <QWidget>

class HVNodeDescriptionEdit;

namespace HVNodes {
class NodeGraph;
}
namespace HVUtils {
struct HelpItem;
}

/// The help of a node under the heading "Description".
class HVNodeDescription : public QWidget
{
    Q_OBJECT

public:
    explicit HVNodeDescription(QWidget* parent = nullptr);

    /// Null changes nothing.
    void displayHelpItem(const HVUtils::HelpItem* item);
    /// Shows what a type of nodes says about itself. The graph, which must not be running, makes
    /// one for a moment.
    void displayHelpForNodeName(const QString& name, HVNodes::NodeGraph* graph);
    void clear();

private:
    HVNodeDescriptionEdit* m_text;
};
