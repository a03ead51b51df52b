#include "imaging/Reasons.h"

#include "hv_utils/hvu_limits.h"
#include "imaging/Formats.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>

namespace imaging {

namespace {

QString tr(const char* text)
{
    return QCoreApplication::translate("imaging", text);
}

/// A Photoshop file's kind of colours, when it is one that nobody reads.
QString unknownColors(const QString& path)
{
    constexpr int MODE = 25;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || !file.seek(MODE)) return {};
    switch (file.read(1).toHex().toInt(nullptr, 16)) {
    case 8:
        return tr("Duotone");
    case 9:
        return tr("Lab");
    default:
        return {};
    }
}

struct Sides
{
    const char* format;
    int shortest;
    int longest;
};

/// Formats that don't hold pictures of all sizes.
constexpr Sides SIDES[] = {
    {"webp", 1, 16383},
    {"ico", 1, 256},
    {"jpeg2000", 32, HVUtils::MAXIMUM_IMAGE_SIDE},
};

} // namespace

QString whyUnreadable(const QString& path, const QSize& size)
{
    const QFileInfo file(path);
    if (!file.exists()) return tr("The file doesn't exist.");
    if (!file.isReadable()) return tr("You have no right to read the file.");
    const QByteArray format = detectFormat(path);
    if (format.isEmpty()) return tr("This is no picture of a kind that Tessaro reads.");
    const QString colors = format == "psd" ? unknownColors(path) : QString();
    if (!colors.isEmpty()) return tr("Tessaro doesn't read pictures in %1 colors.").arg(colors);
    if (!size.isEmpty() && !HVUtils::isUsableImageSize(size))
        return tr("A picture of %1 x %2 pixels is too large for this computer.")
            .arg(size.width())
            .arg(size.height());
    return tr("The file is damaged, or of a kind that Tessaro can't read.");
}

QString whyNotEncoded(const QSize& size, int format)
{
    const Format chosen = formats().value(format);
    for (const Sides& sides : SIDES) {
        if (chosen.name != sides.format) continue;
        if (size.width() > sides.longest || size.height() > sides.longest)
            return tr("%1 files hold pictures of at most %2 pixels a side.")
                .arg(chosen.description)
                .arg(sides.longest);
        if (size.width() < sides.shortest || size.height() < sides.shortest)
            return tr("%1 files hold pictures of at least %2 pixels a side.")
                .arg(chosen.description)
                .arg(sides.shortest);
    }
    constexpr int STRIP_LENGTH = 4200;
    constexpr int STRIP_WIDTH = 32;
    if (chosen.name == "heif" && qMax(size.width(), size.height()) > STRIP_LENGTH &&
        qMin(size.width(), size.height()) < STRIP_WIDTH)
        return tr("HEIC files hold no pictures with one side above %1 pixels and the other below "
                  "%2. AVIF files do.")
            .arg(STRIP_LENGTH)
            .arg(STRIP_WIDTH);
    return tr("Tessaro can't write this picture in the format \"%1\".").arg(chosen.description);
}

} // namespace imaging
