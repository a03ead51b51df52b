#pragma once

#include "graph_editor/HVNGNode.h"

#include <QPointer>

#include <memory>

class ConnectingLineItem;

/// The line between two terminals in a diagram, or from one terminal to the mouse while a
/// connection is drawn. A connected one runs from an output to an input.
class HVNGNodeConnection : public QObject
{
    Q_OBJECT

public:
    HVNGNodeConnection(QGraphicsScene* scene, HVNGNode* node, HVNodes::Terminal* terminal);
    ~HVNGNodeConnection() override;

    HVNGNode* sourceNode() const { return m_sourceNode; }
    HVNodes::Terminal* sourceTerminal() const { return m_sourceTerminal; }
    HVNGNode* destinationNode() const { return m_destinationNode; }
    HVNodes::Terminal* destinationTerminal() const { return m_destinationTerminal; }
    bool isConnected() const { return m_isConnected; }
    /// Leads out of the diagram and is drawn to its edge.
    bool isExternal() const { return m_isExternal; }
    void setExternal(bool isExternal) { m_isExternal = isExternal; }
    bool touches(const HVNGNode* node) const;
    bool touches(const HVNodes::Terminal* terminal) const;

    /// Whether one end offers what the other takes.
    bool canConnect(const HVNodes::Terminal* terminal) const;
    QGraphicsItem* lineItem() const;
    void showLine();
    void hideLine();

    /// What the mouse points to, null for nothing; a terminal that doesn't fit counts as nothing.
    void setDestination(HVNGNode* node, HVNodes::Terminal* terminal);
    /// The end of a connection that the graph has.
    void setConnectedDestination(HVNGNode* node, HVNodes::Terminal* terminal);

    /// Connects the terminals in the graph; false when it refuses.
    bool connect();
    void disconnect();

    /// Draws the line where the terminals are now.
    void update();
    /// Draws it to a point unless it has a destination.
    void previewTo(const QPointF& point);

private:
    void finish(HVNGNode* node);

    QGraphicsScene* m_scene;
    std::unique_ptr<ConnectingLineItem> m_line;
    QPointer<HVNGNode> m_sourceNode;
    QPointer<HVNGNode> m_destinationNode;
    HVNodes::Terminal* m_sourceTerminal;
    HVNodes::Terminal* m_destinationTerminal = nullptr;
    QRectF m_sourceRect;
    QRectF m_destinationRect;
    bool m_isConnected = false;
    bool m_isExternal = false;
};
