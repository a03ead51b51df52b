#pragma once

#include <QByteArray>
#include <QImage>
#include <QList>

/// Where a drawing file holds the text of a picture, and how both are known again.
struct StoredPicture
{
    StoredPicture() = default;
    /// `text` is what the picture was packed into or unpacked from.
    StoredPicture(const QImage& image, const QByteArray& text);

    qint64 offset = 0;
    qint64 size = 0;
    quint32 textSum = 0;
    quint32 pixelSum = 0;
    qint64 cacheKey = 0;
};

/// Remembers where the texts of pictures stand in drawing files, so that the next save copies what
/// has not changed out of the former file instead of packing it again. No place is trusted: the
/// file may have been replaced, moved or damaged since. Takes calls from several threads.
namespace StoredPictures {

/// The picture's text for the file at `path`, which need not exist yet.
std::pair<QByteArray, StoredPicture> pack(const QImage& image, const QString& path);

/// That file has been read or written, and holds these.
void remember(const QString& path, const QList<StoredPicture>& pictures);

} // namespace StoredPictures
