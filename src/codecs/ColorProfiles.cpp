#include "codecs/ColorProfiles.h"

#include <QDataStream>
#include <QIODevice>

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
