#include "codecs/PhotoshopHeader.h"

#include "hv_utils/hvu_rounding.h"

#include <QDataStream>
#include <QFile>

using imaging::LayerTraits;

namespace {

struct BlendMode
{
    const char* key;
    QPainter::CompositionMode mode;
};

constexpr BlendMode BLEND_MODES[] = {
    {"mul ", QPainter::CompositionMode_Multiply},  {"scrn", QPainter::CompositionMode_Screen},
    {"over", QPainter::CompositionMode_Overlay},   {"dark", QPainter::CompositionMode_Darken},
    {"lite", QPainter::CompositionMode_Lighten},   {"div ", QPainter::CompositionMode_ColorDodge},
    {"idiv", QPainter::CompositionMode_ColorBurn}, {"hLit", QPainter::CompositionMode_HardLight},
    {"sLit", QPainter::CompositionMode_SoftLight}, {"diff", QPainter::CompositionMode_Difference},
    {"smud", QPainter::CompositionMode_Exclusion}, {"lddg", QPainter::CompositionMode_Plus},
};

QPainter::CompositionMode blendMode(const QByteArray& key)
{
    for (const BlendMode& mode : BLEND_MODES)
        if (key == mode.key) return mode.mode;
    return QPainter::CompositionMode_SourceOver;
}

/// Reads numbers and blocks; behind the end of the data all are zero or empty.
class BlockReader
{
public:
    explicit BlockReader(const QByteArray& data)
        : m_data(data)
        , m_stream(m_data)
    {
    }

    template <class T>
    T read()
    {
        T value = 0;
        m_stream >> value;
        return value;
    }
    QByteArray bytes(qint64 length)
    {
        const qint64 rest = m_data.size() - m_stream.device()->pos();
        if (length < 0 || length > rest) m_stream.setStatus(QDataStream::ReadPastEnd);
        QByteArray result(qBound(qint64(0), length, rest), '\0');
        m_stream.readRawData(result.data(), int(result.size()));
        return result;
    }
    /// A text with its length before it, filled up to a multiple of `padding`.
    QByteArray text(int padding)
    {
        const int length = read<quint8>();
        const QByteArray result = bytes(length);
        bytes((padding - (length + 1) % padding) % padding);
        return result;
    }
    bool atEnd() const { return m_stream.atEnd(); }
    bool isSound() const { return m_stream.status() == QDataStream::Ok; }

private:
    QByteArray m_data;
    QDataStream m_stream;
};

enum class Mark { None, GroupTop, GroupBottom };

/// A layer's record and what only its group needs.
struct Record
{
    PhotoshopHeader::Layer layer;
    Mark mark = Mark::None;
};

void readBlock(const QByteArray& key, const QByteArray& data, Record* record)
{
    BlockReader block(data);
    LayerTraits& traits = record->layer.traits;
    if (key == "luni") {
        constexpr quint32 LONGEST = 255;
        const quint32 length = qMin(block.read<quint32>(), LONGEST);
        QString name;
        for (quint32 i = 0; i < length && !block.atEnd(); ++i) {
            const QChar letter(block.read<quint16>());
            if (!letter.isNull()) name.append(letter);
        }
        traits.name = name;
    } else if (key == "lsct" || key == "lsdk") {
        constexpr quint32 BOTTOM = 3;
        const quint32 kind = block.read<quint32>();
        if (kind != 0) record->mark = kind == BOTTOM ? Mark::GroupBottom : Mark::GroupTop;
    } else if (key == "iOpa") {
        traits.opacity *= block.read<quint8>() / 255.0;
    }
}

/// The longest side that the format knows. Where a layer or its mask claims billions of rows, the
/// library would read the length of each.
constexpr int LONGEST_SIDE = 300'000;

bool isSoundMask(const QByteArray& data)
{
    BlockReader mask(data);
    const qint64 top = mask.read<qint32>();
    const qint64 left = mask.read<qint32>();
    const qint64 height = mask.read<qint32>() - top;
    const qint64 width = mask.read<qint32>() - left;
    return qMin(width, height) >= 0 && qMax(width, height) <= LONGEST_SIDE;
}

/// What follows the channels: mask, blending ranges, name, and blocks with all later inventions.
/// False when the mask is damaged.
bool readExtras(const QByteArray& data, Record* record)
{
    BlockReader extras(data);
    if (!isSoundMask(extras.bytes(extras.read<quint32>()))) return false;
    extras.bytes(extras.read<quint32>());
    record->layer.traits.name = QString::fromLatin1(extras.text(4));
    while (!extras.atEnd() && extras.isSound()) {
        constexpr int SIGNATURE = 4;
        constexpr int KEY = 4;
        extras.bytes(SIGNATURE);
        const QByteArray key = extras.bytes(KEY);
        const quint32 length = extras.read<quint32>();
        readBlock(key, extras.bytes(length), record);
        if (length % 2 != 0 && !extras.atEnd()) extras.bytes(1);
    }
    return true;
}

/// Groups lie between two marks, the upper of which has the group's own traits.
QList<PhotoshopHeader::Layer> withGroups(const QList<Record>& records)
{
    QList<LayerTraits> groups;
    QList<PhotoshopHeader::Layer> result;
    for (qsizetype i = records.size() - 1; i >= 0; --i) {
        PhotoshopHeader::Layer layer = records[i].layer;
        if (records[i].mark == Mark::GroupBottom && !groups.isEmpty()) groups.removeLast();
        if (!groups.isEmpty()) {
            layer.traits.opacity *= groups.last().opacity;
            layer.traits.visible = layer.traits.visible && groups.last().visible;
        }
        if (records[i].mark == Mark::GroupTop) groups.append(layer.traits);
        if (records[i].mark != Mark::None) layer.isEmpty = true;
        result.prepend(layer);
    }
    return result;
}

/// Reads the file from its start; what it can't have marks it as damaged.
class HeaderReader
{
public:
    explicit HeaderReader(const QString& path)
        : m_file(path)
        , m_stream(&m_file)
    {
    }

