#pragma once

#include "tools/guides/GridItem.h"
#include "tools/guides/SnapFilter.h"

class VectorPaintTargetPrivate;

/// The grid of the current document, and the filter that pulls the pointer onto its crossings,
/// whether the grid is shown or not.
class Grid : public SnapFilter
{
    Q_OBJECT

public:
    static constexpr int DEFAULT_DISTANCE = 50;
    static constexpr int DEFAULT_SUBDIVISIONS = 5;

    explicit Grid(VectorPaintTargetPrivate* target = nullptr);

    void setSceneTarget(VectorPaintTargetPrivate* target);
    const GridItem& item() const { return m_item; }
    bool isVisible() const { return m_visible; }
    void show() { setVisible(true); }
    void hide() { setVisible(false); }

    PaintMouseEvent filteredEvent(const PaintMouseEvent& event) override;

public slots:
    void setVisible(bool visible);
    void resize(QSize size) { m_item.resize(size); }
    void setCountSubdivisions(int subdivisions) { m_item.setCountSubdivisions(subdivisions); }
    void setDistanceBetweenDivisions(int distance) { m_item.setDistanceBetween(distance); }
    void setColor(QColor color) { m_item.setColor(color); }
    /// The grid's whole state as bytes, which serialized() announces too.
    QByteArray serialize();
    /// Leaves the grid shown or hidden as it is: who restores the state does that.
    void deserialize(QByteArray state);

signals:
    void serialized(QByteArray state);

private:
    GridItem m_item;
    VectorPaintTargetPrivate* m_target = nullptr;
    bool m_visible = false;
};
