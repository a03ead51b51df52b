#pragma once

#include <QImage>
#include <QObject>
#include <QPointer>
#include <QRect>
#include <QSet>
#include <QUndoStack>

#include <memory>

class LayerAdapter;
class LayerContent;
class OpenDocuments;
class QAction;
class Text;

namespace imaging {
struct PictureLayer;
}

/// The one way by which layer changes become undo steps: each operation pushes one labelled command
/// on the stack in use, that of the current document, or a private one while there is none. Whoever
/// records changes of his own derives them from UndoStep and pushes them on stack(), or opens
/// macros there.
class UndoStack : public QObject
{
    Q_OBJECT

public:
    static UndoStack* instance();
    static void setLayerManager(OpenDocuments* manager);

    QUndoStack* stack() const { return m_stack; }
    /// Null stands for a new private stack.
    void setStack(QUndoStack* stack);
    void clear();
    /// The places in a history, as numbers of steps done, that the user passes by. An edit that is
    /// open there (see UndoStep::edit()) would land anew as soon as he does anything, even choose a
    /// tool: that would end all later work, which could be done again before. Without any, only
    /// that place is left out which looks like the next one.
    static QSet<int> passedPlaces(const QUndoStack* stack);
    /// As the stack's own, for the user: what the step needs is brought back from the disk before,
    /// and nobody stops at passedPlaces().
    void undo();
    void redo();
    /// Goes back or forward until so many steps are done.
    void goTo(int index);
    QAction* createUndoAction(QObject* parent, const QString& prefix) const;
    QAction* createRedoAction(QObject* parent, const QString& prefix) const;

    /// Index -1 is the top, also above what lands before.
    void addLayer(int documentId, int index, const QImage& image, const QString& materialUuid);
    void removeLayer(const LayerAdapter& layer);
    void cloneLayer(int documentId, int source, int copy);
    void swapLayers(int documentId, int first, int second);
    void onLayer(const LayerAdapter& layer);
    void offLayer(const LayerAdapter& layer);
    void lockLayer(int documentId, int index);
    void unlockLayer(int documentId, int index);
    void changeLayerOpacity(const LayerAdapter& layer, double opacity);
    void changeLayerName(const LayerAdapter& layer, const QString& name);
    void drawLayer(const LayerAdapter& layer, const QImage& image, const QRect& rect);
    void drawLayerVector(const LayerAdapter& layer, const QByteArray& bytes, const QRectF& rect);
    void clearLayer(int documentId, int index);
    /// What each layer of an item holds from now on, bottom first, and its overlay; an empty one
    /// stays as it is.
    void replaceContents(const LayerAdapter& layer, const QList<LayerContent>& contents,
                         const QList<QByteArray>& overlays);
    void resize(const QRect& oldRect, const QRect& newRect, int documentId);
    /// The items are neighbours, the lowest first.
    void groupLayers(int documentId, const QList<int>& indices);
    /// The layers stay as faint, hidden and locked as they were in the group.
    void ungroupLayer(int documentId, int index);
    /// For changes of its single layers, after which joinGroup() makes the same group again.
    void splitGroup(int documentId, int index);
    void joinGroup(int documentId, const QList<int>& layers);
    void importLayers(int documentId, const QList<imaging::PictureLayer>& layers,
                      const QRect& placement);
    void rasterizeLayer(int documentId, int index);
    void setText(int documentId, int index, const Text& text);
    /// Has the tools land what they hold above the layers, as a step before the one to come. Macros
    /// do it by themselves.
    void landEdits() { emit aboutToChangeLayers(); }

signals:
    /// Layers are about to come, go, change their places or refuse changes: what is pending has to
    /// land now.
    void aboutToChangeLayers();
    void indexChanged(int index);
    void undoSignal();
    /// After a redo and after every new step; UndoStep::movement() tells which.
    void redoSignal();

private:
    UndoStack();
    void slotIndexChange(int index);
    void stepBack();
    void stepForward();

    QPointer<QUndoStack> m_stack;
    /// In use while no document is current.
    std::unique_ptr<QUndoStack> m_privateStack;
    int m_lastIndex = 0;
};
