#include "graph_editor/HVNGNode.h"

#include "hv_utils/hvu_paramcontainer.h"
#include "nodes/hvn_node.h"
#include "style/HVStyleValues.h"

#include <QGraphicsPixmapItem>
#include <QGraphicsScene>
#include <QGuiApplication>

#include <algorithm>

using namespace HVStyleValues;
using HVNodes::Node;
using HVNodes::Terminal;

namespace {

constexpr int WIDTH = 154;
constexpr int BAR = 19; ///< height of the title, and of the bar at the bottom
constexpr int ICON = 10;
constexpr int ROW = 14;
constexpr int FIRST_ROW = 26;
constexpr int PREVIEW_HEIGHT = 118;
constexpr QSize PREVIEW(136, 104);
constexpr int LABEL_WIDTH = 59;

void drawLine(QPainter* painter, const QString& key, int x1, int y1, int x2, int y2)
{
    painter->setPen(pen(key));
    painter->drawLine(x1, y1, x2, y2);
}

QFont nameFont()
{
    return HVStyleConfig::instance()->value<QFont>("HVNode.nameFont");
}

} // namespace

HVNGNode::HVNGNode(Node* node)
    : HVParam(node->paramContainer())
    , m_node(node)
    , m_hasPreview(node->getPreview(nullptr) >= 0)
{
    node->setViewItem(static_cast<HVParam*>(this));
    subscribe(node);
    calculateUI();
}

HVNGNode::~HVNGNode()
{
    emit ending(this);
    const QList<QGraphicsScene*> scenes = m_items.keys();
    for (QGraphicsScene* scene : scenes) deallocatePixmapItem(scene);
    if (of(m_node) == this) m_node->setViewItem(nullptr);
}

void HVNGNode::notify(Node* node, Event event)
{
    // The panel needs the node's parameters until its end.
    if (event == NodeRemoved && node == m_node) delete this;
}

HVNGNode* HVNGNode::of(const Node* node)
{
    return node ? static_cast<HVNGNode*>(static_cast<HVParam*>(node->viewItem())) : nullptr;
}

HVNGNode* HVNGNode::of(const QGraphicsItem* item)
{
    return item ? static_cast<HVNGNode*>(item->data(0).value<void*>()) : nullptr;
}

QList<Terminal*> HVNGNode::terminals(bool output) const
{
    QList<Terminal*> result;
    for (Terminal* terminal : m_node->terminals())
        if (output ? terminal->isOutput() : terminal->isInput()) result.append(terminal);
    return result;
}

bool HVNGNode::connected(bool output) const
{
    const QList<Terminal*> outputs = output ? terminals(true) : QList<Terminal*>();
    return std::any_of(outputs.begin(), outputs.end(),
                       [](const Terminal* terminal) { return terminal->numPeers() > 0; });
}

void HVNGNode::calculateUI()
{
    const int inputs = numberOfTerminals(false);
    const int outputs = numberOfTerminals(true);
    const int rows = std::max(inputs, outputs);
    const int terminalsHeight = rows > 1 ? ROW * rows + 17 : ICON * rows + 21;
    m_terminalsHeight = m_showsTerminals ? terminalsHeight : 0;
    m_previewHeight = m_showsPreview ? PREVIEW_HEIGHT : 0;
    m_height = BAR + m_terminalsHeight + m_previewHeight + BAR;

    const auto column = [](int count, int x) {
        QList<QRectF> rects;
        for (int i = 0; i < count; ++i) rects.append(QRectF(x, FIRST_ROW + ROW * i, ICON, ICON));
        return rects;
    };
    m_inputs = column(inputs, 6);
    m_outputs = column(outputs, WIDTH - 16);
}

void HVNGNode::updatePixmap(QGraphicsScene* scene)
{
    if (QGraphicsPixmapItem* item = pixmapItem(scene)) updatePixmap(item);
}

void HVNGNode::updatePixmap()
{
    for (QGraphicsPixmapItem* item : std::as_const(m_items)) updatePixmap(item);
}

void HVNGNode::updatePixmap(QGraphicsPixmapItem* item)
{
    const double ratio = qGuiApp->devicePixelRatio();
    QPixmap picture(QSize(WIDTH, m_height) * ratio);
    picture.setDevicePixelRatio(ratio);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    drawFrame(&painter);
    drawTerminals(&painter);
    if (m_showsPreview) drawPreview(&painter);
    drawBottom(&painter);
    painter.end();
    item->setZValue(m_isSelected ? 1 : 0);
    item->setPixmap(picture);
}

