#include "codecs/MendedFiles.h"

#include "hv_utils/hvu_file.h"

#include <QDataStream>
#include <QIODevice>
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

QByteArray withMendedPages(const QString& path, const TiffHeader& header)
{
    using Page = TiffHeader::Page;
    if (std::none_of(header.pages.begin(), header.pages.end(),
                     [](const Page& page) { return page.hasClearPalette() || page.lacksDepth(); }))
        return {};
    QByteArray copy = HVUtils::contentOf(path);
    QDataStream stream(&copy, QIODevice::ReadWrite);
    if (copy.startsWith("II")) stream.setByteOrder(QDataStream::LittleEndian);
    for (const Page& page : header.pages) {
        if (page.hasClearPalette()) {
            stream.device()->seek(page.colorsPlace);
            stream << quint16(Page::Grey);
        }
        if (page.lacksDepth()) {
            constexpr quint16 DEPTH = 258;
            constexpr quint16 SHORT = 3;
            stream.device()->seek(page.sparePlace);
            stream << DEPTH << SHORT;
            header.isLarge ? stream << quint64(1) : stream << quint32(1);
            stream << quint16(1);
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
