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

void LayerCommand::refresh()
{
    if (layerManager()) layerManager()->paintVisualization();
}
