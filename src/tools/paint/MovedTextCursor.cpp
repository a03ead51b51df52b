#include "tools/paint/MovedTextCursor.h"

#include "style/HVStyleConfig.h"

#include <QPixmap>

QCursor MovedTextCursor::makeCursor(double)
{
    return QCursor(HVStyleConfig::instance()->value<QPixmap>("cursor_moved_text"));
}
