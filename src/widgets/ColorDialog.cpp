#include "widgets/ColorDialog.h"

#include <QEvent>

ColorDialog::ColorDialog(const QColor& initial, QWidget* parent)
    : QColorDialog(parent)
{
    setOptions(ShowAlphaChannel | DontUseNativeDialog);
    // Only now: before, the desktop's own dialog may take it, and this one begins with a clear
    // black.
    setCurrentColor(initial);
    for (QWidget* widget : findChildren<QWidget*>())
        if (QByteArray(widget->metaObject()->className()).endsWith("QColorPicker"))
            widget->installEventFilter(this);
}

/// The large field chooses hue and saturation only: from black every click would give black.
bool ColorDialog::eventFilter(QObject* watched, QEvent* event)
{
    const QColor color = currentColor();
    if (event->type() == QEvent::MouseButtonPress && color.value() == 0)
        setCurrentColor(QColor::fromHsv(0, 0, 255, color.alpha()));
    return QColorDialog::eventFilter(watched, event);
}
