#pragma once

#include <QDataStream>
#include <QPointF>

/// A smooth node of a bezier outline: a point and two handles, always opposite to each other on one
/// straight line through it.
class PointNode
{
public:
    PointNode() = default;
    /// `k` is the handle line's change of x for each unit of y.
    PointNode(const QPointF& main, double inLength, double outLength, double k);

    QPointF main() const { return m_main; }
    double inLength() const { return m_inLength; }
    double outLength() const { return m_outLength; }
    double k() const { return m_k; }
    /// Whether the out handle lies on the side of growing y.
    bool isRotate() const { return m_rotate; }

    /// The handles move along.
    void setMain(const QPointF& point) { m_main = point; }
    void setInLength(double length) { m_inLength = length; }
    void setOutLength(double length) { m_outLength = length; }
    void setK(double k) { m_k = k; }
    void setRotate(bool rotate) { m_rotate = rotate; }

    QPointF inPoint() const;
    QPointF outPoint() const;
    /// The other handle swings to the opposite side and keeps its length.
    void setInPoint(const QPointF& point);
    void setOutPoint(const QPointF& point);
    /// The way of this length along the handle line.
    QPointF getPoint(double distance) const;

private:
    friend QDataStream& operator<<(QDataStream& stream, const PointNode& node);
    friend QDataStream& operator>>(QDataStream& stream, PointNode& node);

    QPointF m_main;
    double m_inLength = 0;
    double m_outLength = 0;
    double m_k = 0;
    bool m_rotate = false;
};

QDataStream& operator<<(QDataStream& stream, const PointNode& node);
QDataStream& operator>>(QDataStream& stream, PointNode& node);