    std::optional<PhotoshopHeader> read();

private:
    template <class T>
    T number()
    {
        T value = 0;
        m_stream >> value;
        return value;
    }
    /// Large documents have lengths of 64 bits.
    quint64 length() { return m_large ? number<quint64>() : number<quint32>(); }
    /// A part with its length before it.
    QByteArray part();
    bool isSound() const { return m_stream.status() == QDataStream::Ok; }
    void readResources(const QByteArray& resources);
    void readLayers();
    void readRecord(Record* record);

    QFile m_file;
    QDataStream m_stream;
    bool m_large = false;
    PhotoshopHeader m_header;
};

std::optional<PhotoshopHeader> HeaderReader::read()
{
    constexpr int VERSION = 4;
    constexpr int MODE = 24;
    if (!m_file.open(QIODevice::ReadOnly)) return {};
    m_file.seek(VERSION);
    m_large = number<quint16>() == 2;
    m_file.seek(MODE);
    m_header.mode = number<quint16>();
    // The palette comes first.
    part();
    readResources(part());
    readLayers();
    return isSound() ? std::optional(m_header) : std::nullopt;
}

QByteArray HeaderReader::part()
{
    const qint64 size = number<quint32>();
    const QByteArray data = m_file.read(qMin(size, m_file.size()));
    if (data.size() != size) m_stream.setStatus(QDataStream::ReadPastEnd);
    return data;
}

void HeaderReader::readResources(const QByteArray& resources)
{
    constexpr int RESOLUTION = 0x03ed;
    BlockReader reader(resources);
    while (!reader.atEnd() && reader.isSound()) {
        constexpr int SIGNATURE = 4;
        reader.bytes(SIGNATURE);
        const int kind = reader.read<quint16>();
        reader.text(2);
        const quint32 length = reader.read<quint32>();
        const QByteArray data = reader.bytes(length);
        if (length % 2 != 0 && !reader.atEnd()) reader.bytes(1);
        BlockReader block(data);
        if (kind == RESOLUTION) {
            // In 1/65,536 dots an inch, whatever unit the numbers are shown in.
            const auto dpi = [](quint32 value) { return HVUtils::roundHalfUp(value / 65536.0); };
            m_header.resolution.x = dpi(block.read<quint32>());
            block.read<quint32>();
            m_header.resolution.y = dpi(block.read<quint32>());
        }
    }
}

void HeaderReader::readLayers()
{
    if (length() == 0 || length() == 0) return;
    // A negative count says that the merged picture has alpha.
    const int count = qAbs(number<qint16>());
    QList<Record> records;
    for (int i = 0; i < count && isSound(); ++i) {
        Record record;
        readRecord(&record);
        records.append(record);
    }
    m_header.layers = withGroups(records);
}

void HeaderReader::readRecord(Record* record)
{
    constexpr int SIGNATURE = 4;
    constexpr int KEY = 4;
    constexpr int HIDDEN = 2;
    const qint64 top = number<qint32>();
    const qint64 left = number<qint32>();
    const qint64 height = number<qint32>() - top;
    const qint64 width = number<qint32>() - left;
    // Layers without pixels have no size, or one of -1.
    record->layer.isEmpty = qMin(width, height) <= 0;
    if (qMin(width, height) < -1 || qMax(width, height) > LONGEST_SIDE)
        m_stream.setStatus(QDataStream::ReadCorruptData);
    const int channels = number<quint16>();
    for (int i = 0; i < channels && isSound(); ++i) {
        number<qint16>();
        length();
    }

    m_file.skip(SIGNATURE);
    LayerTraits& traits = record->layer.traits;
    traits.mode = blendMode(m_file.read(KEY));
    traits.opacity = number<quint8>() / 255.0;
    number<quint8>();
    traits.visible = !(number<quint8>() & HIDDEN);
    number<quint8>();
    if (!readExtras(part(), record)) m_stream.setStatus(QDataStream::ReadCorruptData);
}

} // namespace

std::optional<PhotoshopHeader> readPhotoshopHeader(const QString& path)
{
    return HeaderReader(path).read();
}
