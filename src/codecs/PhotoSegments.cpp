#include "codecs/PhotoSegments.h"

#include <QFile>
#include <QtEndian>

namespace {

/// The next mark, behind whatever stands before it; 0 at the end of the file.
uchar nextMark(QFile& file)
{
    char byte = 0;
    while (file.getChar(&byte)) {
        if (uchar(byte) != 0xff) continue;
        while (file.getChar(&byte) && uchar(byte) == 0xff) {
        }
        if (byte != 0) return uchar(byte);
    }
    return 0;
}

bool hasContents(uchar mark)
{
    constexpr uchar SHORTEST = 0x01;
    constexpr uchar FIRST_RESTART = 0xd0;
    constexpr uchar START = 0xd8;
    return mark != SHORTEST && (mark < FIRST_RESTART || mark > START);
}

} // namespace

QList<QByteArray> photoSegments(const QString& path, uchar kind)
{
    constexpr uchar END = 0xd9;
    constexpr uchar PIXELS = 0xda;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    QList<QByteArray> result;
    for (uchar mark = nextMark(file); mark != 0 && mark != END && mark != PIXELS;
         mark = nextMark(file)) {
        if (!hasContents(mark)) continue;
        constexpr int LENGTH = 2;
        const QByteArray length = file.read(LENGTH);
        const int size = length.size() == LENGTH ? qFromBigEndian<quint16>(length.data()) : 0;
        if (size < LENGTH) break;
        if (mark == kind) {
            result.append(file.read(size - LENGTH));
        } else {
            file.skip(size - LENGTH);
        }
    }
    return result;
}
