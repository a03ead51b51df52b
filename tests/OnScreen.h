#pragma once

#include <QCoreApplication>
#include <QScreen>
#include <QWidget>

#include <algorithm>

/// What the screen shows of a window once all that is due has been painted. On a fine screen these
/// are only its first pixels, as many as the window has units.
inline QImage onScreen(QWidget* window)
{
    QEvent paint(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(window, &paint);
    return window->screen()->grabWindow(window->winId()).toImage();
}

/// Whether the last change of a widget has been painted whole: all of it anew would look the same.
inline bool isPaintedWhole(QWidget* widget)
{
    const QImage seen = onScreen(widget->window());
    widget->update();
    const QImage anew = onScreen(widget->window());
    // Qt may round a smooth pixel in another way when it begins to paint elsewhere.
    const auto isSame = [](uchar a, uchar b) { return std::abs(a - b) <= 1; };
    return std::equal(seen.constBits(), seen.constBits() + seen.sizeInBytes(), anew.constBits(),
                      isSame);
}
