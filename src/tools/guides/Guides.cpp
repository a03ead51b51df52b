#include "tools/guides/Guides.h"

#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "tools/PaintMouseEvent.h"
#include "tools/guides/VectorPaintTargetPrivate.h"

#include <QDebug>

Guides::Guides(VectorPaintTargetPrivate* target)
{
    setSceneTarget(target);
}

Guides::~Guides()
{
    qDeleteAll(m_guides);
}

void Guides::setSceneTarget(VectorPaintTargetPrivate* target)
{
    if (!target) return;
    m_target = target;
    connect(target, &VectorPaintTargetPrivate::changed, this, &Guides::serialize);
}

// The list

void Guides::add(GuideItem* guide)
{
    guide->setColor(m_color);
    guide->setViewScale(viewScale());
    m_guides.append(guide);
    if (m_target && m_visible) m_target->addGenericItem(guide);
}

void Guides::remove(GuideItem* guide)
{
    m_guides.removeOne(guide);
    if (m_current == guide) m_current = nullptr;
    if (m_target && m_visible) m_target->removeGenericItem(guide);
    delete guide;
}

int Guides::lengthOf(Qt::Orientation orientation) const
{
    if (!m_target) return 0;
    const QRectF rect = m_target->sceneRect();
    return int(orientation == Qt::Horizontal ? rect.width() : rect.height());
}

void Guides::addGuide(const QPoint& point, Qt::Orientation orientation)
{
    add(new GuideItem(point, lengthOf(orientation) + GuideItem::MAX_SPREAD, orientation));
}

GuideItem* Guides::dragged() const
{
    if (m_current) return m_current;
    for (GuideItem* guide : m_guides)
        if (guide->scene() && guide->scene()->mouseGrabberItem() == guide) return guide;
    return nullptr;
}

void Guides::removeGuidesOffScene()
{
    const QList<GuideItem*> guides = m_guides;
    for (GuideItem* guide : guides) {
        if (guide->isValid()) continue;
        remove(guide);
        qDebug() << "guide removed !";
    }
}

void Guides::clear()
{
    while (!m_guides.isEmpty()) remove(m_guides.last());
}

void Guides::processCreating(QPoint pos, Qt::Orientation orientation)
{
    if (!m_current) {
        m_current = new GuideItem(pos, lengthOf(orientation), orientation);
        add(m_current);
    } else {
        m_current->setPos(pos);
    }
}

void Guides::endCreating(QPoint)
{
    GuideItem* guide = std::exchange(m_current, nullptr);
    if (guide && !guide->isValid()) remove(guide);
}

Guides::Places Guides::places() const
{
    Places places;
    for (const GuideItem* guide : m_guides)
        places.append({HVUtils::toPoint4(guide->scenePos()), guide->orientation()});
    return places;
}

void Guides::setPlaces(const Places& places)
{
    clear();
    for (const auto& [point, orientation] : places) addGuide(point, orientation);
    serialize();
}

Guides::Places Guides::moved(const Places& places, const QTransform& way)
{
    const bool turns = way.m11() == 0 && way.m22() == 0;
    Places result;
    for (const auto& [point, orientation] : places) {
        const bool isHorizontal = (orientation == Qt::Horizontal) != turns;
        // A guide lies on a row or column of pixels.
        const QPointF middle = way.map(QPointF(point) + QPointF(0.5, 0.5));
        const QPoint there(int(std::floor(middle.x())), int(std::floor(middle.y())));
        result.append({isHorizontal ? QPoint(0, there.y()) : QPoint(there.x(), 0),
                       isHorizontal ? Qt::Horizontal : Qt::Vertical});
    }
    return result;
}

// Looks

void Guides::show()
{
    if (std::exchange(m_visible, true) || !m_target) return;
    for (GuideItem* guide : std::as_const(m_guides)) m_target->addGenericItem(guide);
}

void Guides::hide()
{
    if (!std::exchange(m_visible, false) || !m_target) return;
    for (GuideItem* guide : std::as_const(m_guides)) m_target->removeGenericItem(guide);
}

void Guides::setVisible(bool visible)
{
    visible ? show() : hide();
}

void Guides::setColor(QColor color)
{
    m_color = color;
    for (GuideItem* guide : std::as_const(m_guides)) guide->setColor(color);
}

void Guides::setViewScale(double scale)
{
    SnapFilter::setViewScale(scale);
    for (GuideItem* guide : std::as_const(m_guides)) guide->setViewScale(scale);
}

// Snapping

PaintMouseEvent Guides::filteredEvent(const PaintMouseEvent& event)
{
    PaintMouseEvent result = event;
    if (!m_target) return result;
    const GuideItem* inHand = dragged();
    for (const GuideItem* guide : std::as_const(m_guides)) {
        // A guide that held on to its own hand could only be moved by leaps.
        if (guide == inHand) continue;
        if (GuideItem::distanseToGuideline(guide, result.overlayPos()) < snapDistance())
            result.moveOnto(guide->orientation(), guide->scenePos(),
                            m_target->sceneRect().bottomRight());
    }
    return result;
}

// State

QByteArray Guides::serialize()
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << qint32(m_guides.size());
    for (GuideItem* guide : std::as_const(m_guides)) guide->serialize(stream);
    stream << m_offsetSnapping << m_visible << isOn() << m_color;
    emit serialized(bytes);
    return bytes;
}

void Guides::deserialize(QByteArray bytes)
{
    HVUtils::InStream stream(bytes);
    qint32 count = 0;
    stream >> count;
    std::vector<std::unique_ptr<GuideItem>> guides;
    for (qint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        guides.push_back(std::make_unique<GuideItem>(QPoint(), 0, Qt::Horizontal));
        guides.back()->deserialize(stream);
    }
    double offsetSnapping = 0;
    bool visible = true, snapping = true;
    QColor color;
    stream >> offsetSnapping >> visible >> snapping >> color;
    if (stream.status() != QDataStream::Ok) return;

    clear();
    setVisible(visible);
    for (auto& guide : guides) add(guide.release());
    m_offsetSnapping = offsetSnapping;
    m_color = color;
    setState(snapping);
}
