/*
 * Finds the box around the pixels of an image whose alpha exceeds a threshold, and crops to it
 * with a margin of one pixel. Empty rows are stripped from top and bottom first, then the rows
 * between narrow down the left and right edges.
 */
#include "hv_utils/AutoCrop.h"

#include <algorithm>

namespace {

/// Looks for pixels whose alpha exceeds a threshold, a block at a time, since long empty stretches
/// are the rule.
class AlphaSearch
{
public:
    explicit AlphaSearch(int threshold)
        : m_threshold(threshold)
    {
    }

    /// The first such pixel from `first` on, before `end`; `end` when there is none.
    int forward(const QRgb* row, int first, int end) const
    {
        while (first + BLOCK <= end && !anyIn(row + first, BLOCK)) first += BLOCK;
        while (first < end && qAlpha(row[first]) <= m_threshold) ++first;
        // With the first hit at 70, the block 0 to 63 is skipped and single steps lead from 64 to
        // 70.
        return first;
    }
    /// The last such pixel before `end`, not before `first`; `first` - 1 when there is none.
    int backward(const QRgb* row, int first, int end) const
    {
        while (end - BLOCK >= first && !anyIn(row + end - BLOCK, BLOCK)) end -= BLOCK;
        while (end > first && qAlpha(row[end - 1]) <= m_threshold) --end;
        return end - 1;
    }

private:
    static constexpr int BLOCK = 64;

    bool anyIn(const QRgb* pixels, int count) const
    {
        // Looks at the whole block without leaving early, a form of loop that compilers can
        // vectorise.
        int found = 0;
        for (int i = 0; i < count; ++i) found |= int(pixels[i] >> 24) > m_threshold;
        return found;
    }

    int m_threshold;
};

} // namespace

QRect AutoCrop::boxOfPixels(const QImage& source, int threshold)
{
    if (source.isNull()) return {};
    // Without an alpha channel every pixel counts as 255, which exceeds any lower threshold.
    if (!source.hasAlphaChannel()) return threshold < 255 ? source.rect() : QRect();
    const bool direct = source.format() == QImage::Format_ARGB32 ||
                        source.format() == QImage::Format_ARGB32_Premultiplied;
    // Rows are read as QRgb, so pixels must have 32 bits with alpha on top.
    const QImage image = direct ? source : source.convertToFormat(QImage::Format_ARGB32);
    const auto row = [&image](int y) {
        return reinterpret_cast<const QRgb*>(image.constScanLine(y));
    };
    const int width = image.width();
    const int height = image.height();
    const AlphaSearch search(threshold);

    int top = 0;
    while (top < height && search.forward(row(top), 0, width) == width) ++top;
    if (top == height) return {};
    // Needs no lower bound: the row at `top` has a hit and stops the loop.
    int bottom = height - 1;
    while (search.forward(row(bottom), 0, width) == width) --bottom;

    int left = width;
    int right = -1;
    for (int y = top; y <= bottom; ++y) {
        // Searches only outside the edges found so far. With left at 40, a hit at 25 moves it; a
        // row without one returns 40 again, and `right` likewise keeps its value.
        left = search.forward(row(y), 0, left);
        right = search.backward(row(y), right + 1, width);
    }
    return {QPoint(left, top), QPoint(right, bottom)};
}

QRect AutoCrop::calculateCropFromAlpha(const QImage& image, int threshold)
{
    if (image.isNull()) return {};
    const QRect box = boxOfPixels(image, threshold);
    // An image without hits still yields one pixel, so that the crop is not empty. At the border
    // the margin is cut off.
    return box.isNull() ? QRect(0, 0, 1, 1) : box.adjusted(-1, -1, 1, 1) & image.rect();
}

QImage AutoCrop::croppedFromAlpha(const QImage& image, int threshold)
{
    return image.isNull() ? image : image.copy(calculateCropFromAlpha(image, threshold));
}
