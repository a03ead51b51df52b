#include "imaging/Reasons.h"

#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "imaging/Formats.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QSet>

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

/// Whether it has at most 256 colours, one of which may be clear.
static bool fitsPalette(const QImage& picture)
{
    constexpr int COLORS = 256;
    QSet<QRgb> colors;
    for (int y = 0; y < picture.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        for (int x = 0; x < picture.width(); ++x) {
            const int alpha = qAlpha(row[x]);
            if (alpha != 0 && alpha != 255) return false;
            if (x > 0 && row[x] == row[x - 1]) continue;
            colors.insert(row[x]);
            if (colors.size() > COLORS) return false;
        }
    }
    return true;
}

QString whyUnreadable(const QString& path, const QSize& size, bool lacksMemory)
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
    if (lacksMemory) return HVUtils::outOfMemory();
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
    if (HVUtils::lacksMemory()) return HVUtils::outOfMemory();
    return tr("Tessaro can't write this picture in the format \"%1\".").arg(chosen.description);
}

QString whatIsLost(const QImage& picture, const QString& path)
{
    const Format format = formats().value(formatIndex(QFileInfo(path).suffix()));
    if (!format.isReadable()) return tr("Tessaro can't open files of this kind.");
    if (format.name == "gif" && !fitsPalette(picture))
        return tr("GIF files hold 256 colors, and nothing that is half clear.");
    constexpr const char* OPAQUE[] = {"bmp", "jpeg", "pnm", "hdr"};
    const bool isOpaque = std::any_of(std::begin(OPAQUE), std::end(OPAQUE),
                                      [&](const char* name) { return format.name == name; });
    return isOpaque && !HVUtils::isOpaque(picture) ? tr("Its clear parts are white.") : QString();
}

} // namespace imaging
