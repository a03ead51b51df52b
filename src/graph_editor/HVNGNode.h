#pragma once

#include "graph_editor/HVParam.h"
#include "nodes/hvn_events.h"

#include <QColor>
#include <QMap>
#include <QRectF>

class QGraphicsItem;
class QGraphicsPixmapItem;
class QGraphicsScene;
class QPainter;

namespace HVNodes {
class Node;
class Terminal;
} // namespace HVNodes

/// The card of a node in diagrams, and the panel of its parameters. It draws one picture a scene;
/// whoever changes it here calls updatePixmap(). Where it stands and what is folded out stays with
/// the node. A node has one such item at most, which goes with it.
class HVNGNode : public HVParam, private HVNodes::NodeSubscriber
{
    Q_OBJECT

public:
    explicit HVNGNode(HVNodes::Node* node);
    ~HVNGNode() override;

    /// Null when there is none.
    static HVNGNode* of(const HVNodes::Node* node);
    static HVNGNode* of(const QGraphicsItem* item);

    HVNodes::Node* node() const { return m_node; }
    bool isSelected() const { return m_isSelected; }
    void setSelected(bool isSelected) { m_isSelected = isSelected; }
    /// The terminal that a new connection starts from or could end at.
    HVNodes::Terminal* highlightedTerminal() const { return m_highlighted; }
    void setHighlightedTerminal(HVNodes::Terminal* terminal) { m_highlighted = terminal; }
    /// Whether the node has been placed before.
    bool isPositionKnown() const { return m_isPositionKnown; }

    /// A terminal may be input and output at once; it counts on both sides.
    QList<HVNodes::Terminal*> terminals(bool output) const;
    int numberOfTerminals(bool output) const { return int(terminals(output).size()); }
    HVNodes::Terminal* terminalAt(int index, bool output) const { return terminals(output)[index]; }
    /// Whether an output holds a connection; false for inputs.
    bool connected(bool output) const;

    /// Where the terminal's picture is, in the scene.
    QRectF rectForTerminal(QGraphicsScene* scene, HVNodes::Terminal* terminal) const;
    HVNodes::Terminal* terminalAtPos(QGraphicsScene* scene, const QPointF& point,
                                     bool output) const;
    /// Folds something out or in if its button is there; whether it was.
    bool checkForUIActionAtPos(QGraphicsScene* scene, const QPointF& point);

    void calculateUI();
    void updatePixmap(QGraphicsPixmapItem* item);
    void updatePixmap(QGraphicsScene* scene);
    void updatePixmap();

    /// The picture in a scene; null before it is allocated.
    QGraphicsPixmapItem* pixmapItem(QGraphicsScene* scene) const { return m_items.value(scene); }
    /// Makes a picture for the scene, which the caller adds to it.
    QGraphicsPixmapItem* allocatePixmapItem(QGraphicsScene* scene);
    void deallocatePixmapItem(QGraphicsScene* scene);
    void storePixmapSettingsInNode(QGraphicsPixmapItem* item);

signals:
    /// The item goes, and is still whole.
    void ending(const HVNGNode* item);

private:
    void notify(HVNodes::Node* node, Event event) override;

    void drawFrame(QPainter* painter) const;
    void drawTerminals(QPainter* painter) const;
    void drawTerminal(QPainter* painter, HVNodes::Terminal* terminal, const QRectF& rect,
                      bool output) const;
    void drawPreview(QPainter* painter) const;
    void drawBottom(QPainter* painter) const;

    HVNodes::Node* m_node;
    const bool m_hasPreview;
    bool m_isSelected = false;
    bool m_showsTerminals = true;
    bool m_showsPreview = false;
    bool m_isPositionKnown = false;
    bool m_hasCustomColor = false;
    QColor m_customColor;
    HVNodes::Terminal* m_highlighted = nullptr;

    int m_height = 0;
    int m_terminalsHeight = 0;
    int m_previewHeight = 0;
    QList<QRectF> m_inputs; ///< the pictures of the terminals when they are folded out
    QList<QRectF> m_outputs;

    QMap<QGraphicsScene*, QGraphicsPixmapItem*> m_items;
};
