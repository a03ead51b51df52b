#pragma once

#include <QCursor>
#include <QObject>

/// Makes the cursor that a tool shows over the canvas. Whoever shows it asks again after updated().
class CursorBuilder : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// The cursor at this zoom factor of the canvas; 1.0 is 100 %.
    virtual QCursor makeCursor(double scale) = 0;
    void update() { emit updated(); }

signals:
    void updated();
};
