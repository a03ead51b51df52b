#pragma once

#include "tools/shapes/PrimitiveTool.h"

class RefinedCurveOption;

/// Draws free-hand curves, simplified and smoothed when the mouse is released.
class CurveTool : public PrimitiveTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{26cb5542-3b4d-40f0-b8a1-1bc8361cb3c7}";

    explicit CurveTool(QObject* parent);

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }

protected:
    void updatePrimitive(const QPointF& point, PointType type) override;

private:
    RefinedCurveOption* m_refinement;
};
