#pragma once

#include "options/Model.h"
#include "tools/shapes/PrimitiveTool.h"

class BoolOption;
class QLabel;

/// Draws connected straight lines, one with each click. The right button, Return or another tool
/// ends them. The program has no button for it: its "Polyline" is the arrow tool's.
class PolylineTool : public PrimitiveTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{149382ff-0256-498b-8f34-42280c04cbf2}";

    explicit PolylineTool(QObject* parent);
    ~PolylineTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }
    WidgetList toolWidgets() override;
    void onDeactivate() override;

protected:
    void updatePrimitive(const QPointF& point, PointType type) override;
    void completePrimitive() override;
    bool isCompletedPrimitive() const override { return false; }

private:
    Model<bool> m_closed{false};
    BoolOption* m_barClosed;
    QPointer<QLabel> m_barLabel;
};
