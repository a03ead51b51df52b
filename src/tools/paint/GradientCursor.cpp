#include "tools/paint/GradientCursor.h"

#include "style/HVStyleConfig.h"

#include <QPixmap>

QCursor GradientCursor::makeCursor(double)
{
    return QCursor(HVStyleConfig::instance()->value<QPixmap>("brush_cursor"));
}
