#include "codecs/HeaderChecks.h"

#include "hv_utils/hvu_limits.h"

#include <QDataStream>
#include <QFile>

namespace {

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

bool isSoundSize(qint64 width, qint64 height)
{
    return qMin(width, height) > 0 && qMax(width, height) <= HVUtils::MAXIMUM_IMAGE_SIDE &&
           HVUtils::isUsableImageSize({int(width), int(height)});
}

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
