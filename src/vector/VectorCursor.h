#pragma once

#include "widgets/CursorBuilder.h"

/// The cursors of point selection in an overlay: 1 selects, 2 adds to the selection, any other
/// state is the arrow.
class VectorCursor : public CursorBuilder
{
    Q_OBJECT

public:
    explicit VectorCursor(QObject* parent);

    int state() const { return m_state; }
    void setState(int state);
    QCursor makeCursor(double scale) override;

private:
    int m_state = 0;
};
