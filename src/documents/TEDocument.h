#pragma once

#include "documents/LayerAdapter.h"
#include "documents/LazyPicture.h"
#include "hv_utils/Unit.h"

#include <QImage>
#include <QObject>
#include <QSize>

class Composition;
class LayerGroup;
class LayerManagerVisualization;
class MaterialHandler;
class NormalLayer;
class QUndoStack;
struct Material;
struct MaterialMask;

// How the picture comes about. Layers hold pixels; the document holds none that it could not draw
// again. A change of a layer marks its rectangle stale (pictureChanged), which costs nothing, so an
// operation may touch every layer ten times. Pixels are composed when merge() reads them, for the
// rectangle that it reads, straight from the layers' own memory and in bands of rows on all cores
// (Composition). What was read as a whole is kept and later only mended where it is stale
// (LazyPicture). The canvas has a copy of its own and asks for the rectangles in currentRects(). A
// stroke's preview is composed in the same way, with the stroke in the layer's place (mergeWith),
// so it looks as the result will. Whoever adds a way in which items are drawn adds it to
// composition() and calls pictureChanged(); nobody else has to know.

/// One open picture: its layer items (bottom first), size, resolution, name, the changed flag and
/// its own undo stack. The user checks one or several items, for what is done to all of them at
/// once; the first of them is the selected one, which tools work on. Pixels and overlays that tools
/// commit come in through update() and updateVector(), which refuse hidden, text and locked layers
/// with a message and record everything else as one undo step.
class TEDocument : public QObject
{
    Q_OBJECT

public:
    TEDocument(int id, const QSize& size, MaterialHandler* handler, const QImage& mask,
               QObject* parent);
    ~TEDocument() override;

    int id() const { return m_id; }
    void setId(int id) { m_id = id; }
    QSize size() const { return m_size; }
    QRect rect() const { return QRect(QPoint(0, 0), m_size); }
    void setSize(const QSize& size);
    int dpi() const { return m_dpi; }
    void setDpi(int dpi);
    /// With a "*" behind it while the document is changed.
    QString name() const;
    QString plainName() const { return m_name; }
    void setName(const QString& name) { m_name = name; }
    bool isChanged() const { return m_changed || m_editPending; }
    /// False says that the document is saved as it is now. Undo and redo to this state make it
    /// unchanged again, if nothing but undo steps has changed it since.
    void setChanged(bool changed);
    /// The document looks changed while a tool holds back an edit that will land here.
    void setEditPending(bool isPending);
    QUndoStack* undoStack() const { return m_undoStack; }
    QImage mask() const { return m_mask; }
    void setMask(const QImage& mask);
    /// While suppressed, the canvas gets nothing, and strokes and material masks are not prepared;
    /// updateMerge() follows.
    void setUpdatesSuppressed(bool suppressed) { m_suppressUpdates = suppressed; }

    /// One shown layer of pixels and nothing else: a picture file holds all of it that lies on the
    /// canvas.
    bool isPlainPicture() const;
    /// More lies beyond the canvas than a quarter of its size: somebody has moved or pasted it
    /// there. Strokes over the edge leave a little, which nobody misses.
    bool isCutByCanvas() const;
    int layersCount() const { return int(m_items.size()); }
    bool isEmpty() const { return m_items.isEmpty(); }
    LayerAdapter layer(int index) const { return LayerAdapter(index, m_id); }
    LayerGroup* item(int index) const { return m_items.value(index); }
    QList<LayerAdapter> layers() const;
    /// The item fixed by a stroke, else the first checked one; index -1 when there is none.
    LayerAdapter selectedLayer() const;
    bool isChecked(int place) const { return m_checkedItems.contains(m_items.value(place)); }
    /// The places of the checked items, bottom first.
    QList<int> checked() const;
    /// Checks these items and no others; where there are none, all stays as it is. Only when the
    /// selected one is not among them, tools land what they hold above it, and then learn of the
    /// next.
    void setChecked(const QList<int>& places);
    int layerPos(QObject* layer) const;
    /// Fixes the selected item while it is painted on.
    void lockLayer();
    void unlockLayer();
    QList<QImage> images() const;
    QList<MaterialMask> materialMasks() const;

