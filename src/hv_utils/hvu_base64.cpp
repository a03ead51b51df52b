#include "hv_utils/hvu_base64.h"

#include <QStringConverter>

namespace HVUtils {

QString toBase64(const QString& text)
{
    QStringEncoder encoder(QStringEncoder::Utf16LE, QStringEncoder::Flag::WriteBom);
    const QByteArray bytes = encoder(text);
    return QString::fromLatin1(bytes.toBase64());
}

QString fromBase64(const QString& encoded)
{
    const QByteArray bytes = QByteArray::fromBase64(encoded.toLatin1());
    const auto encoding =
        bytes.startsWith("\xFE\xFF") ? QStringDecoder::Utf16BE : QStringDecoder::Utf16LE;
    QStringDecoder decoder(encoding);
    return decoder(bytes);
}

} // namespace HVUtils
