#include "imaging/HeaderChecks.h"

#include "hv_utils/hvu_limits.h"

#include <QDataStream>
#include <QFile>
#include <QSet>

namespace imaging {

namespace {

/// Reads the parts of a Photoshop file whose lengths are 64 bits wide in large documents.
class LayerStream
{
public:
    explicit LayerStream(QFile* file)
        : m_file(file)
        , m_stream(file)
    {
    }

    template <class T>
    T read()
    {
        T value = 0;
        m_stream >> value;
        return value;
    }
    quint64 readLength() { return m_large ? read<quint64>() : read<quint32>(); }
    void setLarge(bool large) { m_large = large; }
    void skip(qint64 length) { m_file->seek(m_file->pos() + length); }
    quint64 fileSize() const { return quint64(m_file->size()); }
    bool isSound() const { return m_stream.status() == QDataStream::Ok; }

private:
    QFile* m_file;
    QDataStream m_stream;
    bool m_large = false;
};

int colorChannels(int mode)
{
    constexpr int RGB = 3;
    constexpr int CMYK = 4;
    constexpr int LAB = 9;
    return mode == RGB || mode == LAB ? 3 : mode == CMYK ? 4 : 1;
}

/// The format allows no more in a file or a layer.
constexpr int MAXIMUM_CHANNELS = 56;

/// Group marks have no size at all.
bool isSoundSize(qint64 width, qint64 height)
{
    if (width == 0 && height == 0) return true;
    return qMin(width, height) > 0 && qMax(width, height) <= HVUtils::MAXIMUM_IMAGE_SIDE &&
           HVUtils::isUsableImageSize({int(width), int(height)});
}

/// Leaves the stream behind the layer's record.
bool isSoundLayer(LayerStream& stream, int colors)
{
    constexpr int BLENDING = 12;
    const qint64 top = stream.read<qint32>();
    const qint64 left = stream.read<qint32>();
    const qint64 bottom = stream.read<qint32>();
    const qint64 right = stream.read<qint32>();
    if (!isSoundSize(right - left, bottom - top)) return false;
    const int channels = stream.read<quint16>();
    if (channels > MAXIMUM_CHANNELS) return false;
    QSet<int> found;
    for (int i = 0; i < channels && stream.isSound(); ++i) {
        const int channel = stream.read<qint16>();
        if (channel >= 0 && channel < colors) found.insert(channel);
        if (stream.readLength() > stream.fileSize()) return false;
    }
    stream.skip(BLENDING);
    stream.skip(stream.read<quint32>());
    return stream.isSound() && found.size() == colors;
}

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

} // namespace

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

bool hasSoundLayers(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return false;
    constexpr int SIGNATURE = 4;
    constexpr int RESERVED = 6;
    constexpr int SIZE = 8;
    LayerStream stream(&file);
    stream.skip(SIGNATURE);
    stream.setLarge(stream.read<quint16>() == 2);
    stream.skip(RESERVED);
    const int channels = stream.read<quint16>();
    stream.skip(SIZE);
    const int depth = stream.read<quint16>();
    const int mode = stream.read<quint16>();
    const int colors = colorChannels(mode);
    if (channels < colors || channels > MAXIMUM_CHANNELS) return false;
    // Black and white pictures have one bit a pixel, and no others do.
    if ((mode == 0) != (depth == 1)) return false;
    // The palette and the document's own settings.
    stream.skip(stream.read<quint32>());
    stream.skip(stream.read<quint32>());
    if (stream.readLength() == 0 || stream.readLength() == 0) return stream.isSound();
    const int layers = qAbs(int(stream.read<qint16>()));
    for (int i = 0; i < layers; ++i)
        if (!isSoundLayer(stream, colors)) return false;
    return stream.isSound();
}

} // namespace imaging
