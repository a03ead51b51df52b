#pragma once

#include "tools/transform/CornersTransformTool.h"

/// A corner takes one of its edges along: the level one when the drag begins sideways, else the
/// upright one. From anywhere else all corners move.
class DistortionTransformTool : public CornersTransformTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{46af8e84-1447-47fe-9ac0-f1633514451d}";

    using CornersTransformTool::CornersTransformTool;

    QString toolName() const override { return tr("Distort"); }
    QString uuid() const override { return UUID; }

protected:
    void press(const QPointF& point) override
    {
        m_partner.reset();
        CornersTransformTool::press(point);
    }
    void moveHandle(Handle handle, const QPointF& way) override
    {
        if (handle < TopLeft) return moveAll(way);
        // Neighbours along the top and bottom edges differ in their last bit.
        if (!m_partner)
            m_partner = std::abs(way.x()) > std::abs(way.y()) ? handle ^ 1 : BottomLeft - handle;
        moveCorner(handle, way);
        moveCorner(*m_partner, way);
    }

private:
    /// The corner at the edge's other end.
    std::optional<int> m_partner;
};
