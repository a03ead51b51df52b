#pragma once

#include "widgets/CursorBuilder.h"

/// What the pointer of the guides tool says: whether there is a guide to grab.
class GuidesCursor : public CursorBuilder
{
    Q_OBJECT

public:
    enum Mode { Normal, OverGuide, MovingGuide };

    using CursorBuilder::CursorBuilder;
    using CursorBuilder::makeCursor;

    void setMode(Mode mode);
    QCursor makeCursor(double scale) override;

private:
    Mode m_mode = Normal;
};
