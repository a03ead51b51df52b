#pragma once

#include "tools/transform/TransformTool.h"

#include <array>

/// Base of the tools that pull a frame into another four-sided shape by its corners.
class CornersTransformTool : public TransformTool
{
    Q_OBJECT

public:
    explicit CornersTransformTool(QObject* parent);

protected:
    /// What can be grabbed; the corners go clockwise.
    enum Handle { None = -2, Centre, TopLeft, TopRight, BottomRight, BottomLeft };

    QTransform transform() const override { return m_transform; }
    void reset() override;
    void initializeControls(const QPolygonF& corners) override;
    void updateControls() override;
    void press(const QPointF& point) override;
    void drag(const QPointF& point) override;
    void release(const QPointF& point) override;
    TransformCursorBuilder::CursorId cursorAt(const QPointF& point) const override;

    /// Moves what follows a handle.
    virtual void moveHandle(Handle handle, const QPointF& way) = 0;
    void moveCorner(int corner, const QPointF& way) { m_wanted[corner] += way; }
    void moveAll(const QPointF& way) { m_wanted.translate(way); }

private:
    Handle handleAt(const QPointF& point) const;

    TransformItem* m_centreItem;
    std::array<TransformItem*, 4> m_cornerItems;
    QPolygonF m_source;
    /// Where the corners are, and where the pointer has pulled them: no picture can follow past the
    /// opposite corner.
    QPolygonF m_target;
    QPolygonF m_wanted;
    QTransform m_transform;
    Handle m_pressed = None;
    QPointF m_lastPoint;
};
