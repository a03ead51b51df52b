#include "hv_utils/hvu_stream.h"

#include <QtEndian>

namespace HVUtils {

namespace {

constexpr qint64 BEST_RATIO = 1032;
constexpr int HEADER_SIZE = 4;

} // namespace

QPainterPath readPath(QDataStream& stream)
{
    constexpr qint64 BYTES_OF_ELEMENT = 20;
    const QByteArray count = stream.device()->peek(sizeof(qint32));
    QPainterPath path;
    if (count.size() < qsizetype(sizeof(qint32)) ||
        qFromBigEndian<quint32>(count.data()) * BYTES_OF_ELEMENT >
            stream.device()->bytesAvailable()) {
        stream.setStatus(QDataStream::ReadCorruptData);
    } else {
        stream >> path;
    }
    return path;
}

std::optional<QByteArray> uncompressed(const QByteArray& data, qint64 limit)
{
    if (data.size() < HEADER_SIZE) return std::nullopt;
    const qint64 claimed = qFromBigEndian<quint32>(data.constData());
    if (claimed > limit || claimed > (data.size() - HEADER_SIZE) * BEST_RATIO) return std::nullopt;
    if (data.size() == HEADER_SIZE) return QByteArray("");
    QByteArray result = qUncompress(data);
    // qUncompress grows its buffer past the claim; a longer result was not written by qCompress.
    if (result.size() != claimed || result.isNull()) return std::nullopt;
    return result;
}

} // namespace HVUtils
