#include "tools/paint/GradientCursor.h"

#include "style/HVStyleValues.h"

#include <QPixmap>

QCursor GradientCursor::makeCursor(double)
{
    return QCursor(HVStyleValues::pixmap("brush_cursor"));
}
