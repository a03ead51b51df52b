#pragma once

#include "documents/LayerAdapter.h"

#include <QImage>
#include <QObject>
#include <QSize>

class LayerGroup;
class LayerManagerVisualization;
class MaterialHandler;
class NormalLayer;
class QUndoStack;
struct Material;
struct MaterialMask;

/// One open picture: its layer items (bottom first), the checked items, size, resolution, name, the
/// changed flag and its own undo stack. Pixels and overlays that tools commit come in through
/// update() and updateVector(), which refuse hidden, text and locked layers with a message and
/// record everything else as one undo step.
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
    void setName(const QString& name) { m_name = name; }
    bool isChanged() const { return m_changed; }
    void setChanged(bool changed);
    QUndoStack* undoStack() const { return m_undoStack; }
    QImage mask() const { return m_mask; }
    void setMask(const QImage& mask);
    /// While suppressed, layer changes mark nothing for repainting; updateMerge() follows.
    void setUpdatesSuppressed(bool suppressed) { m_suppressUpdates = suppressed; }

    int layersCount() const { return int(m_items.size()); }
    bool isEmpty() const { return m_items.isEmpty(); }
    int selectedLayersCount() const { return int(m_checkedItems.size()); }
    LayerAdapter layer(int index) const { return LayerAdapter(index, m_id); }
    LayerGroup* item(int index) const { return m_items.value(index); }
    QList<LayerAdapter> layers() const;
    /// The item fixed by a stroke, else the first checked one; index -1 when there is none.
    LayerAdapter selectedLayer() const;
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
    void updateVector(const QByteArray& bytes, const QRectF& rect);

    QImage input();
    QByteArray vectorInput();
    QList<QRect> currentRects();
    QList<QRect> vectorRects();
    void cleanRects();
    /// That part of the picture: with everything as the canvas shows it, or of the raster layers
    /// alone.
    QImage merge(const QRect& rect, bool withMaterials);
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
    void changed();
    void layerChecked(bool checked);
    void dpiChanged(int dpi);
    void layerVisibilityChanged(bool visible);
    void lockChanged(bool locked);
    void vectorUpdate(int layerId);
    void layerCompositionModeChanged();
    void needDeleted(int id);

private:
    QList<LayerGroup*> m_items;
    QList<LayerGroup*> m_checkedItems;
    LayerGroup* m_fixedItem = nullptr;
    QSize m_size;
    QImage m_mask;
    int m_id;
    MaterialHandler* m_materialHandler;
    QString m_name;
    bool m_changed = false;
    QUndoStack* m_undoStack;
    int m_dpi = 96;
    int m_background = 0;
    bool m_suppressUpdates = false;
};
