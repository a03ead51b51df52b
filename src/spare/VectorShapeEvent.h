#pragma once

#include <QEvent>

class VectorShape;

/// What a VectorShape tells its scene.
class VectorShapeEvent : public QEvent
{
public:
    static constexpr Type Activated = Type(1001);
    static constexpr Type Deactivated = Type(1002);
    /// A join was dropped: the shape has too few points.
    static constexpr Type JoinRefused = Type(1003);
    static constexpr Type OverSegment = Type(1004);
    static constexpr Type Elsewhere = Type(1005);

    VectorShapeEvent(Type type, VectorShape* shape)
        : QEvent(type)
        , m_shape(shape)
    {
    }

    VectorShape* shape() const { return m_shape; }
    void setShape(VectorShape* shape) { m_shape = shape; }

private:
    VectorShape* m_shape;
};
