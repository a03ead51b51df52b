#include "widgets/StatusTip.h"

#include <QApplication>
#include <QCursor>
#include <QMainWindow>
#include <QStatusBar>
#include <QStatusTipEvent>
#include <QTimer>
#include <QToolTip>

void showStatusTip(const QString& text)
{
    QStatusTipEvent tip(text);
    if (QWidget* window = QApplication::activeWindow()) QApplication::sendEvent(window, &tip);
}

void hideStatusTip(const QString& text)
{
    const auto* window = qobject_cast<QMainWindow*>(QApplication::activeWindow());
    if (window && window->statusBar()->currentMessage() == text) showStatusTip(QString());
}

void showPointerTip(const QString& text)
{
    // The release of the button would hide it.
    constexpr int CLICK = 250;
    QTimer::singleShot(CLICK, qApp, [text] { QToolTip::showText(QCursor::pos(), text); });
}
