#include "documents/StoredPictures.h"

#include "documents/PackedPicture.h"

#include <QCache>
#include <QFile>
#include <QFileInfo>
#include <QMutex>

#include <libdeflate.h>

namespace {

struct Place
{
    QString path;
    StoredPicture picture;
};

/// By the pictures' cache keys. Those that nobody has saved for long make room for others.
struct Places
{
    static constexpr int MOST = 20000;

    QMutex mutex;
    QCache<qint64, Place> all{MOST};
};

Places& places()
{
    static Places places;
    return places;
}

std::optional<Place> placeOf(const QImage& image)
{
    const QMutexLocker lock(&places().mutex);
    const Place* place = places().all.object(image.cacheKey());
    return place ? std::optional(*place) : std::nullopt;
}

QByteArray textAt(const Place& place)
{
    QFile file(place.path);
    // Reading a pipe would wait for whoever writes into it.
    const bool isThere = QFileInfo(file).isFile() &&
                         file.open(QIODevice::ReadOnly | QIODevice::Unbuffered) &&
                         file.seek(place.picture.offset);
    return isThere ? file.read(place.picture.size) : QByteArray();
}

quint32 checksum(const void* data, qsizetype size)
{
    return libdeflate_crc32(0, data, size_t(size));
}

} // namespace

StoredPicture::StoredPicture(const QImage& image, const QByteArray& text)
    : size(text.size())
    , textSum(checksum(text.constData(), text.size()))
    , pixelSum(checksum(image.constBits(), image.sizeInBytes()))
    , cacheKey(image.cacheKey())
{
}

std::pair<QByteArray, StoredPicture> StoredPictures::pack(const QImage& image, const QString& path)
{
    const std::optional<Place> place = placeOf(image);
    // Who saves to another folder because a disk fails or is gone must not wait for that disk.
    if (place && QFileInfo(place->path).path() == QFileInfo(path).path()) {
        const QByteArray text = textAt(*place);
        const StoredPicture found(image, text);
        const StoredPicture& known = place->picture;
        // The pixels count, too: Qt changes their format in place and keeps the key.
        if (found.size == known.size && found.textSum == known.textSum &&
            found.pixelSum == known.pixelSum)
            return {text, found};
    }
    const QByteArray text = PackedPicture::pack(image);
    return {text, StoredPicture(image, text)};
}

void StoredPictures::remember(const QString& path, const QList<StoredPicture>& pictures)
{
    const QMutexLocker lock(&places().mutex);
    for (const StoredPicture& picture : pictures)
        places().all.insert(picture.cacheKey, new Place{path, picture});
}
