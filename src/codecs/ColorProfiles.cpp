#include "codecs/ColorProfiles.h"

#include "codecs/PhotoSegments.h"

#include <QDataStream>
#include <QFile>
#include <QMap>

#include <zlib.h>

namespace {

/// For what a profile's tag says, up to the profile's end: true when the texts in it end there too.
bool isSoundText(const QByteArray& tag)
{
    QDataStream stream(tag);
    constexpr int KIND_AND_RESERVED = 8;
    stream.skipRawData(KIND_AND_RESERVED);
    if (tag.startsWith("desc")) {
        quint32 length = 0;
        stream >> length;
        return stream.status() == QDataStream::Ok && length <= tag.size() - stream.device()->pos();
    }
    if (!tag.startsWith("mluc")) return true;
    quint32 count, size;
    stream >> count >> size;
    for (quint32 i = 0; i < count; ++i) {
        quint32 language, length, place;
        stream >> language >> length >> place;
        if (stream.status() != QDataStream::Ok) return false;
        if (quint64(place) + length > quint64(tag.size())) return false;
    }
    return stream.status() == QDataStream::Ok;
}

/// Unpacks at most `limit` bytes.
QByteArray inflated(QByteArray data, int limit)
{
    QByteArray result(limit, '\0');
    z_stream stream = {};
    stream.next_in = reinterpret_cast<Bytef*>(data.data());
    stream.avail_in = uInt(data.size());
    stream.next_out = reinterpret_cast<Bytef*>(result.data());
    stream.avail_out = uInt(limit);
    if (inflateInit(&stream) != Z_OK) return {};
    inflate(&stream, Z_FINISH);
    result.truncate(qsizetype(stream.total_out));
    inflateEnd(&stream);
    return result;
}

/// The profile of a PNG file, which is packed.
QByteArray packedProfile(const QString& path)
{
    constexpr int SIGNATURE = 8;
    constexpr int CHECKSUM = 4;
    // The library takes no larger ones.
    constexpr int LARGEST = 8000000;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || !file.seek(SIGNATURE)) return {};
    QDataStream stream(&file);
    while (!stream.atEnd()) {
        quint32 length = 0;
        stream >> length;
        const QByteArray kind = file.read(4);
        if (kind == "IDAT") break;
        if (kind == "iCCP") {
            const QByteArray data = file.read(qMin(qint64(length), file.size()));
            // A name comes first, and the kind of packing.
            return inflated(data.mid(data.indexOf('\0') + 2), LARGEST);
        }
        file.skip(qint64(length) + CHECKSUM);
    }
    return {};
}

/// The profile of a JPEG file, which may be cut into numbered pieces.
QByteArray photoProfile(const QString& path)
{
    const QByteArray mark("ICC_PROFILE\0", 12);
    constexpr uchar PROFILE = 0xe2;
    QMap<uchar, QByteArray> pieces;
    for (const QByteArray& segment : photoSegments(path, PROFILE))
        if (segment.startsWith(mark) && segment.size() > mark.size() + 2)
            pieces[uchar(segment[mark.size()])] = segment.mid(mark.size() + 2);
    return pieces.values().join();
}

} // namespace

bool isSoundProfile(const QByteArray& profile)
{
    constexpr int HEADER = 128;
    // The library leaves shorter ones alone.
    if (profile.size() < HEADER) return true;
    QDataStream stream(profile);
    stream.skipRawData(HEADER);
    quint32 tags = 0;
    stream >> tags;
    for (quint32 i = 0; i < tags; ++i) {
        quint32 name, place, length;
        stream >> name >> place >> length;
        if (stream.status() != QDataStream::Ok) return false;
        if (quint64(place) + length > quint64(profile.size())) return false;
        const char* start = profile.constData() + place;
        if (!isSoundText(QByteArray::fromRawData(start, profile.size() - place))) return false;
    }
    return stream.status() == QDataStream::Ok;
}

bool hasSoundProfiles(const QString& path, const QByteArray& format)
{
    if (format == "png") return isSoundProfile(packedProfile(path));
    return format != "jpeg" || isSoundProfile(photoProfile(path));
}
