#include "layers/LayerTransform.h"

#include "documents/LayerContent.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/OverlayTransform.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "documents/UndoStep.h"
#include "hv_utils/AutoCrop.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_transform.h"
#include "layers/DocumentCanvas.h"
#include "layers/LayerMgr.h"
#include "tools/PaintChain.h"
#include "tools/VectorPaintChain.h"
#include "vector/VectorLayer.h"
#include "widgets/Information.h"
#include "widgets/LongWork.h"

namespace {

/// A smooth edge may touch pixels beside the outline.
constexpr int SMOOTH_EDGE = 2;

QRect withEdge(const QRectF& rect)
{
    return rect.toAlignedRect().adjusted(-SMOOTH_EDGE, -SMOOTH_EDGE, SMOOTH_EDGE, SMOOTH_EDGE);
}

QImage drawn(const QImage& picture, const QTransform& transform, const QRect& area)
{
    QImage result(area.size(), QImage::Format_ARGB32_Premultiplied);
    if (result.isNull()) return result;
    constexpr int BAND_HEIGHT = 32;
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        band->fill(Qt::transparent);
        QPainter painter(band);
        const bool isMoved = transform.type() <= QTransform::TxTranslate;
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform, !isMoved);
        painter.setTransform(transform * QTransform::fromTranslate(-area.x(), -area.y() - top));
        painter.drawImage(0, 0, picture);
    });
    return result;
}

/// Nothing when one of them would get too far away.
QList<LayerContent> transformed(const QList<LayerContent>& contents, const QTransform& transform,
                                const QRect& document, const HVUtils::Progress& report)
{
    QList<LayerContent> results;
    for (const LayerContent& content : contents) {
        report(int(100 * results.size() / contents.size()));
        results.append(content.transformed(transform, document));
        if (results.last().isEmpty() && !content.isEmpty()) return {};
    }
    return results;
}

} // namespace

/// A layer's own rectangle also holds the places that its pixels have left.
QRect LayerTransform::visibleRect(const NormalLayer* layer) const
{
    const QImage& pixels = layer->realLayerData();
    if (std::exchange(m_searchedPicture, pixels.cacheKey()) != pixels.cacheKey())
        m_visiblePart = AutoCrop::boxOfPixels(pixels, 0);
    return m_visiblePart.translated(layer->realLayerRect().topLeft());
}

QRect LayerTransform::workingRect() const
{
    const TEDocument* document = m_manager->currentDocument();
    if (!document) return {};
    const LayerAdapter layer = document->selectedLayer();
    const LayerGroup* item = layer.item();
    if (!item) return {};
    const QRect pixels = item->isGroup() ? layer.realRect() : visibleRect(item->toLayer());
    if (!layer.hasVector()) return pixels;
    // The shape's own rectangle leaves room for its marks, and never shrinks.
    const QRect shape = layer.vectorLayer()->currentShapePath().boundingRect().toAlignedRect();
    return pixels | QRect(shape.topLeft(), shape.size().expandedTo({1, 1}));
}

/// The layer's pixels at the size of the display, halved as often as a transform that makes them so
/// much smaller allows.
const LayerTransform::Pixels& LayerTransform::pixels(const LayerAdapter& layer, const QSizeF& scale,
                                                     double shrinking)
{
    if (layer.documentId() != m_documentId || layer.index() != m_layerIndex || scale != m_scale)
        m_pixels.clear();
    m_documentId = layer.documentId();
    m_layerIndex = layer.index();
    m_scale = scale;
    const auto add = [this](const QImage& image, const QRectF& place) {
        QTransform toDocument = QTransform::fromTranslate(place.x(), place.y());
        if (!image.isNull())
            toDocument.scale(place.width() / image.width(), place.height() / image.height());
        m_pixels.append({image, toDocument});
    };
    const auto reduced = [](const QSize& size, double width, double height) {
        return QSize(int(std::ceil(size.width() * width)), int(std::ceil(size.height() * height)))
            .expandedTo({1, 1});
    };
    if (m_pixels.isEmpty()) {
        const LayerContent content = LayerContent::merged(*layer.item());
        const QSize size = reduced(content.rect().size(), scale.width(), scale.height());
        add(HVUtils::resized(content.pixels(), size), content.rect());
    }
    int level = 0;
    for (; shrinking <= 0.5 && m_pixels[level].image.width() > 1; ++level, shrinking *= 2) {
        if (level + 1 < m_pixels.size()) continue;
        const Pixels larger = m_pixels[level];
        add(HVUtils::resized(larger.image, reduced(larger.image.size(), 0.5, 0.5)),
            larger.toDocument.mapRect(QRectF(larger.image.rect())));
    }
    return m_pixels[level];
}

