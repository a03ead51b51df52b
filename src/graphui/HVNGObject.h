#pragma once

#include <QObject>

#include <array>
#include <memory>

class HVTemplate;
class QIcon;
class QListWidgetItem;
class QTreeWidgetItem;

namespace HVNodes {
class Node;
class NodeGraph;
} // namespace HVNodes

/// Gives a graph an identity in the interface: a uuid, the template it was made from, and the items
/// that show it in views. Each graph inside the graph gets an object as well, so that the objects
/// form the same tree. Deleting an object empties its graph, and removes it from its parent graph
/// if it has one; delete the objects before a graph without parent.
class HVNGObject : public QObject
{
    Q_OBJECT

public:
    enum SignatureNodes { LastNode = 0, FirstSubGraphNode = 2 };

    /// An item of a view with items of its own kind.
    struct ViewItem
    {
        virtual ~ViewItem() = default;
    };
    struct ViewItems
    {
        std::array<std::unique_ptr<ViewItem>, 2> own;
        std::array<std::unique_ptr<QTreeWidgetItem>, 3> trees;
        std::unique_ptr<QListWidgetItem> list;
    };

    explicit HVNGObject(HVNodes::NodeGraph* graph);
    ~HVNGObject() override;

    HVNodes::NodeGraph* graph() const { return m_graph; }
    const QString& uuid() const { return m_uuid; }
    /// The uuid of the template that the graph was made from.
    const QString& basedOnTemplateUuid() const { return m_basedOnTemplateUuid; }
    void setBasedOnTemplateUuid(const QString& uuid);

    /// The graph's own template. The object deletes it unless it is borrowed.
    HVTemplate* ownTemplate() const { return m_template; }
    void setTemplate(HVTemplate* graphTemplate, bool isBorrowed);
    /// The nearest template on the way to the outermost graph, and the object that has it.
    HVTemplate* getValidTemplate() const;
    HVNGObject* getValidTemplateObject() const;

    /// The object of the outermost graph but one; this object when its graph has no parent.
    HVNGObject* getRootObject() const;
    /// The objects of the graphs inside; with `recursive` each one is followed by those inside it.
    QList<HVNGObject*> getChildObjectList(bool recursive) const;

    /// Removes a node of the graph, together with its object if it is a graph.
    void deleteNode(HVNodes::Node* node);
    bool containsNode(const HVNodes::Node* node, bool recursive) const;
    /// Adds the number of all nodes, those in inner graphs too. The second counter stays.
    void getTotalNodesCount(int& total, int& other) const;
    HVNodes::Node* getSignatureNode(SignatureNodes which) const;

    ViewItems& viewItems() { return m_views; }
    void applyNewMaterialIcon(const QIcon& icon);
    /// Also those of all objects inside.
    void deleteUIItems();

private:
    void initGraphRefs();

    HVNodes::NodeGraph* m_graph;
    ViewItems m_views;
    QString m_uuid;
    QString m_basedOnTemplateUuid;
    HVTemplate* m_template = nullptr;
    bool m_isTemplateBorrowed = false;
};
