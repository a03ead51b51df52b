#pragma once

#include <QList>

/// One slot on an axis of a layout: what it asks for, and the place that kdGeomCalc() gives it.
struct KDLayoutStruct
{
    /// The largest size of a layout; sums are cut to it.
    static constexpr int MAXIMUM = 524287;

    int stretch = 0;
    int sizeHint = 0;
    int maximumSize = MAXIMUM;
    int minimumSize = 0;
    bool expansive = false;
    bool empty = true; ///< has no spacing after it
    int spacing = 0;   ///< after the slot

    bool done = false;
    int pos = 0;
    int size = 0;

    void init(int stretchFactor = 0, int minimum = 0);
    /// Slots that stretch start from their minimum.
    int smartSizeHint() const { return stretch > 0 ? minimumSize : sizeHint; }
    bool wantsToGrow() const { return expansive || stretch > 0; }
};

/// Shares `space` pixels, beginning at `pos`, among `count` slots from `start` on. A `spacer` of 0
/// or more stands in for the spacing of every slot.
void kdGeomCalc(QList<KDLayoutStruct>& chain, int start, int count, int pos, int space, int spacer);
