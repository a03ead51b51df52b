#pragma once

#include "widgets/CursorBuilder.h"

#include <QImage>
#include <QPen>

/// Shows the pen's footprint as an outline, at the canvas's zoom.
class PenCursorBuilder : public CursorBuilder
{
    Q_OBJECT

public:
    using CursorBuilder::CursorBuilder;

    void setPen(const QPen& pen) { m_pen = pen; }
    QCursor makeCursor(double scale) override;
    QImage createCursor(double scale, double ratio = 1) const;

protected:
    QCursor makeFineCursor(double scale, double ratio) override;

private:
    QPen m_pen;
};
