#include "tools/view/PickerCursorBuilder.h"

#include "style/HVStyleValues.h"

void PickerCursorBuilder::setPixmap(const QPixmap& pixmap)
{
    m_cursor = QCursor(pixmap, 0, HVStyleValues::sizeOf(pixmap).height() - 1);
    update();
}
