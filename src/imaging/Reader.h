#pragma once

#include "hv_utils/hvu_progress.h"
#include "imaging/Bitmap.h"
#include "imaging/PictureLayer.h"

#include <QByteArray>
#include <QString>

#include <memory>
#include <stop_token>

namespace imaging {

/// What a file's header tells. Size as shown, upright; resolution in dots an inch, 0 when unknown.
struct Info
{
    int width = 0;
    int height = 0;
    int xdpi = 0;
    int ydpi = 0;
    int images = 0;
    QByteArray format;
};

class PictureFile;

/// Reads the pictures of one file and keeps it open between them. Any call may throw
/// std::bad_alloc.
class Reader
{
public:
    /// `format` is an index of formats(), or -1 to go by the file's content. A file can keep its
    /// library busy for ever: when any thread requests the `stop`, the work on it ends, and it has
    /// no pictures from then on.
    explicit Reader(const QString& path, int format = -1, const std::stop_token& stop = {});
    ~Reader();
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;

    bool isOpen() const;
    /// Reads no pixels. Also tells the size of a picture that is too large to be opened.
    const Info& info() const { return m_info; }
    /// Always of type ARGB, upright and in 8 bits; null when it is damaged or too large. Reports 0
    /// to 100 on the caller's thread.
    BitmapPointer load(int image, const HVUtils::Progress& progress = {});
    /// What the file tells of the image as a layer.
    LayerTraits traits(int image) const;
    /// Whether something was missing for want of memory alone.
    bool lacksMemory() const { return m_lacksMemory; }

private:
    template <class Work>
    auto guarded(Work work) -> decltype(work());

    std::stop_token m_stop;
    bool m_lacksMemory = false;
    std::unique_ptr<PictureFile> m_file;
    Info m_info;
    qint64 m_loadedBytes = 0;
};

} // namespace imaging
