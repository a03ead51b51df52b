#include "imaging/WebpTags.h"

#include "imaging/PictureFile.h"

#include <QDataStream>
#include <QIODevice>
#include <QtEndian>

namespace imaging {

namespace {

// A file is a row of parts: four letters, a length, and contents padded to an even length.
constexpr int FIRST_PART = 12;
constexpr int PART_HEAD = 8;
constexpr int FLAGS = FIRST_PART + PART_HEAD;
constexpr char HAS_TAGS = 0x08;
constexpr char HAS_ALPHA = 0x10;

enum Tag : quint16 {
    Orientation = 0x0112,
    XResolution = 0x011a,
    YResolution = 0x011b,
    Unit = 0x0128
};
enum ValueType : quint16 { Short = 3, Rational = 5 };
constexpr int INCH = 2;
constexpr int CENTIMETER = 3;

QByteArray findTags(QIODevice& file)
{
    const QByteArray head = file.peek(FLAGS + 1);
    if (head.size() <= FLAGS || head.mid(FIRST_PART, 4) != "VP8X" || !(head[FLAGS] & HAS_TAGS))
        return {};
    file.skip(FIRST_PART);
    for (;;) {
        const QByteArray part = file.read(PART_HEAD);
        if (part.size() < PART_HEAD) return {};
        const qint64 length = qFromLittleEndian<quint32>(part.constData() + 4);
        if (part.startsWith("EXIF")) return file.read(qMin(length, file.size()));
        if (file.skip(length + length % 2) < length) return {};
    }
}

/// The numbers of a block of tags, which starts with their byte order; 0 beyond its end.
class TagNumbers
{
public:
    explicit TagNumbers(const QByteArray& block)
        : m_block(block)
        , m_bigEndian(block.startsWith("MM"))
    {
    }

    quint16 word(qint64 place) const { return at<quint16>(place); }
    quint32 number(qint64 place) const { return at<quint32>(place); }
    double fraction(qint64 place) const
    {
        const quint32 divisor = number(place + 4);
        return divisor > 0 ? double(number(place)) / divisor : 0;
    }

private:
    template <class T>
    T at(qint64 place) const
    {
        if (place + qint64(sizeof(T)) > m_block.size()) return 0;
        const char* bytes = m_block.constData() + place;
        return m_bigEndian ? qFromBigEndian<T>(bytes) : qFromLittleEndian<T>(bytes);
    }

    QByteArray m_block;
    bool m_bigEndian;
};

/// Three tags: both resolutions and their unit.
QByteArray resolutionTags(int dpi)
{
    constexpr quint32 FIRST_TAG = 8;
    constexpr quint32 FRACTIONS = FIRST_TAG + 2 + 3 * 12 + 4;
    QByteArray block;
    QDataStream stream(&block, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    stream.writeRawData("II*\0", 4);
    stream << FIRST_TAG << quint16(3);
    stream << quint16(XResolution) << quint16(Rational) << quint32(1) << FRACTIONS;
    stream << quint16(YResolution) << quint16(Rational) << quint32(1) << FRACTIONS + 8;
    stream << quint16(Unit) << quint16(Short) << quint32(1) << quint32(INCH);
    stream << quint32(0) << quint32(dpi) << quint32(1) << quint32(dpi) << quint32(1);
    return block;
}

QByteArray part(const char* name, const QByteArray& contents)
{
    QByteArray length(4, '\0');
    qToLittleEndian(quint32(contents.size()), length.data());
    return name + length + contents;
}

/// The part that announces others beside the pixels.
QByteArray announcement(const GFL_BITMAP& bitmap)
{
    QByteArray contents;
    QDataStream stream(&contents, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    // Sides take three bytes.
    const quint32 right = quint32(bitmap.width - 1);
    const quint32 bottom = quint32(bitmap.height - 1);
    stream << quint32(isOpaque(bitmap) ? 0 : HAS_ALPHA) << quint16(right) << quint8(right >> 16)
           << quint16(bottom) << quint8(bottom >> 16);
    return part("VP8X", contents);
}

} // namespace

PhotoTags readWebpTags(QIODevice& file)
{
    QByteArray block = findTags(file);
    // Some programs put the mark before them that they have in JPEG files.
    if (block.startsWith("Exif")) block.remove(0, 6);
    const TagNumbers numbers(block);
    PhotoTags tags;
    double x = 0;
    double y = 0;
    double unitsPerInch = 1;
    const qint64 first = numbers.number(4);
    const int count = numbers.word(first);
    for (int i = 0; i < count; ++i) {
        const qint64 tag = first + 2 + 12 * i;
        const qint64 value = tag + 8;
        switch (numbers.word(tag)) {
        case Orientation:
            tags.orientation = numbers.word(value);
            break;
        case XResolution:
            x = numbers.fraction(numbers.number(value));
            break;
        case YResolution:
            y = numbers.fraction(numbers.number(value));
            break;
        case Unit:
            unitsPerInch = numbers.word(value) == INCH         ? 1
                           : numbers.word(value) == CENTIMETER ? 2.54
                                                               : 0;
            break;
        }
    }
    tags.xdpi = toDpi(x * unitsPerInch);
    tags.ydpi = toDpi(y * unitsPerInch);
    return tags;
}

QByteArray withResolution(const QByteArray& webp, const GFL_BITMAP& bitmap, int dpi)
{
    if (dpi <= 0 || webp.size() <= FLAGS) return webp;
    QByteArray result = webp;
    if (result.mid(FIRST_PART, 4) != "VP8X") result.insert(FIRST_PART, announcement(bitmap));
    result[FLAGS] = char(result[FLAGS] | HAS_TAGS);
    result += part("EXIF", resolutionTags(dpi));
    qToLittleEndian(quint32(result.size() - PART_HEAD), result.data() + 4);
    return result;
}

} // namespace imaging
