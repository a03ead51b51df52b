#include "imaging/Reader.h"

#include "hv_utils/hvu_limits.h"
#include "imaging/Formats.h"
#include "imaging/PictureProcess.h"

namespace imaging {

namespace {

std::unique_ptr<PictureFile> openFile(const QString& path, const QByteArray& name,
                                      const std::stop_token& stop)
{
    const int index = name.isEmpty() ? -1 : formatIndex(name);
    switch (index < 0 ? Codec::None : formats()[index].reader) {
    case Codec::Module:
    case Codec::Qt:
        return openInProcess(path, name, stop);
    case Codec::Png:
        return openPngFile(path, stop);
    case Codec::Jpeg:
        return openJpegFile(path, stop);
    case Codec::Targa:
        return openTargaFile(path);
    case Codec::None:
    case Codec::Webp:
        break;
    }
    return nullptr;
}

} // namespace

/// What `work` gives, or nothing: damaged files make the libraries throw.
template <class Work>
auto Reader::guarded(Work work) -> decltype(work())
{
    try {
        if (auto result = work()) return result;
    } catch (const std::bad_alloc&) {
        m_lacksMemory = true;
    } catch (const std::exception&) {
        // Whatever else it is, there is no picture.
    }
    m_lacksMemory |= HVUtils::lacksMemory();
    return nullptr;
}

Reader::Reader(const QString& path, int format, const std::stop_token& stop)
    : m_stop(stop)
    , m_file(guarded([&] {
        return openFile(path, format < 0 ? detectFormat(path) : formats().value(format).name, stop);
    }))
{
    if (stop.stop_requested()) m_file.reset();
    if (!m_file) return;
    m_info = m_file->info();
    if (!HVUtils::isUsableImageSize({m_info.width, m_info.height})) m_file.reset();
}

Reader::~Reader() = default;

bool Reader::isOpen() const
{
    return m_file != nullptr;
}

BitmapPointer Reader::load(int image, const HVUtils::Progress& progress)
{
    if (!m_file || image < 0 || image >= m_info.images) return nullptr;
    // A small file can hold more frames or pages than the machine has memory for.
    const qint64 size = m_file->loadedSize(image);
    if (size <= 0 || m_loadedBytes + size > HVUtils::largestImageMemory()) return nullptr;
    m_loadedBytes += size;
    BitmapPointer bitmap = guarded([&] { return m_file->load(image, progress); });
    if (m_stop.stop_requested()) return nullptr;
    // It can be larger than the file has said.
    if (bitmap) m_loadedBytes += qMax(0LL, qint64(bitmap->height) * bitmap->bytesPerLine - size);
    return bitmap;
}

LayerTraits Reader::traits(int image) const
{
    return m_file ? m_file->traits(image) : LayerTraits();
}

} // namespace imaging
