#include "graph_editor/HVNGNodeConnection.h"

#include "graph_editor/ConnectingLineItem.h"
#include "nodes/hvn_node.h"
#include "style/HVStyleValues.h"

#include <QGraphicsScene>
#include <QGraphicsView>

using HVNodes::Terminal;

HVNGNodeConnection::HVNGNodeConnection(QGraphicsScene* scene, HVNGNode* node, Terminal* terminal)
    : m_scene(scene)
    , m_line(new ConnectingLineItem)
    , m_sourceNode(node)
    , m_sourceTerminal(terminal)
    , m_sourceRect(node->rectForTerminal(scene, terminal))
{
    m_line->setZValue(1);
    showLine();
    node->setHighlightedTerminal(terminal);
}

HVNGNodeConnection::~HVNGNodeConnection() = default;

QGraphicsItem* HVNGNodeConnection::lineItem() const
{
    return m_line.get();
}

void HVNGNodeConnection::showLine()
{
    if (!m_line->scene()) m_scene->addItem(m_line.get());
}

void HVNGNodeConnection::hideLine()
{
    if (m_line->scene()) m_line->scene()->removeItem(m_line.get());
}

bool HVNGNodeConnection::touches(const HVNGNode* node) const
{
    return m_sourceNode == node || m_destinationNode == node;
}

bool HVNGNodeConnection::touches(const Terminal* terminal) const
{
    return m_sourceTerminal == terminal || m_destinationTerminal == terminal;
}

bool HVNGNodeConnection::canConnect(const Terminal* terminal) const
{
    return terminal && ((m_sourceTerminal->outputKinds() & terminal->inputKinds()) ||
                        (m_sourceTerminal->inputKinds() & terminal->outputKinds()));
}

void HVNGNodeConnection::setDestination(HVNGNode* node, Terminal* terminal)
{
    if (m_destinationNode && m_destinationNode != node) finish(m_destinationNode);
    const bool fits = node && canConnect(terminal);
    m_destinationNode = node;
    m_destinationTerminal = fits ? terminal : nullptr;
    m_isConnected = false;
    if (!fits) return;
    node->setHighlightedTerminal(terminal);
    m_destinationRect = node->rectForTerminal(m_scene, terminal);
}

void HVNGNodeConnection::setConnectedDestination(HVNGNode* node, Terminal* terminal)
{
    m_isConnected = node && terminal;
    m_destinationNode = node;
    m_destinationTerminal = m_isConnected ? terminal : nullptr;
    if (m_isConnected) m_destinationRect = node->rectForTerminal(m_scene, terminal);
}

/// Draws a node without the terminal that was highlighted.
void HVNGNodeConnection::finish(HVNGNode* node)
{
    if (!node) return;
    node->setHighlightedTerminal(nullptr);
    node->calculateUI(); // connections may bring terminals
    node->updatePixmap(m_scene);
}

bool HVNGNodeConnection::connect()
{
    const bool isSwapped = !m_sourceTerminal->isOutput();
    if (isSwapped) {
        m_sourceNode.swap(m_destinationNode);
        std::swap(m_sourceTerminal, m_destinationTerminal);
    }
    m_isConnected = m_sourceTerminal && m_sourceTerminal->connect(m_destinationTerminal) >= 0;
    finish(m_sourceNode);
    finish(m_destinationNode);
    if (isSwapped) update();
    return m_isConnected;
}

void HVNGNodeConnection::disconnect()
{
    if (m_sourceTerminal && m_destinationTerminal)
        m_sourceTerminal->disconnect(m_destinationTerminal);
    m_isConnected = false;
    finish(m_sourceNode);
    finish(m_destinationNode);
}

void HVNGNodeConnection::update()
{
    if (m_sourceNode) m_sourceRect = m_sourceNode->rectForTerminal(m_scene, m_sourceTerminal);
    if (m_destinationNode && m_destinationTerminal)
        m_destinationRect = m_destinationNode->rectForTerminal(m_scene, m_destinationTerminal);
    previewTo({0, 0});
}

void HVNGNodeConnection::previewTo(const QPointF& point)
{
    // Lines keep clear of the terminals' pictures.
    const auto leftOf = [](const QRectF& rect) { return QPointF(rect.x() - 6, rect.center().y()); };
    const auto rightOf = [](const QRectF& rect) {
        return QPointF(rect.right() + 4, rect.center().y());
    };
    const bool isFromInput = m_sourceTerminal->isInput();
    const QPointF begin = isFromInput ? leftOf(m_sourceRect) : rightOf(m_sourceRect);
    QPointF end = point;
    if (m_isExternal) {
        const QList<QGraphicsView*> views = m_scene->views();
        const QRectF shown = views.isEmpty() ? m_scene->sceneRect() : views.first()->sceneRect();
        end = QPointF(isFromInput ? 0 : shown.right() - 4, begin.y());
    } else if (m_destinationNode && m_destinationTerminal) {
        end = isFromInput ? rightOf(m_destinationRect) : leftOf(m_destinationRect);
    }

    constexpr double ARROW_LENGTH = 8;
    const QPen pen = HVStyleValues::pen("HVNodeConnection.connectionPen");
    ConnectingLine line(begin, end, false, true);
    line.setTopBottom(false);
    line.setPenLine(pen);
    line.setPenArrow(pen);
    line.setArrowLength(ARROW_LENGTH);
    ConnectingLine::setAntialiasing(true);
    m_line->setConnectingLine(line);
    m_line->update();
}
