#pragma once

#include "widgets/CursorBuilder.h"

/// Tells that a text is written by keys and moved by the mouse.
class MovedTextCursor : public CursorBuilder
{
    Q_OBJECT

public:
    using CursorBuilder::CursorBuilder;

    QCursor makeCursor(double scale) override;
};