void HVNGNode::drawFrame(QPainter* painter) const
{
    constexpr int RADIUS = 5;
    const bool hasColor = m_hasCustomColor && m_customColor.isValid();
    painter->setBrush(hasColor ? m_customColor : color("HVNode.backgroundColor"));
    if (m_isSelected) {
        painter->setPen(pen("HVNode.borderPen"));
        drawRounded(painter, QRect(1, 1, WIDTH - 2, m_height - 2), RADIUS);
    } else {
        painter->setPen(Qt::NoPen);
        painter->setRenderHint(QPainter::Antialiasing);
        painter->drawRoundedRect(QRect(2, 1, WIDTH - 4, m_height - 2), RADIUS, RADIUS);
        painter->setRenderHint(QPainter::Antialiasing, false);
    }
    painter->setFont(nameFont());
    painter->setPen(color("HVNode.titleColor"));
    painter->drawText(QRect(20, 1, 100, BAR), Qt::AlignLeft | Qt::AlignVCenter,
                      m_node->displayName());
    drawLine(painter, "HVNode.borderPen2", 2, BAR - 1, WIDTH - 3, BAR - 1);
}

void HVNGNode::drawTerminals(QPainter* painter) const
{
    const QPixmap toggle =
        pixmap(m_showsTerminals ? "nodeTerminalsExpanded" : "nodeTerminalsNotExpanded");
    const int toggleLeft = WIDTH - sizeOf(toggle).width() - 12;
    painter->drawPixmap(toggleLeft, m_showsTerminals ? 6 : 4, toggle);
    if (!m_showsTerminals) return;

    const QString key = "HVNode.terminals";
    const int right = WIDTH - 3;
    const int bottom = BAR + m_terminalsHeight - 1;
    painter->fillRect(corners(2, BAR, right, bottom), color(key + ".backgroundColor"));
    drawLine(painter, key + ".borderLeftPen", 2, BAR, 2, bottom - 1);
    drawLine(painter, key + ".borderLeftPen2", 3, BAR, 3, bottom - 1);
    drawLine(painter, key + ".borderTopPen", 3, BAR, right, BAR);
    drawLine(painter, key + ".borderTopPen2", 4, BAR + 1, right, BAR + 1);
    drawLine(painter, key + ".borderRightPen2", right, BAR + 2, right, bottom - 1);
    drawLine(painter, key + ".borderBottomPen", 4, bottom - 1, right - 1, bottom - 1);
    drawLine(painter, key + ".borderBottomPen2", 2, bottom, right, bottom);

    QFont font = nameFont();
    font.setWeight(QFont::DemiBold);
    painter->setFont(font);
    painter->setPen(color(key + ".textColor"));
    for (int i = 0; i < m_inputs.size(); ++i)
        drawTerminal(painter, terminalAt(i, false), m_inputs[i], false);
    for (int i = 0; i < m_outputs.size(); ++i)
        drawTerminal(painter, terminalAt(i, true), m_outputs[i], true);
}

void HVNGNode::drawTerminal(QPainter* painter, Terminal* terminal, const QRectF& rect,
                            bool output) const
{
    const char* icon = terminal->numPeers() > 0    ? "nodeTerminalConnected"
                       : terminal == m_highlighted ? "nodeTerminalTempConnected"
                                                   : "nodeTerminalNotConnected";
    painter->drawPixmap(rect.topLeft(), pixmap(icon));
    // A name on both sides gets half of the card each.
    const int width = output || terminal->isOutput() ? LABEL_WIDTH : 2 * LABEL_WIDTH + 2;
    const int left = output ? int(rect.x()) - 2 - width : int(rect.right()) + 2;
    const QRect label(left, int(rect.y()) - 2, width, 12);
    const Qt::Alignment side = output ? Qt::AlignRight : Qt::AlignLeft;
    painter->drawText(label, side | Qt::AlignVCenter, terminal->name());
}

void HVNGNode::drawPreview(QPainter* painter) const
{
    const QString key = "HVNode.preview";
    const int top = BAR + m_terminalsHeight;
    const int bottom = top + m_previewHeight - 1;
    drawLine(painter, key + ".borderLeftPen", 2, top, 2, bottom);
    drawLine(painter, key + ".borderRightPen", WIDTH - 3, top, WIDTH - 3, bottom);
    drawLine(painter, key + ".borderBottomPen", 2, bottom, WIDTH - 3, bottom);
    painter->fillRect(corners(3, top, WIDTH - 4, bottom - 1),
                      gradient(key + ".backgroundGradient", 0, 4 * m_previewHeight / 3));

    QImage preview(PREVIEW, QImage::Format_ARGB32);
    preview.fill(Qt::transparent);
    m_node->getPreview(&preview);
    const int width = preview.width();
    const int height = preview.height();
    const int x = (WIDTH - width) / 2;
    const int y = top + (m_previewHeight - height) / 2 - 1;
    painter->setBrush(Qt::NoBrush);
    painter->setPen(pen(key + ".innerBorderPen"));
    painter->drawRect(x - 1, y - 1, width + 1, height + 1);
    painter->setPen(pen(key + ".innerBorderPen2"));
    painter->drawRect(x - 2, y - 2, width + 3, height + 3);
    painter->drawImage(x, y, preview);
}

