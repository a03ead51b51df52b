#pragma once

#include "tools/transform/CornersTransformTool.h"

/// Each corner moves alone, the centre handle moves all of them.
class PerspectiveTransformTool : public CornersTransformTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{04868b2a-fed4-40bb-8340-466998085d28}";

    using CornersTransformTool::CornersTransformTool;

    QString toolName() const override { return tr("Perspective"); }
    QString uuid() const override { return UUID; }

protected:
    void moveHandle(Handle handle, const QPointF& way) override
    {
        if (handle == Centre) moveAll(way);
        if (handle >= TopLeft) moveCorner(handle, way);
    }
};
