#include "documents/Composition.h"

#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "hv_utils/hvu_image.h"

// A band of this many pixels stays in a core's cache while all layers are laid on it.
static constexpr int BAND_PIXELS = 1 << 16;

static bool isDrawn(const NormalLayer* layer)
{
    return layer->isVisible() && layer->holdsPixels();
}

void Composition::add(const LayerGroup* item)
{
    if (item->isVisible()) add({sheets(item), item->opacity(), item->compositionMode()});
}

void Composition::add(const LayerGroup* item, const QImage& pixels, const QPoint& place)
{
    const NormalLayer* top = item->toLayer();
    QList<Sheet> all = sheets(item);
    if (isDrawn(top)) all.removeLast();
    all.append({pixels, place, item->isGroup() ? top->opacity() : 1.0});
    add({all, item->opacity(), item->compositionMode()});
}

void Composition::addLayers(const LayerGroup* item)
{
    add({sheets(item), 1.0, QPainter::CompositionMode_SourceOver});
}

void Composition::addLayersUnderTop(const LayerGroup* group)
{
    QList<Sheet> under = sheets(group);
    if (isDrawn(group->toLayer())) under.removeLast();
    add({under, 1.0, QPainter::CompositionMode_SourceOver});
}

void Composition::add(const Entry& entry)
{
    // Other modes change the picture even where there is nothing to lay on it.
    if (!entry.sheets.isEmpty() || entry.mode != QPainter::CompositionMode_SourceOver)
        m_entries.append(entry);
}

/// Whether it can be laid on the picture without being drawn alone first. Two opacities, one after
/// the other, round otherwise than their product.
bool Composition::Entry::isPlain() const
{
    return mode == QPainter::CompositionMode_SourceOver && sheets.size() == 1 &&
           (opacity == 1.0 || sheets.first().opacity == 1.0);
}

QList<Composition::Sheet> Composition::sheets(const LayerGroup* item)
{
    QList<Sheet> sheets;
    for (const NormalLayer* layer : item->layers()) {
        if (!isDrawn(layer)) continue;
        sheets.append({layer->realLayerData(), layer->realLayerRect().topLeft(),
                       item->isGroup() ? layer->opacity() : 1.0});
    }
    return sheets;
}

void Composition::add(const QImage& image, const QPoint& place, double opacity,
                      QPainter::CompositionMode mode)
{
    m_entries.append({{{image, place, 1.0}}, opacity, mode});
}

void Composition::draw(QImage* target, const QRect& area, const QPoint& origin, double scaleX,
                       double scaleY) const
{
    const int height = std::max(1, BAND_PIXELS / area.width());
    HVUtils::drawInBands(target, area, height, [&](QImage* band, int top) {
        QTransform toBand;
        toBand.translate(-area.left(), -area.top() - top);
        toBand.scale(scaleX, scaleY);
        toBand.translate(-origin.x(), -origin.y());
        drawBand(band, toBand);
    });
}

QImage Composition::toImage(const QRect& rect) const
{
    QImage image(rect.size(), QImage::Format_ARGB32_Premultiplied);
    if (!image.isNull()) draw(&image, image.rect(), rect.topLeft());
    return image;
}

void Composition::drawBand(QImage* band, const QTransform& toBand) const
{
    band->fill(0);
    const QRect visible = toBand.inverted().mapRect(QRectF(band->rect())).toAlignedRect();
    const auto drawSheet = [&](QPainter* painter, const Sheet& sheet, double opacity) {
        if (!visible.intersects(sheet.image.rect().translated(sheet.place))) return;
        painter->setOpacity(opacity);
        painter->drawImage(sheet.place, sheet.image);
    };

    QPainter painter(band);
    painter.setTransform(toBand);
    for (const Entry& entry : m_entries) {
        if (entry.isPlain()) {
            drawSheet(&painter, entry.sheets.first(), entry.opacity * entry.sheets.first().opacity);
            continue;
        }
        // Other modes change the picture where the item is transparent, too.
        QImage alone = HVUtils::transparentImage(band->size());
        QPainter alonePainter(&alone);
        alonePainter.setTransform(toBand);
        for (const Sheet& sheet : entry.sheets) drawSheet(&alonePainter, sheet, sheet.opacity);
        alonePainter.end();
        painter.save();
        painter.resetTransform();
        painter.setCompositionMode(entry.mode);
        painter.setOpacity(entry.opacity);
        painter.drawImage(0, 0, alone);
        painter.restore();
    }
    if (m_mask.isNull()) return;
    painter.setOpacity(1.0);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, m_mask);
}
