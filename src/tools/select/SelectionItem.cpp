#include "tools/select/SelectionItem.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_stream.h"
#include "tools/select/Flicker.h"
#include "vector/GenericVectorItemFactory.h"

#include <QGraphicsScene>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

#include <array>

namespace {

const GenericVectorItemFactory::Entry entry("SelectionItem", []() -> GenericVectorItem* {
    return new SelectionItem;
});

constexpr int DASH = 5;
constexpr int PERIOD = 2 * DASH;

/// The outline as it lies on the screen. Each of its pixels has a number from 1 on, its place along
/// the line; all others are 0. Only the colours of the numbers change while the dashes move.
struct Drawn
{
    /// Moves by less than a pixel: what lies whole pixels away looks the same.
    QTransform toScreen;
    QRect area;
    QImage places;
    /// Where the line runs, in tiles.
    QList<QRect> tiles;
};

/// The way from document to screen is computed anew for each part that is repainted: without its
/// last digits it is always the same.
QTransform steady(const QTransform& transform)
{
    const auto rounded = [](double value) { return std::round(value * 1e6) / 1e6; };
    return {rounded(transform.m11()), rounded(transform.m12()), rounded(transform.m21()),
            rounded(transform.m22()), rounded(transform.dx()),  rounded(transform.dy())};
}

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
                bits[y * m_places->bytesPerLine() + x] = uchar((m_count + i) % PERIOD + 1);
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

Drawn draw(const TESelection& selection, const QTransform& toScreen, const QRect& area)
{
    Drawn drawn{toScreen, area, QImage(area.size(), QImage::Format_Alpha8), {}};
    drawn.places.fill(0);
    if (!selection.pixels().isEmpty()) {
        drawPixels(&drawn.places, selection.pixels(), toScreen, area.topLeft());
    } else {
        Pencil pencil(&drawn.places, area.topLeft());
        for (const QPolygonF& polygon : toScreen.map(selection.fullPath()).toSubpathPolygons()) {
            pencil.moveTo(polygon.first());
            for (const QPointF& point : polygon) pencil.lineTo(point);
        }
        pencil.close();
    }
    drawn.tiles = tilesOf(drawn.places, area.topLeft());
    return drawn;
}

/// The part of the outline with its dashes.
QImage dashed(const Drawn& drawn, const QRect& part, int offset)
{
    constexpr QRgb BLACK = 0xff000000;
    constexpr QRgb WHITE = 0xffffffff;
    std::array<QRgb, PERIOD + 1> colours{};
    for (int i = 0; i < PERIOD; ++i)
        colours[size_t(i + 1)] = (i + PERIOD - offset) % PERIOD < DASH ? BLACK : WHITE;
    QImage result(part.size(), QImage::Format_ARGB32_Premultiplied);
    const QPoint corner = part.topLeft() - drawn.area.topLeft();
    for (int y = 0; y < part.height(); ++y) {
        const uchar* from = drawn.places.constScanLine(corner.y() + y) + corner.x();
        auto* to = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x < part.width(); ++x) to[x] = colours[from[x]];
    }
    return result;
}

} // namespace

struct SelectionItem::Outline
{
    explicit Outline(const TESelection& shown)
        : selection(shown)
    {
        const QPainterPath outline =
            selection.pixels().isEmpty() ? selection.fullPath() : QPainterPath();
        HVUtils::OutStream stream(&record);
        stream << outline << selection.margin();
        if (outline.isEmpty()) stream << selection.pixels();
    }

    /// The outline in a part of the screen, as drawn before if possible.
    const Drawn& on(const QTransform& toScreen, const QRect& part);

    TESelection selection;
    /// As it stands in overlays: outline and margin. After an empty outline come the pixels.
    QByteArray record;
    /// For each of the widgets that show it.
    QList<Drawn> drawn;
};

const Drawn& SelectionItem::Outline::on(const QTransform& toScreen, const QRect& part)
{
    constexpr int WIDGETS = 2;
    constexpr int MARGIN = 100;
    const auto fits = [&](const Drawn& each) {
        return each.toScreen == toScreen && each.area.contains(part);
    };
    const auto found = std::find_if(drawn.begin(), drawn.end(), fits);
    if (found != drawn.end()) return *found;
    drawn.removeIf([&](const Drawn& each) { return each.toScreen == toScreen; });
    if (drawn.size() == WIDGETS) drawn.removeFirst();
    drawn.append(draw(selection, toScreen, part.adjusted(-MARGIN, -MARGIN, MARGIN, MARGIN)));
    return drawn.last();
}

std::weak_ptr<SelectionItem::Outline> SelectionItem::m_lastOutline;

SelectionItem::SelectionItem(QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    setFlag(ItemUsesExtendedStyleOption);
    setOutline(std::make_shared<Outline>(TESelection()));
    Flicker::instance()->addItem(this);
}

SelectionItem::~SelectionItem()
{
    Flicker::instance()->removeItem(this);
}

const TESelection& SelectionItem::selection() const
{
    return m_outline->selection;
}

void SelectionItem::setOutline(const std::shared_ptr<Outline>& outline)
{
    prepareGeometryChange();
    m_outline = outline;
    if (outline->selection.isValid()) m_lastOutline = outline;
}

void SelectionItem::setSelection(const TESelection& selection)
{
    setOutline(std::make_shared<Outline>(selection));
}

void SelectionItem::serialize(QDataStream& stream)
{
    stream.writeRawData(m_outline->record.constData(), int(m_outline->record.size()));
}

void SelectionItem::deserialize(QDataStream& stream)
{
    if (const std::shared_ptr<Outline> last = m_lastOutline.lock()) {
        // A record tells its own length: one that begins with another is the same.
        const QByteArray& record = last->record;
        if (stream.device()->peek(record.size()) == record) {
            stream.skipRawData(int(record.size()));
            return setOutline(last);
        }
    }
    const QPainterPath path = HVUtils::readPath(stream);
    double margin = 0;
    stream >> margin;
    if (path.isEmpty()) {
        PixelArea pixels;
        stream >> pixels;
        setSelection({pixels, margin});
    } else {
        TESelection read(QPainterPath(), margin);
        read.replaceSelection(path);
        setSelection(read);
    }
}

void SelectionItem::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*)
{
    if (!selection().isValid()) return;
    QRectF seen = option->exposedRect;
    if (painter->hasClipping()) seen &= painter->clipBoundingRect();
    const QTransform toWidget = steady(painter->worldTransform());
    const QPoint corner(int(std::floor(toWidget.dx())), int(std::floor(toWidget.dy())));
    m_toScreen = toWidget * QTransform::fromTranslate(-corner.x(), -corner.y());
    const QRect part = m_toScreen->mapRect(seen).toAlignedRect().adjusted(-1, -1, 1, 1);
    if (seen.isEmpty()) return;
    const Drawn& drawn = m_outline->on(*m_toScreen, part);
    Flicker* flicker = Flicker::instance();
    painter->save();
    painter->resetTransform();
    painter->drawImage(part.topLeft() + corner, dashed(drawn, part, flicker->offset()));
    painter->restore();
    if (!flicker->isActive()) flicker->start();
}

bool SelectionItem::onTimerTick()
{
    const std::optional<QTransform> toScreen = std::exchange(m_toScreen, std::nullopt);
    if (!toScreen || !scene()) return false;
    const QTransform toScene = toScreen->inverted();
    for (const Drawn& drawn : std::as_const(m_outline->drawn)) {
        if (drawn.toScreen != *toScreen) continue;
        for (const QRect& tile : drawn.tiles) scene()->update(toScene.mapRect(QRectF(tile)));
    }
    return true;
}
