#pragma once

#include "widgets/CursorBuilder.h"

/// The arrow tool's cursor: it tells whether the pointer is over the shape, or drags it.
class ArrowCursor : public CursorBuilder
{
    Q_OBJECT

public:
    enum State { Elsewhere, OverShape, Moving };

    using CursorBuilder::CursorBuilder;

    State state() const { return m_state; }
    void setState(State state);
    QCursor makeCursor(double scale) override;

private:
    State m_state = Elsewhere;
};
