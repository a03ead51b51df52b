#include "codecs/TiffHeader.h"

#include <QDataStream>
#include <QFile>
#include <QSet>

#include <bit>

namespace {

constexpr int PALETTE_SIZE = 256;

enum Type { SHORT = 3, LONG = 4, FLOAT = 11 };

/// All red values come first, then the green and the blue ones, in 16 bits each.
QList<QRgb> paletteOf(const QList<quint32>& values)
{
    const int colors = int(values.size() / 3);
    const auto level = [&](int i) { return int((values.value(i) + 128) / 257); };
    QList<QRgb> result;
    for (int i = 0; i < PALETTE_SIZE && colors > 0; ++i) {
        const int color = i * (colors - 1) / (PALETTE_SIZE - 1);
        result.append(qRgb(level(color), level(color + colors), level(color + 2 * colors)));
    }
    return result;
}

/// Walks through the directories of a TIFF file, which also exists with numbers of 64 bits.
class DirectoryReader
{
public:
    explicit DirectoryReader(const QString& path)
        : m_file(path)
        , m_stream(&m_file)
    {
    }

    std::optional<TiffHeader> read();

private:
    template <class T>
    T number()
    {
        T value = 0;
        m_stream >> value;
        return value;
    }
    void readDetail(int tag, int type, qint64 valuePlace, TiffHeader::Page* page);
    quint64 offset() { return m_large ? number<quint64>() : number<quint32>(); }
    bool isAtEnd() const { return m_stream.status() != QDataStream::Ok; }
    void readEntry(TiffHeader::Page* page);
    QList<quint32> numbers(int type, quint64 count);

    QFile m_file;
    QDataStream m_stream;
    bool m_large = false;
};

std::optional<TiffHeader> DirectoryReader::read()
{
    if (!m_file.open(QIODevice::ReadOnly)) return {};
    constexpr quint16 LARGE = 43;
    if (m_file.read(2) == "II") m_stream.setByteOrder(QDataStream::LittleEndian);
    m_large = number<quint16>() == LARGE;
    if (m_large) number<quint32>();
    TiffHeader header;
    header.isLarge = m_large;
    // Damaged ones go in circles, or have more pages than anybody could open.
    constexpr int MOST_PAGES = 65535;
    QSet<quint64> seen;
    for (quint64 place = offset(); place != 0 && !seen.contains(place); place = offset()) {
        if (seen.size() == MOST_PAGES) return {};
        seen.insert(place);
        header.isCut = place >= quint64(m_file.size());
        if (header.isCut) break;
        m_file.seek(qint64(place));
        TiffHeader::Page page;
        const quint64 entries = m_large ? number<quint64>() : number<quint16>();
        for (quint64 i = 0; i < entries && !isAtEnd(); ++i) readEntry(&page);
        header.isCut = isAtEnd();
        if (header.isCut) break;
        header.pages.append(page);
    }
    return header;
}

void DirectoryReader::readEntry(TiffHeader::Page* page)
{
    enum Tag { COLORS = 262, SAMPLES = 277, PALETTE = 320, EXTRA_SAMPLES = 338 };
    const int tag = number<quint16>();
    const int type = number<quint16>();
    const quint64 count = offset();
    const qint64 valuePlace = m_file.pos();
    offset();
    if (isAtEnd()) return;
    const qint64 next = m_file.pos();
    const auto read = [&] {
        m_file.seek(valuePlace);
        return numbers(type, count);
    };
    readDetail(tag, type, valuePlace, page);
    switch (tag) {
    case COLORS:
        page->colors = int(read().value(0));
        page->colorsPlace = valuePlace;
        break;
    case SAMPLES:
        page->samples = int(read().value(0));
        break;
    case PALETTE:
        if (page->palette.isEmpty()) page->palette = paletteOf(read());
        break;
    case EXTRA_SAMPLES:
        page->extra = int(read().value(0));
        break;
    }
    m_file.seek(next);
}

/// What the library gets wrong, and entries that it can do without.
void DirectoryReader::readDetail(int tag, int type, qint64 valuePlace, TiffHeader::Page* page)
{
    enum Tag {
        DEPTH = 258,
        X_RESOLUTION = 282,
        Y_RESOLUTION = 283,
        PLANES = 284,
        UNIT = 296,
        SOFTWARE = 305
    };
    const auto read = [&](int kind, int count) {
        m_file.seek(valuePlace);
        return numbers(kind, quint64(count));
    };
    const auto density = [&] {
        // The format has fractions there, and not all programs know.
        if (type == SHORT || type == LONG) return double(read(type, 1).first());
        if (type == FLOAT) return double(std::bit_cast<float>(read(LONG, 1).first()));
        const QList<quint32> fraction = read(LONG, 2);
        return fraction[1] > 0 ? double(fraction[0]) / fraction[1] : 0;
    };
    switch (tag) {
    case DEPTH:
        page->namesDepth = true;
        return;
    case X_RESOLUTION:
        page->xDensity = density();
        break;
    case Y_RESOLUTION:
        page->yDensity = density();
        break;
    case UNIT:
        page->unit = int(read(SHORT, 1).first());
        break;
    case PLANES:
    case SOFTWARE:
        break;
    default:
        return;
    }
    page->sparePlace = valuePlace - (m_large ? 12 : 8);
}

/// An entry's value: it stands elsewhere when it is too long for the entry.
QList<quint32> DirectoryReader::numbers(int type, quint64 count)
{
    const quint64 size = type == LONG ? 4 : 2;
    if (count > 3 * PALETTE_SIZE) return {};
    if (count * size > (m_large ? 8 : 4)) m_file.seek(qint64(offset()));
    QList<quint32> result;
    for (quint64 i = 0; i < count; ++i)
        result.append(type == LONG ? number<quint32>() : number<quint16>());
    // What lies beyond the end concerns this entry alone.
    m_stream.resetStatus();
    return result;
}

} // namespace

std::optional<TiffHeader> readTiffHeader(const QString& path)
{
    return DirectoryReader(path).read();
}
