#pragma once

class OpenDocuments;
class TEDocument;

/// How undo steps and layer handles reach their documents: by id, through the one layer manager.
/// They keep no pointer to a document or layer, since both may be made anew between undo and redo.
class UndoSettings
{
public:
    static void setLayerMgr(OpenDocuments* manager) { g_layerManager = manager; }
    static OpenDocuments* layerManager() { return g_layerManager; }
    /// Null when no document has that id.
    static TEDocument* document(int id);

private:
    static OpenDocuments* g_layerManager;
};
