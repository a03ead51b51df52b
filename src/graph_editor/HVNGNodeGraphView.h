#pragma once

#include "graph_editor/HVNGNodeConnection.h"

#include <QGraphicsScene>
#include <QGraphicsView>

class HVParamAtom;
class QMimeData;

namespace HVNodes {
class NodeGraph;
}

/// Shows a graph as a diagram of cards and lines, which the mouse moves, connects and folds. It
/// changes no graph but its connections' lines: it says what the user wants, the host does it and
/// calls updateGraph(). Take the graph away by setObject(nullptr) before deleting it.
class HVNGNodeGraphView : public QGraphicsView
{
    Q_OBJECT

public:
    enum Kind { TopLevelGraph = 0, ObjectGraph = 1, MaterialGraph = 2 };

    explicit HVNGNodeGraphView(QWidget* parent = nullptr);
    ~HVNGNodeGraphView() override;

    Kind kind() const { return m_kind; }
    /// It decides which signal tells that the graph has changed.
    void setKind(Kind kind) { m_kind = kind; }
    HVNodes::NodeGraph* graph() const { return m_graph; }
    void setObject(HVNodes::NodeGraph* graph);
    /// Shows the graph's nodes and connections anew.
    void updateGraph();

    HVNGNode* selectedNode() const { return m_selected; }
    void setSelectedNode(HVNGNode* node);
    void deleteSelectedNode();

    const QList<HVNGNodeConnection*>& connections() const { return m_connections; }
    /// Makes the connection in the graph and takes the item, which goes away if the graph refuses.
    void addConnection(HVNGNodeConnection* connection);
    /// Ends the connection in the graph. The item is the caller's from then on.
    void removeConnection(HVNGNodeConnection* connection);
    void updateConnectionsFor(HVNGNode* node);
    void deleteConnections();

    HVNGNode* nodeOfTerminal(HVNodes::Terminal* terminal) const;
    HVNGNodeConnection* connectionOfTerminal(HVNodes::Terminal* terminal) const;
    /// Whether a new connection may start there.
    static bool isValidSourceTerminal(const HVNodes::Terminal* terminal);
    static int numberOfConnectedOutputTerminals(const HVNodes::Node* node);
    /// The lowest level among the nodes that this one feeds, but no higher than the given one.
    static int smallestNodeLevelForRightConnectedNode(const HVNodes::Node* node, int level);
    /// Which input of the first fed node of that level it feeds, counted from 1; 0 when none.
    static int indexForConnectionToNodeOfLevel(const HVNodes::Node* node, int level);

    void graphHasChanged();

public slots:
    /// Makes a node of a type, with an item that stands at the point; null for an unknown type.
    HVNGNode* createNode(const QString& type, const QPoint& point = {});
    void redrawNodes();
    /// Records an edit on the undo stack of the outermost graph. They take the buffer.
    void addNodeUndo(HVParam* panel, QBuffer* state);
    void addNodeUndo(HVParamAtom* atom, QBuffer* state);

signals:
    void selectedNodeChanged(HVNGNode* node);
    void addNodeToGraphView(HVNGNodeGraphView* view, HVNodes::Node* node);
    void deleteNodeFromGraphView(HVNGNodeGraphView* view, HVNodes::Node* node);
    void addMaterialToGraphView(HVNGNodeGraphView* view, const QString& material);
    void collapseNodeInGraph(HVNGNodeGraphView* view, HVNodes::Node* node);
    void expandNodeInGraph(HVNGNodeGraphView* view, HVNodes::Node* node);
    /// A line was drawn: the host takes the item, normally by addConnection(). Or it was taken
    /// away: the host ends the connection, normally by removeConnection(), and leaves the item.
    void nodeConnectionChangedInGraphView(HVNGNodeGraphView* view, HVNGNodeConnection* connection,
                                          bool isConnected);
    /// A node was dropped on a graph.
    void nodeDragAndDrop(HVNGNodeGraphView* view, HVNodes::Node* node, HVNodes::Node* graph);
    void topLevelGraphChanged();
    void objectGraphChanged();
    void materialGraphChanged();
    void nodeParameterChanged(HVNGNodeGraphView* view, HVNodes::Node* node);

protected:
    void drawBackground(QPainter* painter, const QRectF& rect) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    /// Quick presses count like others.
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

protected slots:
    void reorderNodes();
    void collapseAction_triggered();
    void expandAction_triggered();
    void deleteAction_triggered();
    void breakConnectionsAction_triggered();

private:
    /// A node and its terminal there, if any. The terminal counts only while the node lives.
    struct Place
    {
        QPointer<HVNGNode> node;
        HVNodes::Terminal* terminal = nullptr;

        bool isTerminal() const { return node && terminal; }
    };
    /// What a drag from an item view brings.
    struct Payload
    {
        QString nodePath;
        QString scriptNodeId;
        QString material;

        bool isEmpty() const { return nodePath.isEmpty() && material.isEmpty(); }
    };

    QAction* createAction(const QString& key, const QString& text,
                          void (HVNGNodeGraphView::*slot)());
    void addNodeItems();
    void addConnectionItems();
    void removeEndedConnections();
    void forgetNode(const HVNGNode* node);
    void computeLayout();
    int placeColumn(const QList<HVNodes::Node*>& column, int x);
    void pushEdit(HVNodes::Node* node, QBuffer* state);

    QList<HVNGNode*> nodesAt(const QPoint& position) const;
    Place placeAt(const QPoint& position) const;
    void startConnection();
    bool pickUpConnection();
    void dragConnection(const QPoint& position);
    void endConnection();
    void dragNode(const QPoint& position);
    void dropNode(const QPoint& position);
    void showContextMenu(QMouseEvent* event);
    static Payload payloadOf(const QMimeData* data);

    Kind m_kind = TopLevelGraph;
    HVNodes::NodeGraph* m_graph = nullptr;
    QGraphicsScene m_scene;
    QList<HVNGNodeConnection*> m_connections;
    QPointer<HVNGNode> m_selected;
    QMap<QString, QAction*> m_actions;

    Place m_hover;       ///< under the mouse; where a connection that is drawn begins
    Place m_destination; ///< under the mouse while a connection is drawn
    Place m_menuPlace;   ///< whose connections the menu breaks
    std::unique_ptr<HVNGNodeConnection> m_drawn;
    QPoint m_pressPosition;
    QPointF m_pressOffset;        ///< of the mouse from the pressed card
    QPointer<HVNGNode> m_pressed; ///< its card follows the mouse
    bool m_hasMoved = false;
    Payload m_payload;
};
