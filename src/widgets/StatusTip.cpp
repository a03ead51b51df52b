#include "widgets/StatusTip.h"

#include <QApplication>
#include <QCursor>
#include <QStatusTipEvent>
#include <QTimer>
#include <QToolTip>

void showStatusTip(const QString& text)
{
    QStatusTipEvent tip(text);
    if (QWidget* window = QApplication::activeWindow()) QApplication::sendEvent(window, &tip);
}

void showPointerTip(const QString& text)
{
    // The release of the button would hide it.
    constexpr int CLICK = 250;
    QTimer::singleShot(CLICK, qApp, [text] { QToolTip::showText(QCursor::pos(), text); });
}
