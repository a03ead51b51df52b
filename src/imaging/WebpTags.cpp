#include "imaging/WebpTags.h"

#include "imaging/PhotoTags.h"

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

QByteArray webpTags(QIODevice& file)
{
    const QByteArray head = file.peek(FLAGS + 1);
    if (head.size() <= FLAGS || head.mid(FIRST_PART, 4) != "VP8X" || !(head[FLAGS] & HAS_TAGS))
        return {};
    file.skip(FIRST_PART);
    for (;;) {
        const QByteArray part = file.read(PART_HEAD);
        if (part.size() < PART_HEAD) return {};
        const qint64 length = qFromLittleEndian<quint32>(part.constData() + 4);
        if (part.startsWith("EXIF")) return file.read(qMin(length, MOST_TAGS));
        if (file.skip(length + length % 2) < length) return {};
    }
}

QByteArray withResolution(const QByteArray& webp, const GFL_BITMAP& bitmap, int dpi)
{
    if (dpi <= 0 || webp.size() <= FLAGS) return webp;
    QByteArray result = webp;
    if (result.mid(FIRST_PART, 4) != "VP8X") result.insert(FIRST_PART, announcement(bitmap));
    result[FLAGS] = char(result[FLAGS] | HAS_TAGS);
    result += part("EXIF", photoTags(dpi));
    qToLittleEndian(quint32(result.size() - PART_HEAD), result.data() + 4);
    return result;
}

} // namespace imaging
