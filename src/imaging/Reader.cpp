#include "imaging/Reader.h"

#include "hv_utils/hvu_limits.h"
#include "imaging/Codecs.h"
#include "imaging/Formats.h"
#include "imaging/PictureFile.h"

namespace imaging {

namespace {

std::unique_ptr<PictureFile> openFile(const QString& path, const QByteArray& name)
{
    const int index = name.isEmpty() ? -1 : formatIndex(name);
    switch (index < 0 ? Codec::None : formats()[index].reader) {
    case Codec::Module:
        return codecs() ? codecs()->open(path, name) : nullptr;
    case Codec::Png:
        return openPngFile(path);
    case Codec::Jpeg:
        return openJpegFile(path);
    case Codec::Targa:
        return openTargaFile(path);
    case Codec::Qt:
        return openQtFile(path, name);
    default:
        return nullptr;
    }
}

/// What `work` gives, or nothing: damaged files make the libraries throw, mostly for want of
/// memory.
template <class Work>
auto guarded(Work work) -> decltype(work())
{
    try {
        return work();
    } catch (const std::exception&) {
        return nullptr;
    }
}

} // namespace

Reader::Reader(const QString& path, int format)
    : m_file(guarded([&] {
        return openFile(path, format < 0 ? detectFormat(path) : formats().value(format).name);
    }))
{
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
    return guarded([&] { return m_file->load(image, progress); });
}

LayerTraits Reader::traits(int image) const
{
    return m_file ? m_file->traits(image) : LayerTraits();
}

} // namespace imaging
