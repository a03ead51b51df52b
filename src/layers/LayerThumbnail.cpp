#include "layers/LayerThumbnail.h"

#include "documents/LayerAdapter.h"
#include "hv_utils/hvu_image.h"
#include "style/HVStyleValues.h"

#include <QPainter>

/// The canvas's board of clear pixels, finer and dimmer, so that light strokes show on it.
static QBrush board()
{
    QImage tile = HVStyleValues::image("background");
    if (tile.isNull()) return {};
    tile = tile.scaled(tile.size() / 2);
    QPainter(&tile).fillRect(tile.rect(), QColor(0, 0, 0, 45));
    return tile;
}

/// `outline` is the card's edge, drawn on its last pixels.
static void drawCard(QPainter* painter, const QRect& outline, const QBrush& ground, double opacity)
{
    painter->setOpacity(opacity);
    painter->setBrush(ground);
    painter->drawRect(outline);
}

static void drawLetter(QPainter* painter, const QRect& card, const QSize& layer)
{
    const double flatness =
        std::min(double(layer.width()) / layer.height(), double(layer.height()) / layer.width());
    QFont font("Times");
    font.setPointSize(std::max(1, int(36 * flatness)));
    painter->setFont(font);
    painter->drawText(card, Qt::AlignCenter, "T");
}

QImage layerThumbnail(const LayerAdapter& layer)
{
    const QImage preview = layer.preview();
    if (preview.isNull()) return {};
    QImage image = HVUtils::transparentImage(preview.size());
    image.setDevicePixelRatio(preview.devicePixelRatio());
    QPainter painter(&image);
    const QBrush clear = board();

    QRect card(QPoint(0, 0), image.deviceIndependentSize().toSize() - QSize(1, 1));
    if (layer.isGroup()) {
        card.setSize(card.size() - QSize(4, 4));
        drawCard(&painter, card.translated(0, 4), clear, 0.33);
        drawCard(&painter, card.translated(2, 2), clear, 0.66);
        card.translate(4, 0);
    }
    drawCard(&painter, card, layer.isTextLayer() ? QBrush(Qt::white) : clear, 1.0);
    if (layer.isTextLayer()) {
        drawLetter(&painter, card, layer.size());
    } else {
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(card, preview);
        drawCard(&painter, card, Qt::NoBrush, 1.0);
    }
    return image;
}
