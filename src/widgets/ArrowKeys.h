#pragma once

#include <QKeyEvent>
#include <QPoint>

namespace ArrowKeys {

/// One step on the screen to where the arrow points, ten with Shift. Null for other keys.
inline QPoint step(const QKeyEvent& event)
{
    constexpr int FAR = 10;
    const int length = event.modifiers() & Qt::ShiftModifier ? FAR : 1;
    switch (event.key()) {
    case Qt::Key_Left:
        return {-length, 0};
    case Qt::Key_Right:
        return {length, 0};
    case Qt::Key_Up:
        return {0, -length};
    case Qt::Key_Down:
        return {0, length};
    default:
        return {};
    }
}

} // namespace ArrowKeys
