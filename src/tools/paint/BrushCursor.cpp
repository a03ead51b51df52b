#include "tools/paint/BrushCursor.h"

#include "hv_utils/MarchingSquares.h"
#include "style/HVStyleValues.h"
#include "tools/paint/FootprintCursor.h"

#include <QPainter>
#include <QPixmap>

namespace {

/// Masks are traced at this size, finer than the largest cursor needs.
constexpr int SHAPE_SIDE = 256;

QPainterPath scaled(const QPainterPath& path, double factor)
{
    return QTransform::fromScale(factor, factor).map(path);
}

/// Without the steps of the pixels that the outline follows, which a large brush would show.
QPainterPath smoothed(const QPainterPath& outline)
{
    constexpr int REACH = 2;
    QPainterPath result;
    for (const QPolygonF& polygon : outline.toSubpathPolygons()) {
        QPolygonF points;
        for (qsizetype i = 1; i < polygon.size(); ++i) {
            const QLineF edge(polygon.at(i - 1), polygon.at(i));
            const int steps = std::max(1, int(edge.length()));
            for (int step = 0; step < steps; ++step)
                points.append(edge.pointAt(double(step) / steps));
        }
        QPolygonF smooth;
        const qsizetype count = points.size();
        for (qsizetype i = 0; i < count; ++i) {
            QPointF sum;
            for (qsizetype j = i - REACH; j <= i + REACH; ++j)
                sum += points.at((j + count) % count);
            smooth.append(sum / (2 * REACH + 1));
        }
        result.addPolygon(smooth);
        result.closeSubpath();
    }
    return result;
}

} // namespace

BrushCursor::BrushCursor(int size, double falloff, QObject* parent)
    : CursorBuilder(parent)
    , m_size(size)
    , m_falloff(falloff)
{
    setCursorStyleName("brush_cursor");
}

void BrushCursor::setSize(int size)
{
    m_size = size;
    m_renderedScale = 0;
}

void BrushCursor::setFalloff(double falloff)
{
    m_falloff = falloff;
    m_renderedScale = 0;
}

void BrushCursor::setCursorStyleName(const QString& name)
{
    if (name == m_styleName) return;
    m_renderedScale = 0;
    m_styleName = name;
    m_mark = HVStyleValues::pixmap(name);
    update();
}

void BrushCursor::setFallofImage(const QImage& mask)
{
    m_outline = QPainterPath();
    m_renderedScale = 0;
    if (!mask.isNull()) {
        // The shape is what the ground around it leaves. A rim of ground holds the corners together
        // that a shape as large as its mask parts.
        QImage shape(SHAPE_SIDE + 2, SHAPE_SIDE + 2, QImage::Format_ARGB32);
        shape.fill(Qt::black);
        QPainter(&shape).drawImage(shape.rect().adjusted(1, 1, -1, -1), mask);
        const MarchingSquares ground(qRgb(0, 0, 0), MarchingSquares::Rgba, 0);
        QPainterPath all;
        all.addRect(shape.rect());
        m_outline =
            smoothed(all.subtracted(MarchingSquares::buildPath(shape, QPoint(0, 0), ground)));
        // The tip is painted about the middle of its mask: a triangle's own lies elsewhere.
        m_outline.translate(-QRectF(shape.rect()).center());
    }
    update();
}

void BrushCursor::setVisible(bool visible)
{
    m_visible = visible;
    update();
}

void BrushCursor::setShowOnlyCursor(bool on)
{
    m_showOnlyCursor = on;
    update();
}

QImage BrushCursor::renderCursor(double scale, double ratio) const
{
    const int width = int(m_size * scale);
    if (m_outline.isEmpty() || m_size == 0 || m_falloff == 0) return {};
    constexpr int MARGIN = 5;
    QImage image = emptyFootprint(width + MARGIN, ratio);
    const double toScreen = double(width) / SHAPE_SIDE;
    QPainterPath path = scaled(m_outline, toScreen);
    path.addPath(scaled(m_outline, toScreen * (1 - m_falloff)));
    // The halo stands a pixel around the line. Small outlines have no room for the usual ratio.
    const double shown = path.boundingRect().width();
    const double halo = shown <= 4 ? (shown + 2) / std::max(shown, 1.0) : shown / (shown - 2);

    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const auto pen = [](Qt::GlobalColor color, int line) {
        return QPen(color, line, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin);
    };
    painter.translate(QRectF(image.rect()).center());
    painter.setPen(pen(Qt::white, 2));
    painter.drawPath(scaled(path, halo));
    painter.setPen(pen(Qt::black, 1));
    painter.drawPath(path);
    painter.resetTransform();
    const QPixmap mark = enlarged(m_mark, ratio);
    if (mark.width() < width)
        painter.drawPixmap((image.width() - mark.width()) / 2, (image.height() - mark.height()) / 2,
                           mark);
    return image;
}

QCursor BrushCursor::makeCursor(double scale)
{
    if (!m_showOnlyCursor) return outlineCursor(scale, 1);
    if (m_visible) return QCursor(HVStyleValues::pixmap(m_styleName));
    QPixmap nothing(1, 1);
    nothing.fill(Qt::transparent);
    return QCursor(nothing);
}

QCursor BrushCursor::makeFineCursor(double scale, double ratio)
{
    return m_showOnlyCursor ? CursorBuilder::makeFineCursor(scale, ratio)
                            : outlineCursor(scale * ratio, ratio);
}

QCursor BrushCursor::outlineCursor(double scale, double ratio)
{
    if (m_renderedScale != scale || m_renderedRatio != ratio)
        m_rendered = footprintCursor(renderCursor(scale, ratio), ratio);
    m_renderedScale = scale;
    m_renderedRatio = ratio;
    return m_rendered;
}
