#pragma once

#include <QImage>

#include <functional>

namespace HVUtils {

/// Null when there is no memory for it.
QImage transparentImage(const QSize& size);

/// Has a part of a picture drawn in bands of rows, on all cores. A band is a picture of its own
/// that shares the target's memory; `top` is where it begins, counted from the top of the area.
void drawInBands(QImage* target, const QRect& area, int bandHeight,
                 const std::function<void(QImage* band, int top)>& draw);

} // namespace HVUtils
