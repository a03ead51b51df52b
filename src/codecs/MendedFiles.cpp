#include "codecs/MendedFiles.h"

#include "hv_utils/hvu_file.h"

#include <QtEndian>

#include <algorithm>

namespace {

bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

/// Where the digits of a black and white picture start: behind its mark, comments and both sides.
qsizetype firstDigit(const QByteArray& picture)
{
    qsizetype place = 2;
    for (int sides = 0; sides < 2 && place < picture.size(); ++place) {
        if (picture[place] == '#') {
            const qsizetype end = picture.indexOf('\n', place);
            if (end < 0) break;
            place = end;
        } else if (isDigit(picture[place]) && !isDigit(picture.constData()[place + 1])) {
            ++sides;
        }
    }
    return place;
}

} // namespace

QByteArray withGreyPalettes(const QString& path, const TiffHeader& header)
{
    QByteArray copy;
    for (const TiffHeader::Page& page : header.pages) {
        if (!page.hasClearPalette()) continue;
        if (copy.isEmpty()) copy = HVUtils::contentOf(path);
        if (page.colorsPlace + 2 > copy.size()) return {};
        char* colors = copy.data() + page.colorsPlace;
        if (copy.startsWith("II")) {
            qToLittleEndian(quint16(TiffHeader::Page::Grey), colors);
        } else {
            qToBigEndian(quint16(TiffHeader::Page::Grey), colors);
        }
    }
    return copy;
}

QByteArray withPlainValues(const QString& path)
{
    struct Rule
    {
        QByteArrayView tag;
        char neutral;
    };
    constexpr int LONGEST = 16;
    constexpr int NAME = 4;
    constexpr int VALUE = 8;
    QByteArray copy = HVUtils::contentOf(path);
    const qsizetype pixels = copy.indexOf(QByteArrayView("\xe0\x7f\x10\0", 4));
    constexpr Rule SUMMAND{{"\x28\0\x52\x10", 4}, '0'};
    constexpr Rule FACTOR{{"\x28\0\x53\x10", 4}, '1'};
    bool isChanged = false;
    for (const Rule& rule : {SUMMAND, FACTOR}) {
        const qsizetype place = copy.indexOf(rule.tag);
        if (place < 0 || place + VALUE + LONGEST > pixels) continue;
        char* entry = copy.data() + place;
        const bool isNamed = entry[NAME] == 'D' && entry[NAME + 1] == 'S';
        const int length = qFromLittleEndian<quint16>(entry + NAME + (isNamed ? 2 : 0));
        if (length == 0 || length > LONGEST) continue;
        std::fill_n(entry + VALUE, length, ' ');
        entry[VALUE] = rule.neutral;
        isChanged = true;
    }
    return isChanged ? copy : QByteArray();
}

QByteArray withSpacedDigits(const QString& path)
{
    const QByteArray picture = HVUtils::contentOf(path);
    if (!picture.startsWith("P1")) return {};
    const qsizetype first = firstDigit(picture);
    QByteArray copy = picture.first(first);
    copy.reserve(2 * picture.size());
    for (qsizetype i = first; i < picture.size(); ++i) {
        copy.append(picture[i]);
        if (isDigit(picture[i])) copy.append(' ');
    }
    return copy;
}