void LayerTransform::visualize(const QTransform& transform, PaintChain* canvas)
{
    if (transform.isIdentity()) return takeBack();
    const TEDocument* document = m_manager->currentDocument();
    if (!document || !canvas) return;
    const LayerAdapter layer = document->selectedLayer();
    if (!layer.isValid() || !layer.isVisible() || layer.isLocked()) return takeBack();
    m_transform = transform;
    if (layer.hasVector()) m_manager->updateChain();

    const QRect display = canvas->documentRect();
    const QSizeF scale(double(display.width()) / document->size().width(),
                       double(display.height()) / document->size().height());
    if (display.isEmpty()) return;
    const auto toDisplay = QTransform::fromScale(scale.width(), scale.height());
    const double shrinking = std::max(std::hypot(transform.m11(), transform.m12()),
                                      std::hypot(transform.m21(), transform.m22()));
    const auto& [image, toDocument] = pixels(layer, scale, shrinking);
    if (image.isNull()) return;

    const QRectF before = toDocument.mapRect(QRectF(image.rect()));
    const QRect now = withEdge(transform.mapRect(before) & QRectF(document->rect()));
    m_shown |= (withEdge(before) | now) & document->rect();
    QRect area = withEdge(toDisplay.mapRect(QRectF(m_shown))) & display;
    if (!m_visibleArea.isEmpty()) {
        const double toChain = scale.width() / m_viewScale;
        area &= withEdge(QTransform::fromScale(toChain, toChain).mapRect(QRectF(m_visibleArea)));
    }
    if (area.isEmpty()) return;
    if (m_viewScale >= 1) m_covered |= area;
    canvas->commit(drawn(image, HVUtils::withoutNoise(toDocument * transform * toDisplay), area),
                   area);
    canvas->updateChain();
}

void LayerTransform::takeBack()
{
    m_transform.reset();
    if (m_shown.isEmpty()) return;
    renewCanvas();
    // While the stack moves, the document is not whole; the canvas takes it afterwards.
    if (!UndoStep::isStackMoving()) m_manager->updateChain();
}

/// A reduced preview goes as soon as anything new arrives.
void LayerTransform::renewCanvas()
{
    if (m_shown.isEmpty()) return;
    m_manager->renew(m_covered.isEmpty() ? QRect(m_shown.topLeft(), QSize(1, 1)) : m_covered);
    m_shown = m_covered = QRect();
}

QByteArray LayerTransform::shownOverlay(const QByteArray& overlay) const
{
    return m_transform.isIdentity() ? overlay : transformedOverlay(overlay, m_transform);
}

void LayerTransform::save(const QTransform& transform, VectorPaintChain* canvas)
{
    m_transform.reset();
    const TEDocument* document = m_manager->currentDocument();
    if (!document || !canvas) return;
    const LayerAdapter layer = document->selectedLayer();
    if (!layer.isValid()) return;
    // Texts can be moved, though not painted on.
    if (!layer.isVisible() || layer.isLocked()) return showInformation(document->refusal());

    renewCanvas();
    // Texts are only moved. What is scaled or turned are their pixels.
    const bool keepsTexts = HVUtils::withoutNoise(transform).type() <= QTransform::TxTranslate;
    bool losesTexts = false;
    QList<LayerContent> before;
    QList<QByteArray> overlays;
    for (const NormalLayer* each : layer.item()->layers()) {
        before.append(keepsTexts ? LayerContent::of(each)
                                 : LayerContent(each->realLayerData(), each->realLayerRect()));
        losesTexts = losesTexts || (!keepsTexts && !each->text().text().isEmpty());
        overlays.append(each->hasVector()
                            ? transformedOverlay(each->vectorLayer()->serealize(), transform)
                            : QByteArray());
    }
    const auto change = [&, seen = document->rect()](const HVUtils::Progress& report) {
        return transformed(before, transform, seen, report);
    };
    const QList<LayerContent> after = LongWork::run(LayerMgr::tr("Transforming..."), change);
    if (!after.isEmpty()) {
        UndoStack::instance()->replaceContents(layer, after, overlays);
        if (losesTexts) DocumentCanvas::tellThatTextsBecamePixels();
    }
    canvas->updateChain();
    m_manager->paintVisualization();
    forgetPreview();
}
