#pragma once

#include "hv_utils/hvu_parallel.h"
#include "imaging/Bitmap.h"

#include <QByteArray>
#include <QSize>

namespace imaging {

/// Where a pixel of the file lands in the upright picture: `first` plus x and y steps.
struct Placement
{
    qsizetype first = 0;
    qsizetype xStep = 1;
    qsizetype yStep = 0;
};

/// Size as stored; orientation as isTurned() explains.
Placement placement(int orientation, int width, int height);

/// Puts the rows of a file into its upright picture, in other threads, while the next ones are
/// decoded: fresh memory of a large picture takes as long to fill as a photo to decode.
class RowPlacer
{
public:
    RowPlacer(GFL_BITMAP* picture, const QSize& stored, int orientation);

    /// Whole rows of ARGB pixels, the first of them at `top` in the file.
    void place(const QByteArray& rows, int top);

private:
    quint8* m_target;
    int m_width;
    Placement m_placement;
    HVUtils::SideWork m_work;
};

} // namespace imaging
