#pragma once

#include <QCursor>
#include <QGuiApplication>
#include <QWidget>

/// Makes the cursor that the canvas shows for a tool, anew for every zoom. Emit updated() when the
/// cursor has to be rebuilt.
class CursorBuilder : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// The cursor at the canvas zoom factor `scale` (1.0 is 100 %).
    virtual QCursor makeCursor(double scale) = 0;
    /// The same as it has to be over a widget: under X11 the pixels of a cursor are the screen's
    /// own, of which a doubled screen has two for each of the widget's.
    QCursor makeCursor(double scale, const QWidget* widget)
    {
        const bool isX11 = QGuiApplication::platformName() == "xcb";
        return isX11 ? makeFineCursor(scale, widget->devicePixelRatioF()) : makeCursor(scale);
    }
    void update() { emit updated(); }

signals:
    void updated();

protected:
    /// With `ratio` pixels for each that the picture takes up.
    static QPixmap enlarged(const QPixmap& picture, double ratio);
    /// As large on a screen that has `ratio` pixels for each of the widget's. Pictures are
    /// enlarged; what is drawn for the zoom can be drawn finer instead.
    virtual QCursor makeFineCursor(double scale, double ratio);
};
