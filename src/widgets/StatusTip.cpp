#include "widgets/StatusTip.h"

#include <QApplication>
#include <QStatusTipEvent>

void showStatusTip(const QString& text)
{
    QStatusTipEvent tip(text);
    if (QWidget* window = QApplication::activeWindow()) QApplication::sendEvent(window, &tip);
}
