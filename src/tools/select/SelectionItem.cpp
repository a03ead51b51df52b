#include "tools/select/SelectionItem.h"

#include "hv_utils/hvu_stream.h"
#include "tools/select/Flicker.h"
#include "tools/select/SelectionDashes.h"
#include "vector/GenericVectorItemFactory.h"

#include <QGraphicsScene>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

namespace {

const GenericVectorItemFactory::Entry entry("SelectionItem", []() -> GenericVectorItem* {
    return new SelectionItem;
});

} // namespace

struct SelectionItem::Outline
{
    explicit Outline(const TESelection& shown)
        : selection(shown)
    {
        HVUtils::OutStream stream(&record);
        selection.writeArea(stream);
        stream << selection.margin();
    }

    /// The outline in a part of the screen, as drawn before if possible.
    const SelectionDashes& on(const QTransform& toScreen, const QRect& part);

    TESelection selection;
    /// As it stands in overlays: area and margin.
    QByteArray record;
    /// For each of the widgets that show it.
    QList<SelectionDashes> drawn;
};

const SelectionDashes& SelectionItem::Outline::on(const QTransform& toScreen, const QRect& part)
{
    constexpr int WIDGETS = 2;
    constexpr int MARGIN = 100;
    const auto fits = [&](const SelectionDashes& each) {
        return each.toScreen() == toScreen && each.area().contains(part);
    };
    const auto found = std::find_if(drawn.begin(), drawn.end(), fits);
    if (found != drawn.end()) return *found;
    drawn.removeIf([&](const SelectionDashes& each) { return each.toScreen() == toScreen; });
    if (drawn.size() == WIDGETS) drawn.removeFirst();
    drawn.append({selection, toScreen, part.adjusted(-MARGIN, -MARGIN, MARGIN, MARGIN)});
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
    TESelection read;
    read.readArea(stream);
    double margin = 0;
    stream >> margin;
    read.setMargin(margin);
    setSelection(read);
}

void SelectionItem::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*)
{
    if (!selection().isValid()) return;
    QRectF seen = option->exposedRect;
    if (painter->hasClipping()) seen &= painter->clipBoundingRect();
    const QTransform toWidget = painter->worldTransform();
    const QPoint corner(int(std::floor(toWidget.dx())), int(std::floor(toWidget.dy())));
    // What lies whole pixels away looks the same.
    m_toScreen = toWidget * QTransform::fromTranslate(-corner.x(), -corner.y());
    const QRect part = m_toScreen->mapRect(seen).toAlignedRect().adjusted(-1, -1, 1, 1);
    if (seen.isEmpty()) return;
    const SelectionDashes& dashes = m_outline->on(*m_toScreen, part);
    Flicker* flicker = Flicker::instance();
    painter->save();
    painter->resetTransform();
    // The part can be the whole window, of which the line takes little.
    for (const QRect& tile : dashes.tiles()) {
        const QRect shown = tile & part;
        if (!shown.isEmpty())
            painter->drawImage(shown.topLeft() + corner, dashes.picture(shown, flicker->offset()));
    }
    painter->restore();
    if (!flicker->isActive()) flicker->start();
}

bool SelectionItem::onTimerTick()
{
    const std::optional<QTransform> toScreen = std::exchange(m_toScreen, std::nullopt);
    if (!toScreen || !scene()) return false;
    const QTransform toScene = toScreen->inverted();
    for (const SelectionDashes& drawn : std::as_const(m_outline->drawn)) {
        if (drawn.toScreen() != *toScreen) continue;
        for (const QRect& tile : drawn.tiles()) scene()->update(toScene.mapRect(QRectF(tile)));
    }
    return true;
}
