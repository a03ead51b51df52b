#include "tools/select/SelectionTransformReceiver.h"

#include "tools/PaintChain.h"
#include "tools/select/SelectionMask.h"
#include "tools/select/SelectionTool.h"

#include <QPainter>

/// The smooth edges of turned pixels reach beyond their outline, where they would stay behind when
/// the selection is moved again.
static LayerContent withinOutline(const LayerContent& pixels, const TESelection& selection)
{
    if (pixels.isEmpty()) return pixels;
    QImage mask = SelectionMask::createMask(selection, pixels.rect(), SelectionMask::Soft);
    for (int y = 0; y < mask.height(); ++y) {
        uchar* row = mask.scanLine(y);
        std::transform(row, row + mask.width(), row, [](uchar share) { return share ? 255 : 0; });
    }
    return {SelectionMask::clearedOuter(pixels.pixels(), mask), pixels.rect()};
}

TESelection SelectionTransformReceiver::selection() const
{
    const TESelection whole = m_tool->currentSelection();
    const QRect canvas = m_tool->canvasRect();
    if (!m_tool->settings().transformContent() || canvas.contains(whole.alignedRect()))
        return whole;
    if (!m_onCanvas) m_onCanvas = whole.intersected(canvas);
    return *m_onCanvas;
}

QRect SelectionTransformReceiver::workingRect() const
{
    return selection().alignedRect();
}

bool SelectionTransformReceiver::canBeTransformed() const
{
    // A text has no pixels to lift: it goes as a whole.
    return m_tool->currentSelection().isValid() &&
           (!m_tool->settings().transformContent() || m_tool->canDraw());
}

void SelectionTransformReceiver::forgetPreview()
{
    m_pixels = m_hole = QImage();
}

void SelectionTransformReceiver::dropPreview()
{
    m_onCanvas.reset();
    const QRegion shown = std::exchange(m_shown, {});
    if (!shown.isEmpty()) {
        const auto toDocument = QTransform::fromScale(1 / m_scale, 1 / m_scale);
        const QRectF area = toDocument.mapRect(QRectF(shown.boundingRect()));
        m_tool->renewCanvas(area.toAlignedRect());
    }
    forgetPreview();
}

void SelectionTransformReceiver::preparePreview(const TESelection& selection, PaintChain* canvas,
                                                double scale)
{
    if (!m_pixels.isNull() && scale == m_scale) return;
    m_scale = scale;
    const auto toChain = QTransform::fromScale(scale, scale);
    m_place =
        toChain.mapRect(selection.boundingRect(false)).toAlignedRect() & canvas->documentRect();
    if (m_place.isEmpty()) return;
    const QImage layer = canvas->topTarget();
    m_hole = SelectionMask::createMask(selection, m_place, layer, scale);
    m_pixels = SelectionMask::clearedOuter(layer.copy(m_place), m_hole);
}

void SelectionTransformReceiver::visualize(const QTransform& transform, PaintChain* canvas)
{
    // Also when what was selected no longer is.
    if (transform.isIdentity()) {
        m_tool->showOutline(m_tool->currentSelection());
        return wipePreview();
    }
    const TESelection selection = this->selection();
    // Very many corners take too long to follow the pointer: frame and pixels show enough.
    const bool isTraced =
        transform.type() <= QTransform::TxTranslate || selection.pixels().isEmpty();
    m_tool->showOutline(isTraced ? selection.transformed(transform) : TESelection());
    if (!m_tool->settings().transformContent() || !canvas || !m_tool->canDraw()) return;
    const double width = m_tool->canvasRect().width();
    const double scale = canvas->documentRect().width() / width;
    if (scale <= 0) return;
    preparePreview(selection, canvas, scale);
    if (m_pixels.isNull()) return;

    const QTransform toChain = QTransform::fromScale(scale, scale);
    const QTransform way = toChain.inverted() * transform * toChain;
    constexpr int SMOOTH_EDGE = 1;
    const QRect target = way.mapRect(QRectF(m_place))
                             .toAlignedRect()
                             .adjusted(-SMOOTH_EDGE, -SMOOTH_EDGE, SMOOTH_EDGE, SMOOTH_EDGE);
    const bool isFull = scale == 1.0 && !m_tool->visibleRect().isEmpty();
    const QRect seen =
        canvas->documentRect() & (isFull ? m_tool->visibleRect() : canvas->documentRect());
    const QRect area = (m_place | target) & seen;
    if (area.isEmpty()) return;
    const QImage layer = canvas->topTarget();
    QImage picture = layer.copy(area);
    QPainter painter(&picture);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    painter.drawImage(m_place.topLeft() - area.topLeft(), m_hole);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, way.type() > QTransform::TxTranslate);
    painter.setTransform(way * QTransform::fromTranslate(-area.x(), -area.y()));
    painter.drawImage(m_place.topLeft(), m_pixels);
    painter.end();

    for (const QRect& left : (m_shown & seen) - area) canvas->commit(layer.copy(left), left);
    canvas->commit(picture, area);
    canvas->updateChain();
    m_shown = m_shown - seen + area;
    m_canvas = canvas;
}

/// The document itself again, also where the view was scrolled away from a preview.
void SelectionTransformReceiver::wipePreview()
{
    const QRegion shown = std::exchange(m_shown, {});
    if (!m_canvas || shown.isEmpty()) return;
    const QImage layer = m_canvas->topTarget();
    for (const QRect& rect : shown & m_canvas->documentRect())
        m_canvas->commit(layer.copy(rect), rect);
    m_canvas->updateChain();
}

void SelectionTransformReceiver::save(const QTransform& transform, VectorPaintChain*)
{
    const TESelection selection = this->selection();
    if (!selection.isValid()) return;
    const QRect canvas = m_tool->canvasRect();
    const TESelection outline = selection.transformed(transform);
    TESelection moved = outline.intersected(canvas);
    wipePreview();
    forgetPreview();
    if (m_tool->settings().transformContent()) {
        const LayerContent pixels = m_tool->takeSelectedPixels();
        // A layer that gives nothing takes nothing; it has said why.
        if (!m_tool->canDraw()) return m_tool->showOutline(m_tool->currentSelection());
        LayerContent there = pixels.transformed(transform, canvas);
        if (canvas.contains(outline.alignedRect()) || !m_tool->isLayerEmpty()) {
            there = there.inside(canvas);
        } else if (!there.isEmpty()) {
            // All that the layer held, such as a picture that was just pasted, stays whole. Only a
            // part of it could be selected now: the next tool gets the layer.
            moved = TESelection();
        }
        if (!there.isEmpty()) m_tool->drawOnLayer(withinOutline(there, outline));
    }
    m_tool->changeSelection(moved);
}
