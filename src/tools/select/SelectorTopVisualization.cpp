#include "tools/select/SelectorTopVisualization.h"

#include "tools/PaintChain.h"

namespace {

QRect coveredRect(const TESelection& selection)
{
    if (!selection.isValid()) return {};
    return SelectionItem::coveredRect(selection).toAlignedRect().adjusted(-1, -1, 1, 1);
}

} // namespace

SelectorTopVisualization::~SelectorTopVisualization()
{
    m_layer.takeGenericItem(&m_item);
}

void SelectorTopVisualization::showSelection(const TESelection& selection)
{
    if (!selection.isValid() && !m_item.selection().isValid()) return;
    markChanged(coveredRect(m_item.selection()) | coveredRect(selection));
    m_layer.takeGenericItem(&m_item);
    m_item.setSelection(selection);
    layItemOnTop();
    if (paintChain()) paintChain()->updateChain();
}

/// An overlay without items costs nothing, so the outline is there only while it shows something.
void SelectorTopVisualization::layItemOnTop()
{
    if (m_item.selection().isValid()) m_layer.addGenericItem(&m_item);
}

void SelectorTopVisualization::vectorChain(const QByteArray& data, const QRect& rect)
{
    // Reading replaces all items of the layer, and this one is not the layer's.
    m_layer.takeGenericItem(&m_item);
    m_layer.deserealize(data);
    layItemOnTop();
    markChanged(rect);
}

QByteArray SelectorTopVisualization::vectorOutput()
{
    m_changed.clear();
    return vectorInput();
}