void HVNGNode::drawBottom(QPainter* painter) const
{
    const QPixmap off = pixmap("nodeConnectionIndicatorOff");
    painter->drawPixmap(5, m_height - 17, off);
    painter->drawPixmap(WIDTH - sizeOf(off).width() - 5, m_height - 17,
                        connected(true) ? pixmap("nodeConnectionIndicatorOn") : off);
    if (!m_hasPreview) return;
    if (m_showsPreview)
        painter->drawPixmap(19, m_height - 15, pixmap("nodeTerminalsExpanded"));
    else
        painter->drawPixmap(21, m_height - 17, pixmap("nodePreviewNotExpanded"));
}

QRectF HVNGNode::rectForTerminal(QGraphicsScene* scene, Terminal* terminal) const
{
    const QGraphicsPixmapItem* item = pixmapItem(scene);
    for (const bool output : {false, true}) {
        const int index = int(terminals(output).indexOf(terminal));
        const QList<QRectF>& rects = output ? m_outputs : m_inputs;
        if (index < 0 || index >= rects.size() || !item) continue;
        const QRectF folded(output ? WIDTH - 15 : 5, m_height - 16, ICON, ICON);
        return item->mapRectToScene(m_showsTerminals ? rects[index] : folded);
    }
    return {};
}

Terminal* HVNGNode::terminalAtPos(QGraphicsScene* scene, const QPointF& point, bool output) const
{
    const QPointF place = pixmapItem(scene)->mapFromScene(point);
    const QPoint pixel(int(place.x()), int(place.y()));
    const QList<QRectF>& rects = output ? m_outputs : m_inputs;
    for (int i = 0; i < rects.size(); ++i)
        if (rects[i].contains(pixel)) return terminals(output).value(i);
    return nullptr;
}

bool HVNGNode::checkForUIActionAtPos(QGraphicsScene* scene, const QPointF& point)
{
    const QPointF place = pixmapItem(scene)->mapFromScene(point);
    const bool isAtPreview = place.y() > m_height - BAR && place.x() > 16 && place.x() < 35;
    if (place.y() < BAR && place.x() > 125)
        m_showsTerminals = !m_showsTerminals;
    else if (isAtPreview && m_hasPreview)
        m_showsPreview = !m_showsPreview;
    else
        return false;
    calculateUI();
    updatePixmap(scene);
    return true;
}

void HVNGNode::storePixmapSettingsInNode(QGraphicsPixmapItem* item)
{
    if (!item) return;
    QMap<QString, QVariant>& data = m_node->paramContainer()->auxData();
    if (item->scene()) {
        data["posX"] = item->x();
        data["posY"] = item->y();
        m_isPositionKnown = true;
    }
    data["hasCustomNodeColor"] = m_hasCustomColor;
    data["customNodeColor"] = m_customColor.name();
    data["previewIsExpanded"] = m_showsPreview;
    data["terminalsAreExpanded"] = m_showsTerminals;
}

QGraphicsPixmapItem* HVNGNode::allocatePixmapItem(QGraphicsScene* scene)
{
    auto* item = new QGraphicsPixmapItem;
    const QMap<QString, QVariant>& data = m_node->paramContainer()->auxData();
    const QPointF position(data.value("posX").toDouble(), data.value("posY").toDouble());
    m_isPositionKnown = data.contains("posX") && data.contains("posY") && qIsFinite(position.x()) &&
                        qIsFinite(position.y());
    if (m_isPositionKnown) item->setPos(position);
    m_hasCustomColor = data.value("hasCustomNodeColor", m_hasCustomColor).toBool();
    m_customColor = QColor(data.value("customNodeColor", m_customColor.name()).toString());
    m_showsPreview = data.value("previewIsExpanded", m_showsPreview).toBool();
    m_showsTerminals = data.value("terminalsAreExpanded", m_showsTerminals).toBool();
    calculateUI();
    m_items.insert(scene, item);
    item->setData(0, QVariant::fromValue<void*>(this));
    return item;
}

void HVNGNode::deallocatePixmapItem(QGraphicsScene* scene)
{
    QGraphicsPixmapItem* item = m_items.take(scene);
    storePixmapSettingsInNode(item);
    delete item;
}
