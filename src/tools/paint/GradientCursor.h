#pragma once

#include "widgets/CursorBuilder.h"

/// A small cross for places that matter to the pixel.
class GradientCursor : public CursorBuilder
{
    Q_OBJECT

public:
    using CursorBuilder::CursorBuilder;

    QCursor makeCursor(double scale) override;
};
