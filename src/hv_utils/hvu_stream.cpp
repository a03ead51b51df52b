#include "hv_utils/hvu_stream.h"

#include <QtEndian>

#include <libdeflate.h>

#include <array>
#include <memory>

namespace HVUtils {

namespace {

constexpr qint64 BEST_RATIO = 1032;
constexpr int HEADER_SIZE = 4;

constexpr quint32 NO_DIGIT = 0xff000000;

constexpr std::array<quint32, 256> BASE64_DIGITS = [] {
    std::array<quint32, 256> result;
    result.fill(NO_DIGIT);
    constexpr char DIGITS[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    for (quint32 i = 0; i < 64; ++i) result[uchar(DIGITS[i])] = i;
    return result;
}();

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

QByteArray compressed(const QByteArray& data)
{
    QByteArray result(HEADER_SIZE, '\0');
    if (data.isEmpty()) return result;
    if (qint64(data.size()) > std::numeric_limits<quint32>::max()) return {};
    qToBigEndian(quint32(data.size()), result.data());
    constexpr int QUICKEST = 1;
    return appendCompressed(data, QUICKEST, &result) ? result : QByteArray();
}

bool appendCompressed(const QByteArray& data, int level, QByteArray* target)
{
    const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
        libdeflate_alloc_compressor(level), libdeflate_free_compressor);
    if (!compressor) return false;
    const size_t size = size_t(data.size());
    const size_t room = libdeflate_zlib_compress_bound(compressor.get(), size);
    const qsizetype start = target->size();
    target->resize(start + qsizetype(room));
    const size_t used = libdeflate_zlib_compress(compressor.get(), data.constData(), size,
                                                 target->data() + start, room);
    target->truncate(start + qsizetype(used));
    return used > 0;
}

QByteArray bytesFromBase64(const QByteArray& text)
{
    if (text.size() % 4 != 0 || text.isEmpty()) return QByteArray::fromBase64(text);
    // The last four may end in "=".
    const qsizetype blocks = text.size() / 4 - 1;
    const QByteArray end = QByteArray::fromBase64(text.last(4));
    QByteArray result(blocks * 3 + end.size(), Qt::Uninitialized);
    const auto* from = reinterpret_cast<const uchar*>(text.constData());
    char* to = result.data();
    quint32 seen = 0;
    for (qsizetype i = 0; i < blocks; ++i, from += 4, to += 3) {
        const auto digit = [&](int place) { return BASE64_DIGITS[from[place]]; };
        seen |= digit(0) | digit(1) | digit(2) | digit(3);
        const quint32 bits = digit(0) << 18 | digit(1) << 12 | digit(2) << 6 | digit(3);
        to[0] = char(bits >> 16);
        to[1] = char(bits >> 8);
        to[2] = char(bits);
    }
    if (seen & NO_DIGIT) return QByteArray::fromBase64(text);
    std::copy(end.begin(), end.end(), to);
    return result;
}

std::optional<QByteArray> uncompressed(const QByteArray& data, qint64 limit)
{
    if (data.size() < HEADER_SIZE) return std::nullopt;
    const qint64 claimed = qFromBigEndian<quint32>(data.constData());
    if (claimed > limit || claimed > (data.size() - HEADER_SIZE) * BEST_RATIO) return std::nullopt;
    if (data.size() == HEADER_SIZE) return QByteArray("");
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)>
        decompressor(libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    QByteArray result(claimed, Qt::Uninitialized);
    // Whatever does not fill the claimed size exactly was not written by qCompress.
    const bool isWhole = decompressor && libdeflate_zlib_decompress(
                                             decompressor.get(), data.constData() + HEADER_SIZE,
                                             size_t(data.size() - HEADER_SIZE), result.data(),
                                             size_t(claimed), nullptr) == LIBDEFLATE_SUCCESS;
    return isWhole ? std::optional(result) : std::nullopt;
}

} // namespace HVUtils