    /// Index -1 is the top.
    void insertLayer(int index, const QString& name, double opacity, bool visible,
                     const QImage& image, const QString& materialUuid);
    void addNormalLayer();
    void removeLayer(int index);
    void clear();
    void cloneLayer(int index, int dest);
    void groupLayers(const QList<int>& indices);
    /// The places of the items that came out of the group.
    QList<int> ungroupLayers(int index);
    void mergeLayers(const QList<int>& indices);

    void update(const QImage& image, const QRect& rect);
    /// Why update() would take no pixels for the selected layer, in words for the user; empty when
    /// they are welcome.
    QString refusal() const;
    void updateVector(const QByteArray& bytes, const QRectF& rect);

    QImage input();
    /// The pixels of the selected layer there, also outside the document.
    QImage input(const QRect& rect) const;
    QByteArray vectorInput();
    QList<QRect> currentRects();
    QList<QRect> vectorRects();
    void cleanRects();
    /// That part of the picture: with everything as the canvas shows it, or of the raster layers
    /// alone.
    QImage merge(const QRect& rect, bool withMaterials);
    /// That part of the picture with `pixels` in the place of the item's top layer, or of the whole
    /// item.
    QImage mergeWith(const LayerGroup* item, const QImage& pixels, const QRect& rect,
                     bool isWholeItem = false);
    enum class Side { Below, InGroup, Above };
    /// What lies on one side of an item, or under the top layer of a group, as large as `size`;
    /// null when nothing does.
    QImage neighbours(const LayerGroup* item, Side side, const QSize& size) const;
    /// The item's top layer, which strokes go to, at full strength and as large as the document.
    QImage itemImage(const LayerGroup* item);
    /// Has that part of the picture composed anew.
    void updateMerge(const QRect& rect);
    void setupVisualisation(LayerManagerVisualization* stage);

public slots:
    /// Contents of the next layer inserted: 0 none, 1 white, 2 black.
    void setBackground(int background) { m_background = background; }
    /// Moves the item at `second` to `first`; those between shift.
    void swapLayers(int first, int second);
    void setCompositionModeToLayer(int mode);

signals:
    void addedLayer();
    void removedLayer();
    void updateLayer(int index);
    void sizeChanged(QSize newSize);
    void layerMaterialChanged(int layerId);
    /// The name has got its star, or lost it again when the changes were taken back.
    void changed();
    /// The selected layer is about to be another one (false), and has become so (true).
    void layerSelected(bool selected);
    void checkedChanged();
    void dpiChanged(int dpi);
    void layerVisibilityChanged(bool visible);
    void lockChanged(bool locked);
    void vectorUpdate(int layerId);
    void layerCompositionModeChanged();
    void needDeleted(int id);

private:
    void stackIsClean(bool isClean);
    void connectLayer(NormalLayer* layer);
    void connectItem(LayerGroup* item);
    void pictureChanged(const QRect& rect);
    void updateMaterialMasks(const QRect& rect);
    void removeMaterial(const QString& uuid);
    void setCheckedItems(const QList<LayerGroup*>& items);
    void layColourBeneath(NormalLayer* layer);
    LayerGroup* selectedItem() const;
    bool hasMaterials() const;
    Composition composition(bool withMaterials) const;
    Composition compositionBelow(const LayerGroup* item) const;

    QList<LayerGroup*> m_items;
    /// In the order in which they were checked.
    QList<LayerGroup*> m_checkedItems;
    LayerGroup* m_fixedItem = nullptr;
    QSize m_size;
    QImage m_mask;
    int m_id;
    MaterialHandler* m_materialHandler;
    QString m_name;
    bool m_changed = false;
    /// By something that undo doesn't take back.
    bool m_changedForGood = false;
    bool m_editPending = false;
    QUndoStack* m_undoStack;
    int m_dpi = Unit::DEFAULT_DPI;
    int m_background = 0;
    bool m_suppressUpdates = false;
    /// Items are coming or going: the canvas, told of the selection, takes the picture later.
    bool m_itemsInMotion = false;
    /// Changed by operations on items and not yet taken by the main chain.
    QRect m_dirtyRect;
    LazyPicture m_picture;
    /// The raster layers alone; in use only while there are material layers.
    LazyPicture m_rasterPicture;
    /// m_ownPictureItem alone: what tools paint on.
    LazyPicture m_ownPicture;
    const LayerGroup* m_ownPictureItem = nullptr;
    /// What lies under m_fixedItem, as long as a stroke goes over it.
    LazyPicture m_ground;
};
