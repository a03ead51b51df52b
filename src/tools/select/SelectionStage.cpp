#include "tools/select/SelectionStage.h"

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
    const QTransform toChain = QTransform::fromScale(m_scale, m_scale);
    const QPainterPath outline =
        m_scale == 1.0 ? m_selection.fullPath() : toChain.map(m_selection.fullPath());
    m_maskRect = outline.boundingRect().toAlignedRect() & inputRect();
    if (!m_maskRect.isEmpty())
        m_mask = SelectionMask::createMask(outline, m_maskRect, SelectionMask::Hard);
}

void SelectionStage::chain(const QImage& image, const QRect& rect)
{
    // A null image is a message to the stages below.
    if (m_isOpen || image.isNull() || !m_selection.isValid())
        return PaintTarget::chain(image, rect);
    prepareMask();
    const QRect area = rect & m_maskRect;
    if (area.isEmpty()) return;
    PaintTarget::chain(SelectionMask::merged(input().copy(area),
                                             image.copy(area.translated(-rect.topLeft())),
                                             m_mask.copy(area.translated(-m_maskRect.topLeft()))),
                       area);
}
