#pragma once

#include <QtGlobal>

#include <memory>

/// Colours of a palette picture, indexed by the pixel's value.
struct GFL_COLORMAP
{
    quint8 red[256] = {};
    quint8 green[256] = {};
    quint8 blue[256] = {};
};

/// A picture as the imaging layer handles it: rows top first, bytes as `type` says. The offset is
/// the picture's place inside a layered file.
struct GFL_BITMAP
{
    quint16 type = 0;
    int width = 0;
    int height = 0;
    int bytesPerLine = 0;
    quint16 bytesPerPixel = 0;
    int xOffset = 0;
    int yOffset = 0;
    GFL_COLORMAP* colorMap = nullptr;
    quint8* data = nullptr;

    quint8* row(int y) const { return data + qsizetype(y) * bytesPerLine; }
};

namespace imaging {

/// What a pixel's bytes are, in their order. One-bit rows hold eight pixels a byte, the leftmost in
/// the highest bit.
enum BitmapType : quint16 {
    BINARY = 1,
    GREY = 2,
    COLOR_MAPPED = 4,
    RGB = 16,
    RGBA = 32,
    BGR = 64,
    ABGR = 128,
    BGRA = 256,
    ARGB = 512,
    CMYK = 1024
};

struct BitmapDeleter
{
    void operator()(GFL_BITMAP* bitmap) const;
};
using BitmapPointer = std::unique_ptr<GFL_BITMAP, BitmapDeleter>;

/// A bitmap filled with zeroes, its rows padded to a multiple of `linePadding` bytes; null when it
/// is empty or larger than this machine can hold. Throws std::bad_alloc.
BitmapPointer allocate(int type, int width, int height, int linePadding);

/// For ARGB bitmaps.
bool isOpaque(const GFL_BITMAP& bitmap);

} // namespace imaging
