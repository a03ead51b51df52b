#include "codecs/GifWriter.h"

#include "codecs/Palette.h"

#include <gif_lib.h>

using namespace imaging;

namespace {

/// Gives each pixel a colour of the palette and what that is off to the pixels around it, so that
/// slopes stay smooth.
class Dither
{
public:
    Dither(const GFL_BITMAP& bitmap, Palette* palette, int clear)
        : m_bitmap(bitmap)
        , m_palette(palette)
        , m_clear(clear)
        , m_here(size_t(bitmap.width) + 2)
        , m_below(size_t(bitmap.width) + 2)
    {
    }

    /// Rows come from the top down.
    void convertRow(int y, std::vector<GifPixelType>* indices)
    {
        std::swap(m_here, m_below);
        std::fill(m_below.begin(), m_below.end(), Error());
        // Every other row runs back: errors that always wander to the right would draw patterns.
        const bool back = y % 2 != 0;
        const int step = back ? -1 : 1;
        int x = back ? m_bitmap.width - 1 : 0;
        for (int i = 0; i < m_bitmap.width; ++i, x += step)
            (*indices)[size_t(x)] = convert(m_bitmap.row(y) + 4 * x, x, step);
    }

private:
    /// In sixteenths.
    using Error = std::array<int, 3>;

    GifPixelType convert(const quint8* pixel, int x, int step)
    {
        if (isClear(pixel)) return GifPixelType(m_clear);
        Rgb color = overWhite(pixel);
        if (m_palette->isExact()) return GifPixelType(m_palette->nearest(color));
        // The errors' rows have a place beyond both ends.
        const size_t place = size_t(x + 1);
        Error wanted;
        for (size_t c = 0; c < 3; ++c) {
            wanted[c] = qBound(0, color[c] + (m_here[place][c] + 8) / 16, 255);
            color[c] = quint8(wanted[c]);
        }
        const int index = m_palette->nearest(color);
        const Rgb& found = m_palette->colors()[size_t(index)];
        for (size_t c = 0; c < 3; ++c) {
            const int error = wanted[c] - found[c];
            m_here[place + size_t(step)][c] += 7 * error;
            m_below[place - size_t(step)][c] += 3 * error;
            m_below[place][c] += 5 * error;
            m_below[place + size_t(step)][c] += error;
        }
        return GifPixelType(index);
    }

    const GFL_BITMAP& m_bitmap;
    Palette* m_palette;
    int m_clear;
    std::vector<Error> m_here;
    std::vector<Error> m_below;
};

int append(GifFileType* file, const GifByteType* bytes, int count)
{
    static_cast<QByteArray*>(file->UserData)->append(reinterpret_cast<const char*>(bytes), count);
    return count;
}

ColorMapObject* colorMap(const Palette& palette, int size)
{
    ColorMapObject* map = GifMakeMapObject(1 << GifBitSize(size), nullptr);
    for (size_t i = 0; map && i < palette.colors().size(); ++i) {
        const Rgb& color = palette.colors()[i];
        map->Colors[i] = {color[0], color[1], color[2]};
    }
    return map;
}

bool announceClearColor(GifFileType* file, int index)
{
    const GraphicsControlBlock control{DISPOSAL_UNSPECIFIED, false, 0, index};
    GifByteType bytes[4];
    const size_t size = EGifGCBToExtension(&control, bytes);
    return EGifPutExtension(file, GRAPHICS_EXT_FUNC_CODE, int(size), bytes) == GIF_OK;
}

bool write(GifFileType* file, const GFL_BITMAP& bitmap)
{
    constexpr int COLORS = 256;
    const bool clear = !imaging::isOpaque(bitmap);
    Palette palette(bitmap, clear ? COLORS - 1 : COLORS);
    const int clearIndex = clear ? int(palette.colors().size()) : NO_TRANSPARENT_COLOR;
    const int used = int(palette.colors().size()) + (clear ? 1 : 0);
    const std::unique_ptr<ColorMapObject, decltype(&GifFreeMapObject)> colors(
        colorMap(palette, qMax(2, used)), &GifFreeMapObject);
    // The older version knows no clear colour.
    EGifSetGifVersion(file, clear);
    const int width = bitmap.width;
    const int height = bitmap.height;
    if (!colors ||
        EGifPutScreenDesc(file, width, height, colors->BitsPerPixel, 0, colors.get()) != GIF_OK ||
        (clear && !announceClearColor(file, clearIndex)) ||
        EGifPutImageDesc(file, 0, 0, width, height, false, nullptr) != GIF_OK)
        return false;
    Dither dither(bitmap, &palette, clearIndex);
    std::vector<GifPixelType> row(size_t(width), 0);
    for (int y = 0; y < height; ++y) {
        dither.convertRow(y, &row);
        if (EGifPutLine(file, row.data(), width) != GIF_OK) return false;
    }
    return true;
}

} // namespace

QByteArray encodeGif(const GFL_BITMAP& bitmap)
{
    QByteArray data;
    int error = 0;
    GifFileType* file = EGifOpen(&data, append, &error);
    if (!file) return {};
    const bool written = write(file, bitmap);
    return EGifCloseFile(file, &error) == GIF_OK && written ? data : QByteArray();
}
