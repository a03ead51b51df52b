#include "documents/StoredText.h"

#include "hv_utils/hvu_characters.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"

#include <QFontInfo>
#include <QFontMetrics>

static constexpr double LARGEST_FONT = 1000;

QByteArray storedText(const Text& text)
{
    const QFont font = text.font();
    const QFontInfo drawn(font);
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << text.text() << drawn.family() << drawn.pointSizeF() << qint32(drawn.pixelSize())
           << font.bold() << font.italic() << font.underline() << qint32(text.alignment())
           << text.color() << text.rect().topLeft();
    return bytes;
}

/// Centred texts stand in the middle of their box both ways. Some files hold only half of that.
static Qt::Alignment usedAlignment(int stored)
{
    const Qt::Alignment row = Qt::Alignment(stored) & Qt::AlignHorizontal_Mask;
    return row == Qt::AlignHCenter ? Qt::AlignCenter : row;
}

static bool isSeen(uint sign)
{
    const QChar::Category category = QChar::category(sign);
    return category != QChar::Other_Control && category != QChar::Other_Format &&
           !QChar::isSpace(sign) && !HVUtils::isVariationSelector(sign);
}

/// Letters that no font here has would be missing from the picture.
static bool canBeDrawn(const QString& characters, const QFont& font)
{
    const QFontMetrics metrics(font);
    // A font may have a letter with its accent, but not the accent alone.
    const QList<uint> signs = characters.normalized(QString::NormalizationForm_C).toUcs4();
    return std::all_of(signs.begin(), signs.end(),
                       [&metrics](uint sign) { return !isSeen(sign) || metrics.inFontUcs4(sign); });
}

std::optional<Text> readStoredText(const QByteArray& bytes)
{
    QString characters;
    QString family;
    double size = 0;
    qint32 pixelSize = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    qint32 alignment = 0;
    QColor color;
    QPoint position;
    HVUtils::InStream stream(bytes);
    stream >> characters >> family >> size >> pixelSize >> bold >> italic >> underline >>
        alignment >> color >> position;
    constexpr QRect reachable(-HVUtils::MAXIMUM_IMAGE_SIDE, -HVUtils::MAXIMUM_IMAGE_SIDE,
                              2 * HVUtils::MAXIMUM_IMAGE_SIDE, 2 * HVUtils::MAXIMUM_IMAGE_SIDE);
    if (stream.status() != QDataStream::Ok || !reachable.contains(position)) return {};
    if (!(size > 0 && size <= LARGEST_FONT)) return {};

    QFont font(family);
    // That maker's may be missing, or be the only one here.
    if (QFontInfo(font).family() != family) font.setFamily(HVUtils::withoutMaker(family));
    font.setPointSizeF(size);
    font.setBold(bold);
    font.setItalic(italic);
    font.setUnderline(underline);
    const QFontInfo drawn(font);
    if (HVUtils::withoutMaker(drawn.family()) != HVUtils::withoutMaker(family) ||
        !canBeDrawn(characters, font))
        return {};
    // Screens differ in how many pixels a point has; the picture's pixels are what counts.
    if (drawn.pixelSize() != pixelSize) {
        if (pixelSize <= 0 || pixelSize > LARGEST_FONT || drawn.pixelSize() <= 0) return {};
        font.setPointSizeF(size * pixelSize / drawn.pixelSize());
    }

    Text text;
    text.setText(characters);
    text.setFont(font);
    text.setAlignment(usedAlignment(alignment));
    text.setColor(color);
    text.setPosition(position);
    return HVUtils::isUsableImageSize(text.rect().size()) ? std::optional(text) : std::nullopt;
}
