#include "tools/select/SelectionItem.h"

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

/// Numbers the pixels of a line, its last one excepted, and counts them.
void drawLine(QImage* places, const QPoint& from, const QPoint& to, int* count)
{
    const QPoint way = to - from;
    const int steps = std::max(std::abs(way.x()), std::abs(way.y()));
    const QRect reach = QRect(from, to).normalized().adjusted(-1, -1, 1, 1);
    if (steps > 0 && reach.intersects(places->rect())) {
        uchar* bits = places->bits();
        const double stepX = double(way.x()) / steps;
        const double stepY = double(way.y()) / steps;
        for (int i = 0; i < steps; ++i) {
            const int x = from.x() + qRound(i * stepX);
            const int y = from.y() + qRound(i * stepY);
            if (places->rect().contains(x, y))
                bits[y * places->bytesPerLine() + x] = uchar((*count + i) % PERIOD + 1);
        }
    }
    *count += steps;
}

Drawn draw(const QPainterPath& outline, const QTransform& toScreen, const QRect& area)
{
    Drawn drawn{toScreen, area, QImage(area.size(), QImage::Format_Alpha8), {}};
    drawn.places.fill(0);
    int count = 0;
    QPoint start, last;
    const auto leadTo = [&](const QPointF& point, bool isStart) {
        const QPoint next =
            QPoint(int(std::floor(point.x())), int(std::floor(point.y()))) - area.topLeft();
        drawLine(&drawn.places, last, isStart ? start : next, &count);
        if (isStart) start = next;
        last = next;
    };
    // Lines are most of all there is, and there can be a million of them.
    const QPainterPath path = toScreen.map(outline);
    const auto isCurve = [&](int i) {
        return path.elementAt(i).type > QPainterPath::LineToElement;
    };
    int lines = 0;
    while (lines < path.elementCount() && !isCurve(lines)) ++lines;
    if (lines == path.elementCount()) {
        for (int i = 0; i < lines; ++i) leadTo(path.elementAt(i), path.elementAt(i).isMoveTo());
    } else {
        for (const QPolygonF& polygon : path.toSubpathPolygons())
            for (int i = 0; i < polygon.size(); ++i) leadTo(polygon[i], i == 0);
    }
    leadTo(start + area.topLeft(), true);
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
        constexpr int BYTES_OF_CORNER = 20;
        constexpr int REST = 64;
        record.reserve(selection.fullPath().elementCount() * BYTES_OF_CORNER + REST);
        HVUtils::OutStream stream(&record);
        stream << selection.fullPath() << selection.margin();
    }

    /// The outline in a part of the screen, as drawn before if possible.
    const Drawn& on(const QTransform& toScreen, const QRect& part);

    TESelection selection;
    /// As it stands in overlays.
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
    drawn.append(
        draw(selection.fullPath(), toScreen, part.adjusted(-MARGIN, -MARGIN, MARGIN, MARGIN)));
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
    TESelection read(QPainterPath(), margin);
    read.replaceSelection(path);
    setSelection(read);
}

void SelectionItem::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*)
{
    if (!selection().isValid()) return;
    m_toScreen = steady(painter->worldTransform());
    QRectF seen = option->exposedRect;
    if (painter->hasClipping()) seen &= painter->clipBoundingRect();
    const QRect part = m_toScreen->mapRect(seen).toAlignedRect().adjusted(-1, -1, 1, 1);
    if (seen.isEmpty()) return;
    const Drawn& drawn = m_outline->on(*m_toScreen, part);
    Flicker* flicker = Flicker::instance();
    painter->save();
    painter->resetTransform();
    painter->drawImage(part.topLeft(), dashed(drawn, part, flicker->offset()));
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
