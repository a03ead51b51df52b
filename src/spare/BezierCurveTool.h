#pragma once

#include "tools/shapes/PrimitiveTool.h"

/// Draws single curves: the first drag gives both ends, the second one bends the line between them.
/// The program draws them with CurveTool and ArrowTool.
class BezierCurveTool : public PrimitiveTool
{
    Q_OBJECT

public:
    using PrimitiveTool::PrimitiveTool;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QString uuid() const override { return "{6c74c202-1cb8-4eaf-b539-454c60943061}"; }

protected:
    void updatePrimitive(const QPointF& point, PointType type) override;
    void initializePrimitive() override { cleanupPrimitive(); }
    void cleanupPrimitive() override;
    bool isCompletedPrimitive() const override { return m_completed; }

private:
    QPointF m_start;
    QPointF m_control;
    QPointF m_end;
    bool m_bending = false;
    bool m_completed = false;
};
