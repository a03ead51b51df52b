#include "imaging/PictureProcess.h"

#include "hv_utils/hvu_helperprocess.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_parallel.h"
#include "imaging/Formats.h"
#include "imaging/PictureMessages.h"
#include "imaging/Writer.h"

#include <QElapsedTimer>
#include <QFileInfo>

#include <new>
#include <poll.h>

using HVUtils::HelperProcess;

namespace imaging {

namespace {

/// Works for one file, and answers what it is asked. Once the process has ended, all answers are
/// empty; whoever notices that the system has killed it gets a std::bad_alloc. A file may have got
/// hold of it: whoever asks checks what comes back.
class PictureProcess
{
public:
    PictureProcess()
    {
        if (!m_process->isAlive()) m_process.reset();
    }
    ~PictureProcess()
    {
        // Nobody may end it once it is back.
        m_stop.reset();
        try {
            ask(PictureJob::Close);
            if (answer<bool>()) HelperProcess::giveBack(std::move(m_process));
        } catch (const std::exception&) {
            // No memory for messages: the process ends with this object.
        }
    }
    PictureProcess(const PictureProcess&) = delete;
    PictureProcess& operator=(const PictureProcess&) = delete;

    /// Whoever waits for it then finds it gone.
    void endWith(const std::stop_token& stop)
    {
        if (m_process)
            m_stop.emplace(stop, [socket = m_process->socket()] { shutdown(socket, SHUT_RDWR); });
    }

    template <class... Parts>
    void ask(const Parts&... parts)
    {
        // An answer that nobody has taken would be in the way.
        if (m_isAsked) end();
        m_isAsked = true;
        if (m_process && !HVUtils::sendMessage(m_process->socket(), parts...)) lose();
    }
    /// What belongs to the question.
    void giveData(const void* data, qint64 size)
    {
        if (m_process && !window().send(data, size)) lose();
    }

    template <class T>
    T answer(const HVUtils::Progress& progress = {})
    {
        T result{};
        while (m_process && waitForNews()) {
            const std::optional<QByteArray> message = HVUtils::receiveMessage(m_process->socket());
            if (!message) break;
            QDataStream stream(*message);
            PictureNews kind{};
            stream >> kind;
            if (kind == PictureNews::Answer) {
                stream >> result >> m_dataSize;
                m_isAsked = m_dataSize != 0;
                return result;
            }
            int percent = 0;
            stream >> percent;
            if (progress) progress(qBound(0, percent, 100));
        }
        if (m_process) lose();
        m_dataSize = 0;
        return result;
    }
    /// What comes with the answer.
    qint64 dataSize() const { return m_dataSize; }
    bool takeData(void* place)
    {
        if (m_process && !window().receive(place, m_dataSize)) lose();
        m_isAsked = false;
        return m_process != nullptr;
    }

private:
    /// Large files and slow disks take their time, but some files have the libraries wait for a
    /// device: false when the process has done nothing for long.
    bool waitForNews() const
    {
        // In milliseconds.
        constexpr int LONGEST_REST = 30'000;
        constexpr int LONGEST_WITHOUT_MEMORY = 5000;
        constexpr int BETWEEN_LOOKS = 1000;
        pollfd news{m_process->socket(), POLLIN, 0};
        qint64 work = m_process->workDone();
        QElapsedTimer rest;
        rest.start();
        while (rest.elapsed() < LONGEST_REST) {
            if (poll(&news, 1, BETWEEN_LOOKS) > 0) return true;
            const qint64 workNow = m_process->workDone();
            if (std::exchange(work, workNow) != workNow) rest.restart();
            // The libraries also wait for threads that the system has refused them.
            if (rest.elapsed() > LONGEST_WITHOUT_MEMORY && HVUtils::lacksMemory()) break;
        }
        return false;
    }
    DataWindow window() const { return {m_process->socket(), m_process->memory()}; }
    void end()
    {
        m_stop.reset(); // first, as its socket's number may soon be another's
        m_process.reset();
    }
    /// For one that says no more.
    void lose()
    {
        const bool isKilled = m_process->isKilled();
        end();
        if (isKilled) throw std::bad_alloc();
    }

