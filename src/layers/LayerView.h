#pragma once

#include "documents/LayerAdapter.h"
#include "documents/Material.h"

#include <QWidget>

class FlatButton;
class LayerPreviewSlider;
class QComboBox;
class QLabel;
class QLineEdit;
class QSpinBox;

/// One row of the layer panel. It keeps nothing of its item but a handle: update() shows the item
/// as it is, and whatever the user changes here becomes an undo step.
class LayerView : public QWidget
{
    Q_OBJECT

public:
    static constexpr int HEIGHT = 70;

    LayerView(const LayerAdapter& layer, const QList<Material>& materials, QWidget* parent);

    LayerAdapter layer() const { return m_layer; }
    int layerId() const { return m_layer.index(); }
    /// Stands for another item from now on; update() shows it.
    void setId(int id);

public slots:
    void update();
    void materialListChanged(const QList<Material>& materials);
    /// Marks the edge where the dragged item would go in.
    void dragEnter(int sourceLayerId);
    void dragLeave();

signals:
    void checked(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers);
    void startDraggin(int layerId, QPoint pressPoint);
    void stopDraggin();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void arrange();
    void connectControls();
    void showPictures();
    void showChecked();
    void selectMaterial();
    void renameLayer();
    void endTyping();
    bool nameMouseEvent(QMouseEvent* event);
    void changeOpacity();
    void changeVisibility(bool visible);
    void changeMaterial(int entry);

    LayerAdapter m_layer;
    QList<Material> m_materials;
    QLabel* m_lock;
    FlatButton* m_visibility;
    QLabel* m_vector;
    QLabel* m_thumbnail;
    QLineEdit* m_name;
    LayerPreviewSlider* m_opacitySlider;
    QSpinBox* m_opacity;
    QComboBox* m_material;
    enum class Edge { None, Top, Bottom } m_marked = Edge::None;
    enum class Drag { None, Armed, Running } m_drag = Drag::None;
    QPoint m_pressPoint;
    bool m_editsOnClick = false;
};
