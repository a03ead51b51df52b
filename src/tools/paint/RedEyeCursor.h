#pragma once

#include "tools/paint/GradientCursor.h"

/// The cross, which also knows the zoom, so that frames are as wide as a pixel of the screen.
class RedEyeCursor : public GradientCursor
{
    Q_OBJECT

public:
    using GradientCursor::GradientCursor;

    QCursor makeCursor(double scale) override
    {
        m_scale = scale;
        return GradientCursor::makeCursor(scale);
    }
    /// In pixels of the document.
    int lineWidth() const { return std::max(int(std::ceil(1 / m_scale)), 1); }

private:
    double m_scale = 1;
};
