#include "tools/guides/GuidesCursor.h"

#include "style/HVStyleValues.h"

void GuidesCursor::setMode(Mode mode)
{
    if (std::exchange(m_mode, mode) != mode) update();
}

QCursor GuidesCursor::makeCursor(double)
{
    if (m_mode == Normal) return Qt::ArrowCursor;
    return QCursor(HVStyleValues::pixmap(m_mode == MovingGuide ? "move_pivot" : "over_pivot"));
}
