#include "tools/select/SelectionStage.h"

#include "hv_utils/hvu_image.h"
#include "tools/select/SelectionMask.h"

void SelectionStage::setSelection(const TESelection& selection)
{
    m_selection = selection;
    forgetMask();
}

void SelectionStage::setScale(double scale)
{
    m_scale = scale;
    forgetMask();
}

void SelectionStage::prepareMask()
{
    if (!m_mask.isNull()) return;
    const auto toChain = QTransform::fromScale(m_scale, m_scale);
    m_maskRect = toChain.mapRect(m_selection.boundingRect(false)).toAlignedRect() & inputRect();
    if (!m_maskRect.isEmpty())
        m_mask = SelectionMask::createMask(m_selection, m_maskRect, SelectionMask::Hard, m_scale);
}

void SelectionStage::chain(const QImage& image, const QRect& rect)
{
    // A null image is a message to the stages below.
    if (m_isOpen || image.isNull() || !m_selection.isValid())
        return PaintTarget::chain(image, rect);
    prepareMask();
    const QRect area = rect & m_maskRect;
    if (area.isEmpty()) {
        if (m_onMissed) m_onMissed();
        return;
    }
    const auto part = [&](const QImage& whole, const QPoint& corner) {
        return HVUtils::partOf(whole, area.translated(-corner));
    };
    const QImage old = part(input(), QPoint(0, 0));
    const QImage merged =
        SelectionMask::merged(old, part(image, rect.topLeft()), part(m_mask, m_maskRect.topLeft()));
    // Strokes beside a round selection may lie within its rectangle, or round it. Filters and fills
    // cover the canvas: they may just find nothing to change.
    const bool isStroke = !rect.contains(inputRect());
    if (m_onMissed && isStroke && merged == old && image != HVUtils::partOf(input(), rect))
        return m_onMissed();
    PaintTarget::chain(merged, area);
}

QImage SelectionStage::stencil()
{
    if (m_isOpen || !m_selection.isValid()) return {};
    prepareMask();
    if (!m_mask.isNull()) return m_mask.copy(inputRect().translated(-m_maskRect.topLeft()));
    QImage nothing(inputRect().size(), QImage::Format_Alpha8);
    nothing.fill(0);
    return nothing;
}
