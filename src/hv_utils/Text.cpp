/*
 * Measures a text and draws it into an image of exactly that size. Measuring and drawing use the
 * same font and alignment, and the overhang is added on both sides, so the lines fall where
 * linesRect() puts them.
 */
#include "hv_utils/Text.h"

#include "hv_utils/hvu_image.h"

#include <QFontMetrics>
#include <QHash>
#include <QPainter>

QSize Text::linesSize() const
{
    const QString measured = m_text.isEmpty() ? QStringLiteral("_") : m_text;
    return QFontMetrics(m_font).boundingRect(QRect(), int(m_alignment), measured).size();
}

QRect Text::rect() const
{
    return {m_position, linesSize() + QSize(2 * overhang(), 0)};
}

QRect Text::linesRect() const
{
    return {m_position + QPoint(overhang(), 0), linesSize()};
}

/// The same for all texts of a font, so that nothing moves while somebody types.
int Text::overhang() const
{
    // One cache per thread, so no lock is needed.
    thread_local QHash<QString, int> known;
    const QString font = m_font.key();
    if (const auto found = known.constFind(font); found != known.constEnd()) return *found;
    const QFontMetrics metrics(m_font);
    int most = 0;
    for (const char letter : {'f', 'g', 'j', 'p', 'y', 'J'})
        most = std::max({most, -metrics.leftBearing(letter), -metrics.rightBearing(letter)});
    constexpr int SOFT_EDGE = 1;
    // A bearing of -2 gives 3, which widens the box by 6; upright fonts without overhang get no
    // margin at all.
    return *known.insert(font, most > 0 ? most + SOFT_EDGE : 0);
}

QImage Text::toImage() const
{
    if (m_text.isEmpty()) return {};
    const QRect box = rect();
    QImage image = HVUtils::transparentImage(box.size());
    if (image.isNull()) return image;
    QPainter painter(&image);
    painter.setFont(m_font);
    painter.setPen(QPen(m_color, 0));
    // Moves the lines from document to image coordinates, where they begin at (overhang, 0).
    painter.drawText(linesRect().translated(-box.topLeft()), int(m_alignment), m_text);
    return image;
}
