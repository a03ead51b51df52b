#include "documents/LayerCommand.h"

#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/OpenDocuments.h"

LayerCommand::LayerCommand(int documentId, int index, const QString& label)
    : UndoStep(label)
    , m_documentId(documentId)
    , m_index(index)
{
}

NormalLayer* LayerCommand::topLayer() const
{
    const LayerGroup* group = item().item();
    return group ? group->toLayer() : nullptr;
}

LayerCommand::FirstLock::FirstLock(LayerCommand* command)
    : m_layer(command->topLayer())
{
    if (!m_layer) return;
    m_present = m_layer->isLocked();
    if (!command->m_firstLock) command->m_firstLock = m_present;
    m_first = *command->m_firstLock;
    if (m_first != m_present) m_layer->setLocked(m_first);
}

LayerCommand::FirstLock::~FirstLock()
{
    if (m_layer && m_first != m_present) m_layer->setLocked(m_present);
}

void LayerCommand::refresh()
{
    if (layerManager()) layerManager()->paintVisualization();
}
