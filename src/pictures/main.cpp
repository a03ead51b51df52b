// Reads and writes picture files for Tessaro, which starts it (openInProcess()): damaged files make
// the libraries crash, hang or take all memory.
#include "hv_utils/hvu_helper.h"
#include "hv_utils/hvu_limits.h"
#include "imaging/Codecs.h"
#include "imaging/Formats.h"
#include "imaging/PictureMessages.h"
#include "imaging/Writer.h"

#include <QGuiApplication>

#include <cstdlib>
#include <exception>
#ifdef __GLIBC__
#include <limits>
#include <malloc.h>
#endif

using namespace imaging;

namespace {

class PictureServer
{
public:
    explicit PictureServer(const HVUtils::HelperFiles& files)
        : m_program(files.program)
        , m_window(files.program, files.memory)
    {
    }

    /// Until the program ends.
    void serve();

private:
    void work(const QByteArray& message);
    void open(QDataStream& job);
    void load(int image);
    void encode(QDataStream& job);
    template <class T>
    void answer(const T& value, const void* data = nullptr, qint64 size = 0) const
    {
        HVUtils::sendMessage(m_program, PictureNews::Answer, value, size);
        m_window.send(data, size);
    }

    int m_program;
    DataWindow m_window;
    const HVUtils::Progress m_progress = [this](int percent) {
        HVUtils::sendMessage(m_program, PictureNews::Progress, percent);
    };
    std::unique_ptr<PictureFile> m_file;
};

void PictureServer::serve()
{
    while (const auto message =
               m_file ? HVUtils::receiveMessage(m_program) : HVUtils::nextJob(m_program))
        work(*message);
}

void PictureServer::work(const QByteArray& message)
{
    QDataStream stream(message);
    PictureJob job{};
    int image = 0;
    stream >> job;
    switch (job) {
    case PictureJob::Prepare:
        codecs();
        return;
    case PictureJob::Open:
        return open(stream);
    case PictureJob::Size:
        stream >> image;
        return answer(m_file->loadedSize(image));
    case PictureJob::Traits:
        stream >> image;
        return answer(m_file->traits(image));
    case PictureJob::Load:
        stream >> image;
        return load(image);
    case PictureJob::Close:
        m_file.reset();
        return answer(true);
    case PictureJob::Encode:
        return encode(stream);
    }
}

void PictureServer::open(QDataStream& job)
{
    QString path;
    QByteArray format;
    job >> path >> format;
    if (formats().value(formatIndex(format)).reader == Codec::Qt)
        m_file = openQtFile(path, format);
    else if (codecs())
        m_file = codecs()->open(path, format);
    answer(m_file ? m_file->info() : Info());
}

void PictureServer::load(int image)
{
    BitmapPointer bitmap;
    try {
        bitmap = m_file->load(image, m_progress);
    } catch (const std::exception&) {
        // Mostly for want of memory, which other images of the file may not need.
    }
    if (!bitmap) return answer(PicturePlace());
    answer(PicturePlace{{bitmap->width, bitmap->height}, {bitmap->xOffset, bitmap->yOffset}},
           bitmap->data, qint64(bitmap->height) * bitmap->bytesPerLine);
}

void PictureServer::encode(QDataStream& job)
{
    QSize size;
    Format format;
    SaveOptions options{.progress = m_progress};
    job >> size >> format.name >> format.suffix >> options.dpi >> options.quality;
    const BitmapPointer bitmap = allocate(ARGB, size.width(), size.height(), 4);
    if (!bitmap) std::_Exit(EXIT_FAILURE); // the pixels are on their way
    m_window.receive(bitmap->data, qint64(bitmap->height) * bitmap->bytesPerLine);
    const QByteArray data = codecs() ? codecs()->encode(*bitmap, format, options) : QByteArray();
    answer(!data.isEmpty(), data.constData(), data.size());
}

} // namespace

int main(int argc, char** argv)
{
    // The desktop's looks and input methods ask for a display and end the process without one.
    for (const char* plugin : {"QT_QPA_PLATFORMTHEME", "QT_IM_MODULE", "QT_IM_MODULES"})
        qunsetenv(plugin);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // Whatever a library throws in a thread of its own: nobody wants to read of it.
    std::set_terminate([] { std::_Exit(EXIT_FAILURE); });
    const QGuiApplication application(argc, argv);
    const HVUtils::HelperFiles files = HVUtils::beginHelper(argc, argv);
#ifdef __GLIBC__
    // What is freed within a job is soon needed again, such as room for some rows of a picture:
    // nextJob() gives it back.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
#endif
    // All that the machine has: raw photos need many times their size. Where it runs out before,
    // the system ends this process first.
    HVUtils::limitMemory(4 * HVUtils::largestImageMemory());
    PictureServer(files).serve();
}
