#include "documents/StepPixels.h"

#include "hv_utils/hvu_limits.h"
#include "widgets/LongWork.h"

#include <QCoreApplication>
#include <QDebug>
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryFile>

#include <list>
#include <map>

/// A picture in memory or in the file. Steps that keep the same one, of a layer and of its copy for
/// example, share it here as well: while one of them held its memory it could not leave for
/// another.
struct StepPixels::Picture
{
    explicit Picture(const QImage& image)
        : size(image.size())
        , format(image.format())
        , rowBytes((qint64(image.width()) * image.depth() + 7) / 8)
        , bytes(rowBytes * image.height())
    {
    }

    /// Null while the pixels lie in the file.
    QImage image;
    const QSize size;
    const QImage::Format format;
    const qint64 rowBytes;
    const qint64 bytes;
    qint64 place = -1;
    /// In the store's list of those in memory.
    std::list<Picture*>::iterator self;
};

struct StepPixels::Entry
{
    std::shared_ptr<Picture> picture;
    const QUndoCommand* step = nullptr;
    std::list<Entry*>::iterator self = {};
};

/// Knows all kept pictures, the oldest first, and the file that takes what is too much. The file
/// has no name and is there only as long as something lies in it.
class StepPixels::Store
{
public:
    std::unique_ptr<Entry> add(const QImage& image)
    {
        std::weak_ptr<Picture>& known = m_known[image.cacheKey()];
        std::shared_ptr<Picture> picture = known.lock();
        if (!picture) {
            picture = std::make_shared<Picture>(image);
            known = picture;
            enter(picture.get(), image);
        }
        auto entry = std::make_unique<Entry>(Entry{.picture = picture});
        entry->self = m_entries.insert(m_entries.end(), entry.get());
        makeRoom();
        return entry;
    }

    void remove(std::unique_ptr<Entry> entry)
    {
        m_entries.erase(entry->self);
        Picture* picture = entry->picture.get();
        if (entry->picture.use_count() > 1) return;
        if (picture->place < 0) {
            leave(picture);
        } else {
            release(picture->place, picture->bytes);
        }
    }

    QImage read(const Picture& picture)
    {
        QImage image(picture.size, picture.format);
        bool isRead = !image.isNull() && m_file && m_file->seek(picture.place);
        for (int y = 0; isRead && y < picture.size.height(); ++y)
            isRead = m_file->read(reinterpret_cast<char*>(image.scanLine(y)), picture.rowBytes) ==
                     picture.rowBytes;
        if (isRead) return image;
        qWarning() << "The history can't be read back";
        return {};
    }

    void assignTo(const QUndoCommand* step)
    {
        // New ones stand at the end.
        for (auto entry = m_entries.rbegin(); entry != m_entries.rend() && !(*entry)->step; ++entry)
            (*entry)->step = step;
    }

    void fetch(const QUndoCommand* step)
    {
        QList<std::shared_ptr<Picture>> pictures;
        for (const Entry* entry : m_entries)
            if (entry->step == step && entry->picture->place >= 0 &&
                !pictures.contains(entry->picture))
                pictures.append(entry->picture);
        if (pictures.isEmpty()) return;
        const auto readAll = [&](const HVUtils::Progress& report) {
            QList<QImage> images;
            for (const auto& picture : pictures) {
                images.append(read(*picture));
                report(int(100 * images.size() / pictures.size()));
            }
            return images;
        };
        const QString text = QCoreApplication::translate("StepPixels", "Reading the history...");
        const QList<QImage> images = LongWork::run(text, readAll);
        for (qsizetype i = 0; i < pictures.size(); ++i) {
            if (images[i].isNull()) continue;
            release(std::exchange(pictures[i]->place, -1), pictures[i]->bytes);
            m_known[images[i].cacheKey()] = pictures[i];
            enter(pictures[i].get(), images[i]);
        }
    }

    void setLimit(qint64 bytes)
    {
        m_limit = bytes;
        makeRoom();
    }
    QList<QImage> inMemory() const
    {
        QList<QImage> images;
        for (const Picture* picture : m_inMemory) images.append(picture->image);
        return images;
    }

private:
    void enter(Picture* picture, const QImage& image)
    {
        picture->image = image;
        picture->self = m_inMemory.insert(m_inMemory.end(), picture);
        m_bytes += picture->bytes;
    }
    void leave(Picture* picture)
    {
        m_known.erase(picture->image.cacheKey());
        picture->image = QImage();
        m_inMemory.erase(picture->self);
        m_bytes -= picture->bytes;
    }

    void makeRoom()
    {
        for (auto next = m_inMemory.begin(); m_bytes > m_limit && next != m_inMemory.end();) {
            Picture* picture = *next++;
            // A layer that still shows the same pixels would keep them in memory.
            if (!picture->image.isDetached()) continue;
            if (!write(picture)) return;
            leave(picture);
        }
    }

