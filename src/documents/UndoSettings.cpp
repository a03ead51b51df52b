#include "documents/UndoSettings.h"

#include "documents/OpenDocuments.h"

OpenDocuments* UndoSettings::g_layerManager = nullptr;

TEDocument* UndoSettings::document(int id)
{
    return g_layerManager ? g_layerManager->document(id) : nullptr;
}
