#include "imaging/PhotoTags.h"

#include "imaging/PictureFile.h"

#include <QDataStream>
#include <QIODevice>
#include <QtEndian>

namespace imaging {

namespace {

enum Tag : quint16 {
    Orientation = 0x0112,
    XResolution = 0x011a,
    YResolution = 0x011b,
    Unit = 0x0128,
    CameraTags = 0x8769,
    ColorSpace = 0xa001
};
enum ValueType : quint16 { Short = 3, Long = 4, Rational = 5 };
constexpr int INCH = 2;
constexpr int CENTIMETER = 3;
constexpr int SRGB = 1;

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
        const char* bytes = m_block.begin() + place;
        return m_bigEndian ? qFromBigEndian<T>(bytes) : qFromLittleEndian<T>(bytes);
    }

    QByteArray m_block;
    bool m_bigEndian;
};

} // namespace

PhotoTags readPhotoTags(QByteArray block)
{
    // JPEG files put this mark before the tags, and some programs do so in others.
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

QByteArray photoTags(int dpi)
{
    constexpr quint32 FIRST_TAG = 8;
    constexpr quint32 TAG = 12;
    const quint16 count = dpi > 0 ? 4 : 1;
    // The colours stand in a list of their own, and fractions behind everything else.
    const quint32 cameraTags = FIRST_TAG + 2 + count * TAG + 4;
    const quint32 fractions = cameraTags + 2 + TAG + 4;
    QByteArray block;
    QDataStream stream(&block, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    stream.writeRawData("II*\0", 4);
    stream << FIRST_TAG << count;
    if (dpi > 0) {
        stream << quint16(XResolution) << quint16(Rational) << quint32(1) << fractions;
        stream << quint16(YResolution) << quint16(Rational) << quint32(1) << fractions + 8;
        stream << quint16(Unit) << quint16(Short) << quint32(1) << quint32(INCH);
    }
    stream << quint16(CameraTags) << quint16(Long) << quint32(1) << cameraTags << quint32(0);
    stream << quint16(1);
    stream << quint16(ColorSpace) << quint16(Short) << quint32(1) << quint32(SRGB) << quint32(0);
    if (dpi > 0) stream << quint32(dpi) << quint32(1) << quint32(dpi) << quint32(1);
    return block;
}

void applyTags(const PhotoTags& tags, Info* info)
{
    if (info->xdpi <= 0 || info->ydpi <= 0) {
        info->xdpi = tags.xdpi;
        info->ydpi = tags.ydpi;
    }
    if (!isTurned(tags.orientation)) return;
    std::swap(info->width, info->height);
    std::swap(info->xdpi, info->ydpi);
}

} // namespace imaging