    bool write(Picture* picture)
    {
        if (!m_file && !open()) return false;
        const qint64 place = freePlace(picture->bytes);
        bool isWritten = m_file->seek(place);
        for (int y = 0; isWritten && y < picture->size.height(); ++y) {
            const auto* row = reinterpret_cast<const char*>(picture->image.constScanLine(y));
            isWritten = m_file->write(row, picture->rowBytes) == picture->rowBytes;
        }
        if (isWritten) {
            picture->place = place;
        } else {
            qWarning() << "The history stays in memory:" << m_file->errorString();
            release(place, picture->bytes);
        }
        return isWritten;
    }

    bool open()
    {
        // Not the folder for temporary files, which may lie in memory itself.
        const QString folder = QStandardPaths::writableLocation(QStandardPaths::CacheLocation);
        QDir().mkpath(folder);
        m_file = std::make_unique<QTemporaryFile>(folder + "/history");
        // With a buffer, what a full disk is about to refuse would count as written.
        QFile* const file = m_file.get();
        if (file->open(QIODevice::ReadWrite | QIODevice::Unbuffered)) return true;
        qWarning() << "The history stays in memory:" << m_file->errorString();
        m_file.reset();
        return false;
    }

    /// The first gap that is large enough, else the end.
    qint64 freePlace(qint64 bytes)
    {
        for (auto gap = m_gaps.begin(); gap != m_gaps.end(); ++gap) {
            const auto [place, size] = *gap;
            if (size < bytes) continue;
            m_gaps.erase(gap);
            if (size > bytes) m_gaps[place + bytes] = size - bytes;
            return place;
        }
        return std::exchange(m_end, m_end + bytes);
    }

    void release(qint64 place, qint64 bytes)
    {
        auto gap = m_gaps.emplace(place, bytes).first;
        const auto next = std::next(gap);
        if (next != m_gaps.end() && place + bytes == next->first) {
            gap->second += next->second;
            m_gaps.erase(next);
        }
        if (gap != m_gaps.begin()) {
            const auto before = std::prev(gap);
            if (before->first + before->second == gap->first) {
                before->second += gap->second;
                m_gaps.erase(gap);
                gap = before;
            }
        }
        if (gap->first + gap->second != m_end) return;
        m_end = gap->first;
        m_gaps.erase(gap);
        if (m_end == 0) {
            m_file.reset();
        } else {
            m_file->resize(m_end);
        }
    }

    std::list<Entry*> m_entries;
    std::list<Picture*> m_inMemory;
    /// The same by their images' cache keys.
    std::map<qint64, std::weak_ptr<Picture>> m_known;
    qint64 m_bytes = 0;
    qint64 m_limit = HVUtils::largestImageMemory();
    std::unique_ptr<QTemporaryFile> m_file;
    qint64 m_end = 0;
    /// Places in the file whose pixels are no longer needed, and their sizes.
    std::map<qint64, qint64> m_gaps;
};

StepPixels::Store& StepPixels::store()
{
    // Never destroyed: the last steps may go while the program ends.
    static Store* const store = new Store;
    return *store;
}

StepPixels::StepPixels() = default;

StepPixels::StepPixels(const QImage& image)
{
    keep(image);
}

StepPixels::~StepPixels()
{
    if (m_entry) store().remove(std::move(m_entry));
}

StepPixels::StepPixels(StepPixels&& other) noexcept = default;

StepPixels& StepPixels::operator=(StepPixels&& other) noexcept
{
    // The pixels that were here go with `other`.
    std::swap(m_entry, other.m_entry);
    return *this;
}

void StepPixels::keep(const QImage& image)
{
    if (m_entry) store().remove(std::move(m_entry));
    if (!image.isNull()) m_entry = store().add(image);
}

QImage StepPixels::image() const
{
    if (!m_entry) return {};
    const Picture& picture = *m_entry->picture;
    return picture.place < 0 ? picture.image : store().read(picture);
}

QImage StepPixels::take()
{
    const QImage result = image();
    keep({});
    return result;
}

void StepPixels::assignTo(const QUndoCommand* step)
{
    store().assignTo(step);
}

void StepPixels::fetch(const QUndoCommand* step)
{
    store().fetch(step);
}

void StepPixels::setMemoryLimit(qint64 bytes)
{
    store().setLimit(bytes);
}

QList<QImage> StepPixels::inMemory()
{
    return store().inMemory();
}

void StepContent::keep(const LayerContent& content)
{
    m_pixels.keep(content.pixels());
    m_rest = LayerContent(QImage(), content.rect(), content.text());
}

LayerContent StepContent::content() const
{
    return {m_pixels.image(), m_rest.rect(), m_rest.text()};
}

LayerContent StepContent::take()
{
    const LayerContent result = content();
    keep({});
    return result;
}
