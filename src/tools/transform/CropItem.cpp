#include "tools/transform/CropItem.h"

#include "hv_utils/hvu_stream.h"
#include "hv_utils/hvu_transform.h"
#include "style/HVStyleValues.h"
#include "vector/GenericVectorItemFactory.h"

#include <QPainter>
#include <QPainterPath>

static const GenericVectorItemFactory::Entry entry("CropItem", []() -> GenericVectorItem* {
    return new CropItem;
});

namespace {

constexpr QColor SHADE(128, 128, 128, 64);
constexpr QColor DARK(128, 128, 128);
constexpr QColor LIGHT(221, 221, 221, 64);

QPainterPath pathOf(const QRectF& rect)
{
    QPainterPath path;
    if (rect.isValid()) path.addRect(rect);
    return path;
}

void drawThirds(QPainter* painter, const QRect& rect)
{
    const int column = rect.width() / 3, row = rect.height() / 3;
    if (column == 0) return;
    for (int i = 1; i <= 2; ++i) {
        const int x = rect.left() + i * column, y = rect.top() + i * row;
        painter->setPen(DARK);
        painter->drawLine(x, rect.top(), x, rect.bottom());
        painter->drawLine(rect.left(), y, rect.right(), y);
        painter->setPen(LIGHT);
        painter->drawLine(x - 1, rect.top(), x - 1, rect.bottom());
        painter->drawLine(rect.left(), y + 1, rect.right(), y + 1);
    }
}

void drawControl(QPainter* painter, const QPoint& pos)
{
    painter->fillRect(QRect(pos - QPoint(2, 2), QSize(5, 5)), Qt::white);
    painter->fillRect(QRect(pos - QPoint(1, 1), QSize(3, 3)), Qt::black);
    painter->fillRect(QRect(pos, QSize(1, 1)), Qt::white);
}

} // namespace

CropItem::CropItem(QGraphicsItem* parent)
    : GenericVectorItem(parent)
    , m_centre(HVStyleValues::pixmap("transform_center"))
{
    setFlag(ItemSendsGeometryChanges);
}

void CropItem::setOuterRect(const QRect& rect)
{
    prepareGeometryChange();
    m_outer = rect;
}

void CropItem::setInnerRect(const QRect& rect)
{
    m_inner = rect.isValid() ? QRectF(rect) : QRectF();
    update();
}

void CropItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    if (!m_inner.isValid()) return;
    const QTransform toScreen = painter->worldTransform();
    const QRect rect = HVUtils::onWholePixels(toScreen.mapRect(m_inner));
    painter->save();
    painter->resetTransform();
    painter->fillPath(toScreen.map(pathOf(m_outer)) - toScreen.map(pathOf(m_inner)), SHADE);
    drawThirds(painter, rect);
    painter->setBrush(Qt::NoBrush);
    painter->setPen(DARK);
    painter->drawRect(rect.adjusted(0, 0, -1, -1));
    painter->setPen(LIGHT);
    painter->drawRect(rect.adjusted(1, 1, -2, -2));

    const QPoint centre((rect.left() + rect.right()) / 2, (rect.top() + rect.bottom()) / 2);
    if (!m_centre.isNull()) {
        const QSize size = m_centre.size() / m_centre.devicePixelRatio();
        painter->drawPixmap(centre - QPoint(size.width() / 2, size.height() / 2), m_centre);
    }
    for (int x : {rect.left(), centre.x(), rect.right()})
        for (int y : {rect.top(), centre.y(), rect.bottom()})
            if (QPoint(x, y) != centre) drawControl(painter, {x, y});
    painter->restore();
}

QString CropItem::classId() const
{
    return QStringLiteral("CropItem");
}

void CropItem::serialize(QDataStream& stream)
{
    stream << scenePos() << pen() << brush() << pathOf(m_outer) << pathOf(m_inner);
}

void CropItem::deserialize(QDataStream& stream)
{
    QPointF position;
    QPen pen;
    QBrush brush;
    stream >> position >> pen >> brush;
    const QRectF outer = HVUtils::readPath(stream).boundingRect();
    const QRectF inner = HVUtils::readPath(stream).boundingRect();
    prepareGeometryChange();
    setPen(pen);
    setBrush(brush);
    m_outer = outer;
    m_inner = inner;
}
