#include "tools/view/PickerCursorBuilder.h"

#include <QPixmap>

void PickerCursorBuilder::setPixmap(const QPixmap& pixmap)
{
    m_cursor = QCursor(pixmap, 0, int(pixmap.deviceIndependentSize().height()) - 1);
    update();
}
