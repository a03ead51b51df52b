#include "imaging/Bitmap.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_parallel.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace imaging {

namespace {

int bitsPerPixel(int type)
{
    switch (type) {
    case BINARY:
        return 1;
    case GREY:
    case COLOR_MAPPED:
        return 8;
    case RGB:
    case BGR:
        return 24;
    default:
        return 32;
    }
}

} // namespace

void BitmapDeleter::operator()(GFL_BITMAP* bitmap) const
{
    std::free(bitmap->data);
    delete bitmap->colorMap;
    delete bitmap;
}

BitmapPointer allocate(int type, int width, int height, int linePadding)
{
    if (!HVUtils::isUsableImageSize({width, height})) return nullptr;
    BitmapPointer bitmap(new GFL_BITMAP);
    bitmap->type = quint16(type);
    bitmap->width = width;
    bitmap->height = height;
    const int bits = bitsPerPixel(type);
    const int bytes = (width * bits + 7) / 8;
    bitmap->bytesPerPixel = quint16((bits + 7) / 8);
    bitmap->bytesPerLine = (bytes + linePadding - 1) / linePadding * linePadding;
    if (type == COLOR_MAPPED) bitmap->colorMap = new GFL_COLORMAP;
    // Fresh zeroed pages cost nothing until a reader fills them.
    bitmap->data = static_cast<quint8*>(std::calloc(size_t(height), size_t(bitmap->bytesPerLine)));
    if (!bitmap->data) throw std::bad_alloc();
    return bitmap;
}

bool isOpaque(const GFL_BITMAP& bitmap)
{
    constexpr int BAND = 64;
    std::atomic<bool> opaque = true;
    HVUtils::inParallel((bitmap.height + BAND - 1) / BAND, [&](int band) {
        const int bottom = qMin((band + 1) * BAND, bitmap.height);
        for (int y = band * BAND; y < bottom && opaque; ++y) {
            const quint8* pixel = bitmap.row(y);
            quint8 alpha = 255;
            for (int x = 0; x < bitmap.width; ++x) alpha &= pixel[4 * x];
            if (alpha != 255) opaque = false;
        }
    });
    return opaque;
}

} // namespace imaging
