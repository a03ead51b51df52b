#pragma once

#include <QEvent>

class VectorPoint;

/// What a VectorPoint tells its scene.
class VectorPointEvent : public QEvent
{
public:
    static constexpr Type MainPressed = Type(1010);
    static constexpr Type PressedBeside = Type(1011);
    static constexpr Type Entered = Type(1012);
    static constexpr Type Left = Type(1013);

    VectorPointEvent(Type type, VectorPoint* point)
        : QEvent(type)
        , m_point(point)
    {
    }

    VectorPoint* point() const { return m_point; }
    void setPoint(VectorPoint* point) { m_point = point; }

private:
    VectorPoint* m_point;
};
