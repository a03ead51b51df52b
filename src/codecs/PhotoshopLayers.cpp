#include "codecs/PhotoshopLayers.h"

#include "hv_utils/hvu_limits.h"

#include <QFile>
#include <QList>

#include <zlib.h>

namespace {

constexpr int PLAIN = 0;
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
};

class LayerUnzipper
{
public:
    explicit LayerUnzipper(QByteArrayView file)
        : m_file(file)
        , m_lengthSize(number(4, 2) == 2 ? 8 : 4)
    {
    }

    QByteArray run();

private:
    /// 0 beyond the end of the file.
    qint64 number(qint64 place, int size) const;
    void setLength(qint64 place, qint64 length);
    void findChannels();
    bool isZipped(const Channel& channel) const;
    bool appendUnzipped(const Channel& channel);

    QByteArrayView m_file;
    /// Large documents have longer lengths.
    int m_lengthSize;
    /// Where the part with all layers begins.
    qint64 m_layers = 0;
    QList<Channel> m_channels;
    QByteArray m_result;
};

qint64 LayerUnzipper::number(qint64 place, int size) const
{
    if (place < 0 || place + size > m_file.size()) return 0;
    quint64 value = 0;
    for (int i = 0; i < size; ++i) value = value << 8 | uchar(m_file[place + i]);
    return qint64(value);
}

void LayerUnzipper::setLength(qint64 place, qint64 length)
{
    for (int i = m_lengthSize - 1; i >= 0; --i, length >>= 8) m_result[place + i] = char(length);
}

void LayerUnzipper::findChannels()
{
    constexpr int HEADER = 26;
    constexpr int DEPTH = 22;
    const qint64 depth = number(DEPTH, 2);
    // The palette and the resources come first.
    const qint64 resources = HEADER + 4 + number(HEADER, 4);
    m_layers = resources + 4 + number(resources, 4);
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
        const qint64 channels = number(place + 16, 2);
        place += 18;
        for (int n = 0; n < channels; ++n, place += 2 + m_lengthSize) {
            // Masks have sizes of their own, and nobody looks at them.
            const bool isMask = qint16(number(place, 2)) < -1;
            m_channels.append({place + 2, 0, number(place + 2, m_lengthSize),
                               isMask ? 0 : (width * depth + 7) / 8 * height});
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

bool LayerUnzipper::isZipped(const Channel& channel) const
{
    return channel.length > PACKING_SIZE && number(channel.start, PACKING_SIZE) == ZIPPED;
}

bool LayerUnzipper::appendUnzipped(const Channel& channel)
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

QByteArray LayerUnzipper::run()
{
    findChannels();
    if (std::none_of(m_channels.begin(), m_channels.end(),
                     [this](const Channel& channel) { return isZipped(channel); }))
        return {};
    const qint64 end = m_channels.last().start + m_channels.last().length;
    if (end > m_file.size()) return {};
    m_result = m_file.first(m_channels.first().start).toByteArray();
    for (const Channel& channel : m_channels) {
        if (!isZipped(channel))
            m_result += m_file.sliced(channel.start, channel.length);
        else if (!appendUnzipped(channel))
            return {};
    }
    const qint64 growth = m_result.size() - end;
    for (const qint64 place : {m_layers, m_layers + m_lengthSize})
        setLength(place, number(place, m_lengthSize) + growth);
    return m_result.append(m_file.sliced(end));
}

} // namespace

QByteArray withUnzippedLayers(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const uchar* bytes = file.map(0, file.size());
    return bytes ? LayerUnzipper(QByteArrayView(bytes, file.size())).run() : QByteArray();
}
