#include "tools/select/FloatingPixelsCommand.h"

#include "documents/TEDocument.h"
#include "layers/LayerMgr.h"
#include "tools/select/SelectionTool.h"

FloatingPixelsCommand::FloatingPixelsCommand(SelectionTool* tool, Change change,
                                             const LayerContent& pixels,
                                             const TESelection& selection,
                                             const std::optional<TESelection>& ground)
    : LayerCommand(tool->selectedLayer().documentId(), tool->selectedLayer().index(), "Drawing")
    , m_tool(tool)
    , m_change(change)
    , m_pixels(pixels)
    , m_selection(selection)
    , m_ground(ground)
{
}

void FloatingPixelsCommand::show()
{
    // They land on the selected layer, and by now that may be another one.
    if (document() && document()->selectedLayer().index() != index())
        document()->setChecked({index()});
    m_tool->setFloatingPixels(m_pixels.content(), m_selection);
}

void FloatingPixelsCommand::hide()
{
    // A typed position moves them without a step.
    if (m_tool->hasFloatingPixels()) {
        m_pixels.keep(m_tool->selectedPixels());
        m_selection = m_tool->currentSelection();
    }
    m_tool->setFloatingPixels({}, m_ground);
}
