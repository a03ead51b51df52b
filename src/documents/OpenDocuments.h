#pragma once

#include <QEvent>
#include <QSize>

class TEDocument;

/// The layer manager as layers and undo steps see it: the open documents by id, and who has to hear
/// of a change.
class OpenDocuments
{
public:
    /// Null when no document has that id.
    virtual TEDocument* document(int id) const = 0;
    virtual TEDocument* currentDocument() const = 0;
    /// Id -1 is the current document.
    virtual void resize(const QSize& size, int id) = 0;
    /// Brackets a batch of imported layers.
    virtual void setImportMode(bool on) = 0;
    virtual void updateChain() = 0;
    virtual void paintVisualization() = 0;
    /// One of LayerEvent, for the active tool.
    virtual void sendLayerEvent(QEvent::Type type) = 0;

protected:
    ~OpenDocuments() = default;
};
