#include "tools/text/MovedTextCursor.h"

#include "style/HVStyleValues.h"

#include <QPixmap>

QCursor MovedTextCursor::makeCursor(double)
{
    return QCursor(HVStyleValues::pixmap("cursor_moved_text"));
}
