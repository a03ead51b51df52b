#include "codecs/PhotoshopLayers.h"

#include "hv_utils/hvu_limits.h"

#include <QList>

#include <zlib.h>

namespace {

constexpr int PLAIN = 0;
constexpr int PACKED_ROWS = 1;
constexpr int ZIPPED = 2;
constexpr int PACKING_SIZE = 2;

/// The pixels of one colour of a layer.
struct Channel
{
    /// Where the file says how long the data is.
    qint64 lengthPlace = 0;
    qint64 start = 0;
    qint64 length = 0;
    qint64 plainLength = 0;
    qint64 rows = 0;
};

class LayerMender
{
public:
    explicit LayerMender(const QString& path);

    std::optional<QByteArray> unzipped();
    QByteArray withoutBlocks();
    /// Where the file says which rectangles the layers without pixels cover.
    QList<qint64> emptyLayers();

private:
    /// 0 beyond the end of the file.
    qint64 number(qint64 place, int size) const;
    void setLength(qint64 place, qint64 length);
    void findLayers();
    void findChannels();
    int packing(const Channel& channel) const;
    bool hasSoundRows(const Channel& channel) const;
    bool appendUnzipped(const Channel& channel);

    QFile m_source;
    QByteArrayView m_file;
    /// Large documents have longer lengths.
    int m_lengthSize = 4;
    /// Where the part with all layers begins.
    qint64 m_layers = 0;
    QList<Channel> m_channels;
    QList<qint64> m_emptyLayers;
    QByteArray m_result;
};

LayerMender::LayerMender(const QString& path)
    : m_source(path)
{
    if (!m_source.open(QIODevice::ReadOnly)) return;
    if (const uchar* bytes = m_source.map(0, m_source.size()))
        m_file = QByteArrayView(bytes, m_source.size());
    constexpr int VERSION = 4;
    if (number(VERSION, 2) == 2) m_lengthSize = 8;
}

qint64 LayerMender::number(qint64 place, int size) const
{
    if (place < 0 || place + size > m_file.size()) return 0;
    quint64 value = 0;
    for (int i = 0; i < size; ++i) value = value << 8 | uchar(m_file[place + i]);
    return qint64(value);
}

void LayerMender::setLength(qint64 place, qint64 length)
{
    for (int i = m_lengthSize - 1; i >= 0; --i, length >>= 8) m_result[place + i] = char(length);
}

void LayerMender::findLayers()
{
    constexpr int HEADER = 26;
    // The palette and the resources come first.
    const qint64 resources = HEADER + 4 + number(HEADER, 4);
    m_layers = resources + 4 + number(resources, 4);
}

void LayerMender::findChannels()
{
    findLayers();
    constexpr int DEPTH = 22;
    const qint64 depth = number(DEPTH, 2);
    const bool hasLayers =
        number(m_layers, m_lengthSize) != 0 && number(m_layers + m_lengthSize, m_lengthSize) != 0;
    if (!hasLayers) return;
    qint64 place = m_layers + 2 * m_lengthSize;
    const int layers = qAbs(qint16(number(place, 2)));
    place += 2;
    for (int i = 0; i < layers && place < m_file.size(); ++i) {
        const auto side = [&](int first, int last) {
            return qint64(qint32(number(place + last, 4))) - qint32(number(place + first, 4));
        };
        const qint64 height = side(0, 8);
        const qint64 width = side(4, 12);
        if (qMin(width, height) <= 0) m_emptyLayers.append(place);
        const qint64 channels = number(place + 16, 2);
        place += 18;
        for (int n = 0; n < channels; ++n, place += 2 + m_lengthSize) {
            // Masks have sizes of their own, and nobody looks at them.
            const bool isMask = qint16(number(place, 2)) < -1;
            const qint64 rows = isMask ? 0 : height;
            m_channels.append({place + 2, 0, number(place + 2, m_lengthSize),
                               (width * depth + 7) / 8 * rows, rows});
        }
        constexpr int BLENDING = 12;
        place += BLENDING;
        place += 4 + number(place, 4);
    }
    for (Channel& channel : m_channels) {
        channel.start = place;
        place += channel.length;
    }
}

int LayerMender::packing(const Channel& channel) const
{
    return channel.length > PACKING_SIZE ? int(number(channel.start, PACKING_SIZE)) : PLAIN;
}

bool LayerMender::hasSoundRows(const Channel& channel) const
{
    // Other documents' rows have lengths of 16 bits, and a wrong one costs only that layer.
    constexpr int SIZE = 4;
    if (packing(channel) != PACKED_ROWS || m_lengthSize != 2 * SIZE) return true;
    const qint64 lengths = channel.start + PACKING_SIZE;
    for (qint64 row = 0; row < channel.rows; ++row)
        if (number(lengths + row * SIZE, SIZE) > channel.length) return false;
    return true;
}

bool LayerMender::appendUnzipped(const Channel& channel)
{
    const qint64 size = m_result.size();
    if (channel.plainLength < 0 || size + channel.plainLength > HVUtils::largestImageMemory())
        return false;
    m_result.append(PACKING_SIZE, char(PLAIN));
    setLength(channel.lengthPlace, PACKING_SIZE + channel.plainLength);
    if (channel.plainLength == 0) return true;
    m_result.resize(size + PACKING_SIZE + channel.plainLength);
    uLongf length = uLongf(channel.plainLength);
    const auto* source = reinterpret_cast<const Bytef*>(m_file.data()) + channel.start;
    auto* target = reinterpret_cast<Bytef*>(m_result.data()) + size;
    return uncompress(target + PACKING_SIZE, &length, source + PACKING_SIZE,
                      uLong(channel.length - PACKING_SIZE)) == Z_OK &&
           length == uLongf(channel.plainLength);
}

std::optional<QByteArray> LayerMender::unzipped()
{
    findChannels();
    bool isPacked = false;
    for (const Channel& channel : m_channels) {
        if (!hasSoundRows(channel)) return {};
        isPacked = isPacked || packing(channel) == ZIPPED;
    }
    if (!isPacked) return QByteArray();
    const qint64 end = m_channels.last().start + m_channels.last().length;
    if (end > m_file.size()) return QByteArray();
    m_result = m_file.first(m_channels.first().start).toByteArray();
    for (const Channel& channel : m_channels) {
        if (packing(channel) != ZIPPED)
            m_result += m_file.sliced(channel.start, channel.length);
        else if (!appendUnzipped(channel))
            return QByteArray();
    }
    const qint64 growth = m_result.size() - end;
    for (const qint64 place : {m_layers, m_layers + m_lengthSize})
        setLength(place, number(place, m_lengthSize) + growth);
    return m_result.append(m_file.sliced(end));
}

QByteArray LayerMender::withoutBlocks()
{
    findLayers();
    const qint64 start = m_layers + m_lengthSize;
    const qint64 length = number(m_layers, m_lengthSize);
    const qint64 layers = number(start, m_lengthSize);
    if (qMin(length, layers) < 0 || qMax(length, layers) > m_file.size()) return {};
    constexpr int MASK_LENGTH = 4;
    const qint64 mask = start + m_lengthSize + layers;
    const qint64 blocks = mask + MASK_LENGTH + number(mask, MASK_LENGTH);
    const qint64 end = start + length;
    if (blocks >= end || end > m_file.size()) return {};
    m_result = m_file.first(blocks).toByteArray();
    setLength(m_layers, blocks - start);
    return m_result.append(m_file.sliced(end));
}

QList<qint64> LayerMender::emptyLayers()
{
    findChannels();
    return m_emptyLayers;
}

} // namespace

std::optional<QByteArray> withUnzippedLayers(const QString& path)
{
    return LayerMender(path).unzipped();
}

QByteArray withoutLayerBlocks(const QString& path)
{
    return LayerMender(path).withoutBlocks();
}

QByteArrayView withFilledLayers(QFile* file)
{
    const QList<qint64> places = LayerMender(file->fileName()).emptyLayers();
    if (places.isEmpty() || !file->open(QIODevice::ReadOnly)) return {};
    const qint64 size = file->size();
    uchar* bytes = file->map(0, size, QFile::MapPrivateOption);
    if (!bytes) return {};
    // Top, left, bottom and right.
    constexpr QByteArrayView PIXEL("\0\0\0\0\0\0\0\0\0\0\0\1\0\0\0\1", 16);
    for (const qint64 place : places)
        if (place + PIXEL.size() <= size) std::copy(PIXEL.begin(), PIXEL.end(), bytes + place);
    return QByteArrayView(bytes, size);
}
