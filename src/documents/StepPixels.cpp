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

struct StepPixels::Entry
{
    /// Null while the pixels lie in the file.
    QImage image;
    QSize size;
    QImage::Format format;
    qint64 bytes;
    qint64 place = -1;
    const QUndoCommand* step = nullptr;
    /// In the store's list of its kind.
    std::list<Entry*>::iterator self;
};

/// Knows all kept pictures, the oldest first, and the file that takes what is too much. The file
/// has no name and is there only as long as something lies in it.
class StepPixels::Store
{
public:
    void add(Entry* entry)
    {
        entry->self = m_inMemory.insert(m_inMemory.end(), entry);
        m_bytes += entry->bytes;
        makeRoom();
    }

    void remove(Entry* entry)
    {
        if (entry->place < 0) {
            m_inMemory.erase(entry->self);
            m_bytes -= entry->bytes;
        } else {
            m_onDisk.erase(entry->self);
            release(entry->place, entry->bytes);
        }
    }

    QImage read(const Entry& entry)
    {
        QImage image(entry.size, entry.format);
        bool isRead = !image.isNull() && m_file && m_file->seek(entry.place);
        const qint64 rowBytes = entry.bytes / entry.size.height();
        for (int y = 0; isRead && y < entry.size.height(); ++y)
            isRead = m_file->read(reinterpret_cast<char*>(image.scanLine(y)), rowBytes) == rowBytes;
        if (isRead) return image;
        qWarning() << "The history can't be read back";
        return {};
    }

    void assignTo(const QUndoCommand* step)
    {
        // New ones stand at the end, unless they went to the disk at once.
        for (const auto* entries : {&m_inMemory, &m_onDisk})
            for (auto entry = entries->rbegin(); entry != entries->rend(); ++entry)
                if (!(*entry)->step) (*entry)->step = step;
    }

    void fetch(const QUndoCommand* step)
    {
        QList<Entry*> entries;
        std::copy_if(m_onDisk.begin(), m_onDisk.end(), std::back_inserter(entries),
                     [=](const Entry* entry) { return entry->step == step; });
        if (entries.isEmpty()) return;
        const auto readAll = [&](const LongWork::Report& report) {
            QList<QImage> images;
            for (const Entry* entry : entries) {
                images.append(read(*entry));
                report(int(100 * images.size() / entries.size()));
            }
            return images;
        };
        const QString text = QCoreApplication::translate("StepPixels", "Reading the history...");
        const QList<QImage> images = LongWork::run(text, readAll);
        for (qsizetype i = 0; i < entries.size(); ++i)
            if (!images[i].isNull()) bringBack(entries[i], images[i]);
    }

    void setLimit(qint64 bytes)
    {
        m_limit = bytes;
        makeRoom();
    }
    QList<QImage> inMemory() const
    {
        QList<QImage> pictures;
        for (const Entry* entry : m_inMemory) pictures.append(entry->image);
        return pictures;
    }

private:
    void makeRoom()
    {
        for (auto next = m_inMemory.begin(); m_bytes > m_limit && next != m_inMemory.end();) {
            Entry* entry = *next++;
            // A layer that still shows the same pixels would keep them in memory.
            if (!entry->image.isDetached()) continue;
            if (!write(entry)) return;
            m_onDisk.splice(m_onDisk.end(), m_inMemory, entry->self);
            m_bytes -= entry->bytes;
            entry->image = QImage();
        }
    }

    void bringBack(Entry* entry, const QImage& image)
    {
        release(std::exchange(entry->place, -1), entry->bytes);
        entry->image = image;
        m_inMemory.splice(m_inMemory.end(), m_onDisk, entry->self);
        m_bytes += entry->bytes;
    }

    bool write(Entry* entry)
    {
        if (!m_file && !open()) return false;
        const qint64 place = freePlace(entry->bytes);
        bool isWritten = m_file->seek(place);
        const qint64 rowBytes = entry->bytes / entry->size.height();
        for (int y = 0; isWritten && y < entry->size.height(); ++y) {
            const auto* row = reinterpret_cast<const char*>(entry->image.constScanLine(y));
            isWritten = m_file->write(row, rowBytes) == rowBytes;
        }
        if (isWritten) {
            entry->place = place;
        } else {
            qWarning() << "The history stays in memory:" << m_file->errorString();
            release(place, entry->bytes);
        }
        return isWritten;
    }

    bool open()
    {
        // Not the folder for temporary files, which may lie in memory itself.
        const QString folder = QStandardPaths::writableLocation(QStandardPaths::CacheLocation);
        QDir().mkpath(folder);
        m_file = std::make_unique<QTemporaryFile>(folder + "/history");
        if (m_file->open()) return true;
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

    std::list<Entry*> m_inMemory;
    std::list<Entry*> m_onDisk;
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
    if (m_entry) store().remove(m_entry.get());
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
    if (m_entry) store().remove(m_entry.get());
    m_entry.reset();
    if (image.isNull()) return;
    const qint64 rowBytes = (qint64(image.width()) * image.depth() + 7) / 8;
    m_entry = std::make_unique<Entry>(Entry{.image = image,
                                            .size = image.size(),
                                            .format = image.format(),
                                            .bytes = rowBytes * image.height(),
                                            .self = {}});
    store().add(m_entry.get());
}

QImage StepPixels::image() const
{
    if (!m_entry) return {};
    return m_entry->place < 0 ? m_entry->image : store().read(*m_entry);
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