    bool m_isAsked = false;
    qint64 m_dataSize = 0;
    std::unique_ptr<HelperProcess> m_process = HelperProcess::take("pictures");
    std::optional<std::stop_callback<std::function<void()>>> m_stop;
};

/// A bitmap whose memory the system has handed out already, on all cores: that can take longer than
/// to fill it.
BitmapPointer allocateFetched(const QSize& size)
{
    constexpr qint64 PAGE = 4096;
    constexpr qint64 PART = 1 << 21;
    BitmapPointer bitmap = allocate(ARGB, size.width(), size.height(), 4);
    if (!bitmap) return nullptr;
    const qint64 bytes = qint64(bitmap->height) * bitmap->bytesPerLine;
    HVUtils::inParallel(int(bytes / PART), [&](int part) {
        for (qint64 i = 0; i < PART; i += PAGE) bitmap->data[part * PART + i] = 0;
    });
    return bitmap;
}

class ServedFile : public PictureFile
{
public:
    bool open(const QString& path, const QByteArray& format, const std::stop_token& stop);

    qint64 loadedSize(int image) const override;
    BitmapPointer load(int image, const HVUtils::Progress& progress) override;
    LayerTraits traits(int image) const override;

private:
    mutable PictureProcess m_process;
};

bool ServedFile::open(const QString& path, const QByteArray& format, const std::stop_token& stop)
{
    m_process.endWith(stop);
    m_process.ask(PictureJob::Open, QFileInfo(path).absoluteFilePath(), format);
    m_info = m_process.answer<Info>();
    m_info.xdpi = toDpi(m_info.xdpi);
    m_info.ydpi = toDpi(m_info.ydpi);
    m_info.format = format;
    constexpr int MOST_IMAGES = 1'000'000;
    return m_info.images > 0 && m_info.images <= MOST_IMAGES;
}

qint64 ServedFile::loadedSize(int image) const
{
    m_process.ask(PictureJob::Size, image);
    const qint64 size = m_process.answer<qint64>();
    return size <= HVUtils::largestImageMemory() ? size : 0;
}

BitmapPointer ServedFile::load(int image, const HVUtils::Progress& progress)
{
    m_process.ask(PictureJob::Load, image);
    BitmapPointer bitmap;
    // Of layers only the process knows how large they are.
    const bool isWhole = m_info.images == 1;
    const auto place = m_process.answer<PicturePlace>([&](int percent) {
        if (isWhole && !bitmap) bitmap = allocateFetched({m_info.width, m_info.height});
        if (progress) progress(percent);
    });
    // Layers may lie outside the picture, but no format has room for more.
    constexpr int FARTHEST = 1 << 20;
    if (qMax(qAbs(qint64(place.offset.x())), qAbs(qint64(place.offset.y()))) > FARTHEST)
        return nullptr;
    if (!bitmap || QSize(bitmap->width, bitmap->height) != place.size) {
        bitmap.reset();
        bitmap = allocateFetched(place.size);
    }
    if (!bitmap || m_process.dataSize() != qint64(bitmap->height) * bitmap->bytesPerLine)
        return nullptr;
    bitmap->xOffset = place.offset.x();
    bitmap->yOffset = place.offset.y();
    return m_process.takeData(bitmap->data) ? std::move(bitmap) : nullptr;
}

LayerTraits ServedFile::traits(int image) const
{
    m_process.ask(PictureJob::Traits, image);
    auto traits = m_process.answer<LayerTraits>();
    constexpr int LONGEST_NAME = 255;
    traits.name.truncate(LONGEST_NAME);
    traits.opacity = qBound(0.0, traits.opacity, 1.0);
    return traits;
}

} // namespace

std::unique_ptr<PictureFile> openInProcess(const QString& path, const QByteArray& format,
                                           const std::stop_token& stop)
{
    return opened<ServedFile>(path, format, stop);
}

QByteArray encodeInProcess(const GFL_BITMAP& bitmap, const Format& format,
                           const SaveOptions& options)
{
    PictureProcess process;
    const qint64 size = qint64(bitmap.height) * bitmap.bytesPerLine;
    process.ask(PictureJob::Encode, QSize(bitmap.width, bitmap.height), format.name, format.suffix,
                options.dpi, options.quality);
    process.giveData(bitmap.data, size);
    const bool isEncoded = process.answer<bool>(options.progress);
    // Floats take four times the room, and headers some more.
    const qint64 largest = 4 * size + (1 << 20);
    if (!isEncoded || process.dataSize() <= 0 || process.dataSize() > largest) return {};
    QByteArray data(process.dataSize(), Qt::Uninitialized);
    return process.takeData(data.data()) ? data : QByteArray();
}

void prepareProcess()
{
    std::unique_ptr<HelperProcess> process = HelperProcess::take("pictures");
    if (HVUtils::sendMessage(process->socket(), PictureJob::Prepare))
        HelperProcess::giveBack(std::move(process));
}

} // namespace imaging
