#include "spare/PointNode.h"

#include "hv_utils/hvu_points.h"

#include <cmath>

namespace {

/// The slope of level handles, whose x has no change of y to be measured against.
constexpr double LEVEL = 9999999999;

} // namespace

PointNode::PointNode(const QPointF& main, double inLength, double outLength, double k)
    : m_main(main)
    , m_inLength(inLength)
    , m_outLength(outLength)
    , m_k(k)
{
}

QPointF PointNode::getPoint(double distance) const
{
    const double slant = std::sqrt(m_k * m_k + 1);
    return {m_k * distance / slant, distance / slant};
}

QPointF PointNode::outPoint() const
{
    return m_main + getPoint(m_rotate ? m_outLength : -m_outLength);
}

QPointF PointNode::inPoint() const
{
    return m_main + getPoint(m_rotate ? -m_inLength : m_inLength);
}

void PointNode::setOutPoint(const QPointF& point)
{
    const QPointF way = m_main - point;
    m_rotate = way.y() < 0;
    m_k = way.y() != 0 ? way.x() / way.y() : way.x() <= 0 ? -LEVEL : LEVEL;
    m_outLength = HVUtils::distance(m_main, point);
}

void PointNode::setInPoint(const QPointF& point)
{
    const QPointF way = m_main - point;
    m_rotate = way.y() > 0;
    m_k = way.y() != 0 ? way.x() / way.y() : way.x() <= 0 ? LEVEL : -LEVEL;
    m_inLength = HVUtils::distance(m_main, point);
}

QDataStream& operator<<(QDataStream& stream, const PointNode& node)
{
    return stream << node.m_main.x() << node.m_main.y() << node.m_inLength << node.m_outLength
                  << node.m_k << node.m_rotate;
}

QDataStream& operator>>(QDataStream& stream, PointNode& node)
{
    return stream >> node.m_main.rx() >> node.m_main.ry() >> node.m_inLength >> node.m_outLength >>
           node.m_k >> node.m_rotate;
}
