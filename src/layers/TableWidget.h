#pragma once

#include <QPointer>
#include <QTableWidget>

class DragPreview;
class LayerView;

/// A list of widgets, one a row. Layer rows can be dragged to another place; the list shows where
/// they would go and tells the result.
class TableWidget : public QTableWidget
{
    Q_OBJECT

public:
    explicit TableWidget(QWidget* parent);

    /// The widget of the row at that height; null below the last row.
    QWidget* widgetAt(const QPoint& point) const;
    int firstRowInSight() const;
    int lastRowInSight() const;

public slots:
    void startDraggin(int layerId, const QPoint& pressPoint);
    void stopDraggin();

signals:
    /// The item `dragged` was dropped on the row of `target`.
    void swapLayers(int target, int dragged);
    void otherRowsInSight();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    /// The dragged row would go to the one under the pointer, which is returned.
    LayerView* aim();
    void mark(LayerView* row);

    static constexpr int NONE = -1;

    int m_sourceId = NONE;
    int m_targetId = NONE;
    QPointer<LayerView> m_markedRow;
    DragPreview* m_preview;
    QPoint m_pressPoint;
    /// Where the pointer drags the row.
    QPoint m_pointer;
};
