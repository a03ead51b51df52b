#include "tools/select/SelectionDashes.h"

#include "hv_utils/hvu_image.h"

#include <array>

namespace {

QList<QRect> tilesOf(const QImage& places, const QPoint& corner)
{
    constexpr int SIDE = 64;
    QList<QRect> tiles;
    for (int top = 0; top < places.height(); top += SIDE) {
        const int bottom = std::min(top + SIDE, places.height());
        for (int left = 0; left < places.width(); left += SIDE) {
            const int width = std::min(SIDE, places.width() - left);
            bool isUsed = false;
            for (int y = top; y < bottom && !isUsed; ++y) {
                const uchar* row = places.constScanLine(y) + left;
                isUsed = std::any_of(row, row + width, [](uchar place) { return place != 0; });
            }
            if (!isUsed) continue;
            const QRect tile = QRect(left, top, width, bottom - top).translated(corner);
            const bool continues = !tiles.isEmpty() && tiles.last().top() == tile.top() &&
                                   tiles.last().right() + 1 == tile.left();
            if (continues) {
                tiles.last().setRight(tile.right());
            } else {
                tiles.append(tile);
            }
        }
    }
    return tiles;
}

/// Numbers the pixels of lines in a picture of places.
class Pencil
{
public:
    /// `corner` is the picture's place on the screen.
    Pencil(QImage* places, const QPoint& corner)
        : m_places(places)
        , m_corner(corner)
    {
    }
    /// Begins another outline; the last one is closed.
    void moveTo(const QPointF& point)
    {
        close();
        m_start = m_last = pixelAt(point);
    }
    void lineTo(const QPointF& point) { lineTo(pixelAt(point)); }
    void close() { lineTo(m_start); }

private:
    QPoint pixelAt(const QPointF& point) const
    {
        const auto floor = [](double value) { return int(value) - (int(value) > value); };
        return QPoint(floor(point.x()), floor(point.y())) - m_corner;
    }
    void lineTo(const QPoint& to);

    QImage* m_places;
    QPoint m_corner;
    QPoint m_start;
    QPoint m_last;
    int m_count = 0;
};

/// The last pixel belongs to the next line.
void Pencil::lineTo(const QPoint& to)
{
    const QPoint from = std::exchange(m_last, to);
    const QPoint way = to - from;
    if (way.isNull()) return;
    const int steps = std::max(std::abs(way.x()), std::abs(way.y()));
    const QRect reach = QRect(from, to).normalized().adjusted(-1, -1, 1, 1);
    if (reach.intersects(m_places->rect())) {
        uchar* bits = m_places->bits();
        const double stepX = double(way.x()) / steps;
        const double stepY = double(way.y()) / steps;
        for (int i = 0; i < steps; ++i) {
            const int x = from.x() + qRound(i * stepX);
            const int y = from.y() + qRound(i * stepY);
            if (m_places->rect().contains(x, y))
                bits[y * m_places->bytesPerLine() + x] =
                    uchar((m_count + i) % SelectionDashes::PERIOD + 1);
        }
    }
    m_count += steps;
}

/// There can be millions of corners, so this runs on all cores. At the edges of the bands the
/// dashes begin anew.
void drawPixels(QImage* places, const PixelArea& pixels, const QTransform& toScreen,
                const QPoint& corner)
{
    constexpr int BAND_HEIGHT = 128;
    const QTransform toDocument = toScreen.inverted();
    const auto mapped = [&](const QPoint& place) {
        return QPointF(toScreen.m11() * place.x() + toScreen.m21() * place.y() + toScreen.dx(),
                       toScreen.m12() * place.x() + toScreen.m22() * place.y() + toScreen.dy());
    };
    HVUtils::drawInBands(places, places->rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        const QRect shown = band->rect().translated(corner + QPoint(0, top));
        // Where the pixels are cut, the line runs outside of the band.
        const QRectF part = toDocument.mapRect(QRectF(shown.adjusted(-2, -2, 2, 2)));
        Pencil pencil(band, shown.topLeft());
        pixels.intersected(part.toAlignedRect())
            .visitOutlines([&](const QPoint& place, bool isFirst) {
                if (isFirst) {
                    pencil.moveTo(mapped(place));
                } else {
                    pencil.lineTo(mapped(place));
                }
                return true;
            });
        pencil.close();
    });
}

} // namespace

SelectionDashes::SelectionDashes(const TESelection& selection, const QTransform& toScreen,
                                 const QRect& area)
    : m_toScreen(toScreen)
    , m_area(area)
    , m_places(area.size(), QImage::Format_Alpha8)
{
    m_places.fill(0);
    if (!selection.pixels().isEmpty()) {
        drawPixels(&m_places, selection.pixels(), toScreen, area.topLeft());
    } else {
        Pencil pencil(&m_places, area.topLeft());
        for (const QPolygonF& polygon : toScreen.map(selection.fullPath()).toSubpathPolygons()) {
            pencil.moveTo(polygon.first());
            for (const QPointF& point : polygon) pencil.lineTo(point);
        }
        pencil.close();
    }
    m_tiles = tilesOf(m_places, area.topLeft());
}

QImage SelectionDashes::picture(const QRect& part, int offset) const
{
    constexpr QRgb BLACK = 0xff000000;
    constexpr QRgb WHITE = 0xffffffff;
    std::array<QRgb, PERIOD + 1> colours{};
    for (int i = 0; i < PERIOD; ++i)
        colours[size_t(i + 1)] = (i + PERIOD - offset) % PERIOD < PERIOD / 2 ? BLACK : WHITE;
    QImage result(part.size(), QImage::Format_ARGB32_Premultiplied);
    const QPoint corner = part.topLeft() - m_area.topLeft();
    for (int y = 0; y < part.height(); ++y) {
        const uchar* from = m_places.constScanLine(corner.y() + y) + corner.x();
        auto* to = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x < part.width(); ++x) to[x] = colours[from[x]];
    }
    return result;
}
