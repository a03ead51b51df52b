#pragma once

#include "kyx_nodes/hvkn_input.h"

#include <QSize>

namespace HVKYXNodes {

/// What readAround() gives beyond the image: black, and no sample has this alpha.
constexpr unsigned int OUTSIDE = 0xFF000000;

/// The samples of any number of pixels from `start` to the right, some of which may lie outside.
inline void readAround(const Input3D& input, const QSize& image, const QPoint& start, int count,
                       unsigned int* row)
{
    const bool exists = start.y() >= 0 && start.y() < image.height();
    const int left = exists ? std::clamp(-start.x(), 0, count) : count;
    const int right = std::clamp(image.width() - start.x(), left, count);
    std::fill(row, row + left, OUTSIDE);
    for (int i = left; i < right; i += ROW_LENGTH)
        input.row({start.x() + i, start.y()}, std::min(ROW_LENGTH, right - i), row + i);
    std::fill(row + right, row + count, OUTSIDE);
}

/// The same for greys, whose image repeats beyond its edges.
inline void readAround(const Input1D& input, const QSize& image, const QPoint& start, int count,
                       unsigned char* row)
{
    const auto wrapped = [](int place, int extent) { return (place % extent + extent) % extent; };
    const int y = wrapped(start.y(), image.height());
    for (int i = 0; i < count;) {
        const int x = wrapped(start.x() + i, image.width());
        const int length = std::min({ROW_LENGTH, count - i, image.width() - x});
        input.row({x, y}, length, row + i);
        i += length;
    }
}

} // namespace HVKYXNodes
