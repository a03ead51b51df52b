#pragma once

#include "tools/shapes/PrimitiveTool.h"

/// Draws single straight lines. The program draws them with ArrowTool.
class LineTool : public PrimitiveTool
{
    Q_OBJECT

public:
    using PrimitiveTool::PrimitiveTool;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QString uuid() const override { return "{d6b37031-b15d-497d-95f9-7c7582b0f485}"; }

protected:
    void updatePrimitive(const QPointF& point, PointType type) override;

private:
    QPointF m_start;
};
