/*
 * Shows the state that ArrowTool sets as a cursor, and calls update() only when that state
 * changes.
 */
#include "tools/shapes/ArrowCursor.h"

#include "style/HVStyleValues.h"
#include "widgets/DefaultCursor.h"

void ArrowCursor::setState(State state)
{
    if (std::exchange(m_state, state) != state) update();
}

QCursor ArrowCursor::makeCursor(double scale)
{
    if (m_state == Elsewhere) return DefaultCursor(nullptr).makeCursor(scale);
    const QString picture = m_state == Moving ? "move_object" : "over_object";
    // With -1, -1 the hot spot is the centre.
    return QCursor(HVStyleValues::pixmap(picture), -1, -1);
}
