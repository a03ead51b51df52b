#include "codecs/HeaderChecks.h"

#include "codecs/PhotoSegments.h"
#include "hv_utils/hvu_limits.h"

#include <QDataStream>
#include <QFile>
#include <QMap>

#include <zlib.h>

namespace {

/// A text that ends with a zero.
QByteArray readName(QFile& file)
{
    QByteArray name;
    constexpr int LONGEST = 255;
    for (char c = 0; name.size() <= LONGEST && file.getChar(&c) && c != 0;) name.append(c);
    return name;
}

bool isSoundAttribute(const QByteArray& type, const QByteArray& value)
{
    if (type != "box2i") return true;
    QDataStream stream(value);
    stream.setByteOrder(QDataStream::LittleEndian);
    qint32 left, top, right, bottom;
    stream >> left >> top >> right >> bottom;
    return stream.status() == QDataStream::Ok &&
           isSoundSize(qint64(right) - left + 1, qint64(bottom) - top + 1);
}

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
            const QByteArray data = file.read(length);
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

/// Walks through the directories of a TIFF file, which also exists with numbers of 64 bits.
class DirectoryReader
{
public:
    explicit DirectoryReader(const QString& path)
        : m_file(path)
        , m_stream(&m_file)
    {
    }

    QList<QByteArray> profiles()
    {
        QList<QByteArray> result;
        if (!m_file.open(QIODevice::ReadOnly)) return result;
        constexpr quint16 LARGE = 43;
        if (m_file.read(2) == "II") m_stream.setByteOrder(QDataStream::LittleEndian);
        m_large = number<quint16>() == LARGE;
        if (m_large) number<quint32>();
        // Damaged ones go in circles.
        constexpr int MOST = 10000;
        for (quint64 place = offset(), i = 0; place != 0 && i < MOST; ++i) {
            if (!m_file.seek(qint64(place))) break;
            readDirectory(&result);
            place = m_stream.status() == QDataStream::Ok ? offset() : 0;
        }
        return result;
    }

private:
    template <class T>
    T number()
    {
        T value = 0;
        m_stream >> value;
        return value;
    }
    quint64 offset() { return m_large ? number<quint64>() : number<quint32>(); }

    void readDirectory(QList<QByteArray>* profiles)
    {
        constexpr quint16 PROFILE = 34675;
        const quint64 entries = m_large ? number<quint64>() : number<quint16>();
        for (quint64 i = 0; i < entries && m_stream.status() == QDataStream::Ok; ++i) {
            const quint16 tag = number<quint16>();
            number<quint16>();
            const quint64 size = offset();
            const quint64 place = offset();
            if (tag != PROFILE || size > quint64(m_file.size())) continue;
            const qint64 here = m_file.pos();
            if (m_file.seek(qint64(place))) profiles->append(m_file.read(qint64(size)));
            m_file.seek(here);
        }
    }

    QFile m_file;
    QDataStream m_stream;
    bool m_large = false;
};

} // namespace

bool isSoundSize(qint64 width, qint64 height)
{
    return qMin(width, height) > 0 && qMax(width, height) <= HVUtils::MAXIMUM_IMAGE_SIDE &&
           HVUtils::isUsableImageSize({int(width), int(height)});
}

bool hasSoundAttributes(const QString& path)
{
    QFile file(path);
    constexpr int MARK_AND_VERSION = 8;
    if (!file.open(QIODevice::ReadOnly) || !file.seek(MARK_AND_VERSION)) return false;
    QDataStream stream(&file);
    stream.setByteOrder(QDataStream::LittleEndian);
    // Only the first part is looked at.
    while (!readName(file).isEmpty()) {
        const QByteArray type = readName(file);
        qint32 length = 0;
        stream >> length;
        if (length < 0 || length > file.size() - file.pos()) return false;
        if (!isSoundAttribute(type, file.read(length))) return false;
    }
    return !file.atEnd();
}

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
        if (!isSoundText(profile.sliced(place))) return false;
    }
    return stream.status() == QDataStream::Ok;
}

bool hasSoundProfiles(const QString& path, const QByteArray& format)
{
    const QList<QByteArray> profiles = format == "jpeg"   ? QList{photoProfile(path)}
                                       : format == "png"  ? QList{packedProfile(path)}
                                       : format == "tiff" ? DirectoryReader(path).profiles()
                                                          : QList<QByteArray>();
    return std::all_of(profiles.begin(), profiles.end(), isSoundProfile);
}
