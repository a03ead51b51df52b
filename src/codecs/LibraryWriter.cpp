#include "codecs/LibraryWriter.h"

#include "codecs/MemoryFile.h"
#include "imaging/Pixels.h"

#include <OpenImageIO/imageio.h>

#include <QtEndian>

#include <array>
#include <cmath>
#include <vector>

using namespace imaging;

namespace {

constexpr int BAND_ROWS = 256;
/// What the library may read past the last row: it copies photos in lines of its own padded length.
constexpr size_t READ_BEYOND = 256;

/// What the library writes into a format. Those that don't stand here take 8-bit colours and alpha;
/// linear ones hold colours multiplied by alpha.
struct Habits
{
    const char* format;
    bool alpha = true;
    bool linear = false;
    const char* compression = nullptr;
};

constexpr Habits HABITS[] = {
    {"tiff", true, false, "lzw"},
    {"openexr", true, true, "zip"},
    {"hdr", false, true},
    {"pnm", false},
};

Habits habitsOf(const QByteArray& format)
{
    for (const Habits& habits : HABITS)
        if (format == habits.format) return habits;
    return {""};
}

/// Rows of the bitmap, colours before alpha; without alpha they lie over white. READ_BEYOND bytes
/// follow.
void fillBand(const GFL_BITMAP& bitmap, int top, int bottom, int channels,
              std::vector<quint8>* band)
{
    band->resize(size_t(bottom - top) * size_t(bitmap.width) * size_t(channels) + READ_BEYOND);
    quint8* target = band->data();
    for (int y = top; y < bottom; ++y) {
        const quint8* pixel = bitmap.row(y);
        for (int x = 0; x < bitmap.width; ++x, pixel += 4, target += channels) {
            if (channels == 3) {
                std::copy_n(overWhite(pixel).data(), 3, target);
            } else {
                std::copy_n(pixel + 1, 3, target);
                target[3] = pixel[0];
            }
        }
    }
}

/// Linear light of the band's sRGB colours, multiplied by alpha.
void toLinear(const std::vector<quint8>& band, int channels, std::vector<float>* result)
{
    static const std::array<float, 256> table = [] {
        std::array<float, 256> values;
        for (size_t i = 0; i < values.size(); ++i) {
            const double v = double(i) / 255;
            values[i] = float(v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4));
        }
        return values;
    }();
    const size_t size = band.size() - READ_BEYOND;
    result->resize(size);
    for (size_t i = 0; i < size; i += size_t(channels)) {
        const float alpha = channels == 4 ? float(band[i + 3]) / 255 : 1.0f;
        for (size_t c = 0; c < 3; ++c) (*result)[i + c] = table[band[i + c]] * alpha;
        if (channels == 4) (*result)[i + 3] = alpha;
    }
}

OIIO::ImageSpec specification(const GFL_BITMAP& bitmap, const Habits& habits, int channels,
                              const SaveOptions& options)
{
    OIIO::ImageSpec spec(bitmap.width, bitmap.height, channels,
                         habits.linear ? OIIO::TypeDesc::HALF : OIIO::TypeDesc::UINT8);
    spec.attribute("oiio:ColorSpace", habits.linear ? "Linear" : "sRGB");
    if (!habits.linear) spec.attribute("oiio:UnassociatedAlpha", 1);
    if (habits.compression) spec.attribute("compression", habits.compression);
    if (options.dpi > 0) {
        spec.attribute("XResolution", float(options.dpi));
        spec.attribute("YResolution", float(options.dpi));
        spec.attribute("ResolutionUnit", "in");
    }
    return spec;
}

bool write(OIIO::ImageOutput& output, const GFL_BITMAP& bitmap, const Habits& habits, int channels,
           const HVUtils::Progress& progress)
{
    std::vector<quint8> band;
    std::vector<float> linear;
    for (int top = 0; top < bitmap.height; top += BAND_ROWS) {
        const int bottom = qMin(top + BAND_ROWS, bitmap.height);
        fillBand(bitmap, top, bottom, channels, &band);
        if (habits.linear) toLinear(band, channels, &linear);
        const bool written =
            habits.linear
                ? output.write_scanlines(top, bottom, 0, OIIO::TypeDesc::FLOAT, linear.data())
                : output.write_scanlines(top, bottom, 0, OIIO::TypeDesc::UINT8, band.data());
        if (!written) return false;
        if (progress) progress(int(100LL * bottom / bitmap.height));
    }
    // Closing writes the whole picture in some formats, and says nothing when that fails.
    return output.close() && !output.has_error();
}

/// An icon with a side of 256 pixels holds a PNG file. The library doesn't say how long that is,
/// nor how many bits a pixel has.
QByteArray withIconHeader(QByteArray icon)
{
    constexpr int BITS = 12;
    constexpr int LENGTH = 14;
    constexpr int HEADERS = 22;
    if (icon.sliced(qMin(icon.size(), qsizetype(HEADERS))).startsWith("\x89PNG")) {
        qToLittleEndian(quint16(32), icon.data() + BITS);
        qToLittleEndian(quint32(icon.size() - HEADERS), icon.data() + LENGTH);
    }
    return icon;
}

} // namespace

QByteArray encodeByLibrary(const GFL_BITMAP& bitmap, const Format& format,
                           const SaveOptions& options)
{
    const Habits habits = habitsOf(format.name);
    const int channels = habits.alpha && !isOpaque(bitmap) ? 4 : 3;
    const std::unique_ptr<OIIO::ImageOutput> output =
        OIIO::ImageOutput::create(format.name.toStdString());
    MemoryFile file(format.suffix);
    OIIO::ImageSpec spec = specification(bitmap, habits, channels, options);
    // The library's own choice wipes away the fine detail of photos.
    if (format.suffix == "avif") spec.attribute("compression", "avif:85");
    const bool written = output && !file.path().isEmpty() &&
                         output->open(file.path().toStdString(), spec) &&
                         write(*output, bitmap, habits, channels, options.progress);
    if (!written) return {};
    return format.name == "ico" ? withIconHeader(file.contents()) : file.contents();
}
