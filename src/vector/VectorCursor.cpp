/*
 * Turns a selection state into a cursor: setState() keeps the number and calls update(), and
 * makeCursor() looks the picture up anew at each call.
 */
#include "vector/VectorCursor.h"

#include "style/HVStyleValues.h"

VectorCursor::VectorCursor(QObject* parent)
    : CursorBuilder(parent)
{
}

void VectorCursor::setState(int state)
{
    m_state = state;
    update();
}

QCursor VectorCursor::makeCursor(double)
{
    if (m_state != 1 && m_state != 2) return {};
    const QString key = m_state == 1 ? "cursor_selection" : "cursor_selection_add";
    return QCursor(HVStyleValues::pixmap(key));
}
