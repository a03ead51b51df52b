#pragma once

#include <QCursor>
#include <QObject>

/// Makes the cursor that the canvas shows for a tool, anew for every zoom. Emit updated() when the
/// cursor has to be rebuilt.
class CursorBuilder : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// The cursor at the canvas zoom factor `scale` (1.0 is 100 %).
    virtual QCursor makeCursor(double scale) = 0;
    void update() { emit updated(); }

signals:
    void updated();
};
