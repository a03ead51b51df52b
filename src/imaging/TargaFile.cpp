#include "hv_utils/hvu_limits.h"
#include "imaging/PictureFile.h"

#include <QFile>
#include <QList>
#include <QtEndian>

#include <algorithm>

namespace imaging {

namespace {

enum ColorKind { Palette = 1, True = 2, Grey = 3 };

/// A picture of the kinds that programs write: palette, colour or grey, each plain or in runs of
/// equal pixels, of 8 to 32 bits, from the top or the bottom.
class TargaFile : public PictureFile
{
public:
    bool open(const QString& path);

    BitmapPointer load(int image, const HVUtils::Progress& progress) override;

private:
    bool isSound() const;
    bool readPalette(const QByteArray& colors, int first, int bits);
    quint32 pixelAt(const char* bytes) const;
    bool decodeRow(const char*& source, quint32* row);
    void placeRow(const quint32* row, int index, GFL_BITMAP* bitmap) const;

    QByteArray m_pixels;
    QList<quint32> m_palette;
    int m_kind = 0;
    int m_bits = 0;
    int m_alphaBits = 0;
    bool m_packed = false;
    bool m_fromTop = false;
    bool m_fromRight = false;
    /// What is left of a run that goes on in the next row.
    int m_repeats = 0;
    int m_plain = 0;
    quint32 m_repeated = 0;
};

/// A colour of 15, 16, 24 or 32 bits as 0xAARRGGBB.
quint32 colorOf(const char* bytes, int bits, bool hasAlpha)
{
    constexpr quint32 OPAQUE = 0xff000000;
    if (bits <= 16) {
        const quint32 value = qFromLittleEndian<quint16>(bytes);
        const auto widened = [value](int shift) {
            const quint32 five = value >> shift & 31;
            return five << 3 | five >> 2;
        };
        const quint32 alpha = hasAlpha && !(value & 0x8000) ? 0 : OPAQUE;
        return alpha | widened(10) << 16 | widened(5) << 8 | widened(0);
    }
    const quint32 rgb =
        quint32(uchar(bytes[2])) << 16 | quint32(uchar(bytes[1])) << 8 | quint32(uchar(bytes[0]));
    return rgb | (bits == 32 && hasAlpha ? quint32(uchar(bytes[3])) << 24 : OPAQUE);
}

int bytesOf(int bits)
{
    return (bits + 7) / 8;
}

bool isColorDepth(int bits)
{
    return bits == 15 || bits == 16 || bits == 24 || bits == 32;
}

bool TargaFile::open(const QString& path)
{
    QFile file(path);
    constexpr int HEADER = 18;
    const QByteArray header = file.open(QIODevice::ReadOnly) ? file.read(HEADER) : QByteArray();
    if (header.size() < HEADER) return false;
    const auto byte = [&](int place) { return int(uchar(header[place])); };
    const auto number = [&](int place) {
        return qFromLittleEndian<quint16>(header.data() + place);
    };
    constexpr int PACKED = 8;
    m_kind = byte(2) & ~PACKED;
    m_packed = byte(2) & PACKED;
    m_info.width = number(12);
    m_info.height = number(14);
    m_info.images = 1;
    m_info.format = "targa";
    m_bits = byte(16);
    m_alphaBits = byte(17) & 15;
    m_fromRight = byte(17) & 16;
    m_fromTop = byte(17) & 32;

    const bool hasPalette = byte(1) == 1;
    const int first = number(3);
    const int count = hasPalette ? number(5) : 0;
    file.skip(byte(0));
    const QByteArray colors = file.read(count * bytesOf(byte(7)));
    if (m_kind == Palette && !readPalette(colors, first, byte(7))) return false;
    // A file with a hole would fill the memory.
    const qint64 most = qint64(m_info.width) * m_info.height * (bytesOf(m_bits) + 1);
    m_pixels =
        file.read(std::min({most, file.bytesAvailable(), 2 * HVUtils::largestImageMemory()}));
    return isSound();
}

bool TargaFile::isSound() const
{
    const bool depth = m_kind == True   ? isColorDepth(m_bits)
                       : m_kind == Grey ? m_bits == 8 || m_bits == 16
                                        : m_kind == Palette && (m_bits == 8 || m_bits == 16);
    // A run of up to 128 pixels takes a byte and a pixel.
    constexpr qint64 LONGEST_RUN = 128;
    const qint64 pixels = qint64(m_info.width) * m_info.height;
    const qint64 size = bytesOf(m_bits);
    const qint64 least =
        m_packed ? (pixels + LONGEST_RUN - 1) / LONGEST_RUN * (size + 1) : pixels * size;
    return depth && pixels > 0 && m_pixels.size() >= least;
}

bool TargaFile::readPalette(const QByteArray& colors, int first, int bits)
{
    if (!isColorDepth(bits) || colors.isEmpty()) return false;
    m_palette.fill(0xff000000, first);
    const int size = bytesOf(bits);
    for (qsizetype i = 0; i + size <= colors.size(); i += size)
        m_palette.append(colorOf(colors.constData() + i, bits, bits == 32));
    return true;
}

quint32 TargaFile::pixelAt(const char* bytes) const
{
    if (m_kind == True) return colorOf(bytes, m_bits, m_alphaBits > 0 || m_bits == 32);
    if (m_kind == Grey) {
        const quint32 alpha = m_bits == 16 && m_alphaBits > 0 ? uchar(bytes[1]) : 255;
        return alpha << 24 | uchar(bytes[0]) * 0x010101u;
    }
    const int index = m_bits == 8 ? uchar(bytes[0]) : qFromLittleEndian<quint16>(bytes);
    return m_palette.value(index, 0xff000000);
}

/// False when the file ends before the row does.
bool TargaFile::decodeRow(const char*& source, quint32* row)
{
    const char* const end = m_pixels.constData() + m_pixels.size();
    const int size = bytesOf(m_bits);
    for (int x = 0; x < m_info.width; ++x) {
        if (m_packed && m_repeats == 0 && m_plain == 0) {
            if (end - source < 1 + size) return false;
            const int head = uchar(*source++);
            const bool repeats = head & 128;
            (repeats ? m_repeats : m_plain) = (head & 127) + 1;
            if (repeats) {
                m_repeated = pixelAt(source);
                source += size;
            }
        }
        if (m_repeats > 0) {
            --m_repeats;
            row[x] = m_repeated;
            continue;
        }
        if (end - source < size) return false;
        row[x] = pixelAt(source);
        source += size;
        if (m_packed) --m_plain;
    }
    return true;
}

void TargaFile::placeRow(const quint32* row, int index, GFL_BITMAP* bitmap) const
{
    quint8* target = bitmap->row(m_fromTop ? index : m_info.height - 1 - index);
    const int last = m_info.width - 1;
    for (int x = 0; x <= last; ++x, target += 4)
        qToBigEndian<quint32>(row[m_fromRight ? last - x : x], target);
}

void makeOpaque(GFL_BITMAP* bitmap)
{
    for (int y = 0; y < bitmap->height; ++y) {
        quint8* alpha = bitmap->row(y);
        for (int x = 0; x < bitmap->width; ++x, alpha += 4) *alpha = 255;
    }
}

BitmapPointer TargaFile::load(int, const HVUtils::Progress& progress)
{
    if (progress) progress(0);
    BitmapPointer bitmap = allocate(ARGB, m_info.width, m_info.height, 4);
    if (!bitmap) return nullptr;
    m_repeats = m_plain = 0;
    QList<quint32> row(m_info.width);
    quint32 anyPixel = 0;
    const char* source = m_pixels.constData();
    for (int y = 0; y < m_info.height; ++y) {
        if (!decodeRow(source, row.data())) return nullptr;
        for (const quint32 pixel : row) anyPixel |= pixel;
        placeRow(row.constData(), y, bitmap.get());
    }
    // Many programs write alpha and don't announce it; others leave the fourth byte empty.
    if (m_alphaBits == 0 && anyPixel >> 24 == 0) makeOpaque(bitmap.get());
    if (progress) progress(100);
    return bitmap;
}

} // namespace

std::unique_ptr<PictureFile> openTargaFile(const QString& path)
{
    return opened<TargaFile>(path);
}

} // namespace imaging
