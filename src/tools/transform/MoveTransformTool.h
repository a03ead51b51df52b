#pragma once

#include "tools/transform/TransformTool.h"

/// Moves the selected layer, or what is selected in it, by whole pixels.
class MoveTransformTool : public TransformTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{60418902-7c93-49de-acc1-b3daa4f0ae54}";
    static constexpr Qt::Key ACTIVATE_SHORTCUT = Qt::Key_V;

    explicit MoveTransformTool(QObject* parent);

    QString toolName() const override { return tr("Move Tool"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }

protected:
    QTransform transform() const override;
    void reset() override { m_offset = QPointF(); }
    void initializeControls(const QPolygonF&) override {}
    void updateControls() override;
    QPointF placeOf(const PaintMouseEvent& event) const override;
    void press(const QPointF& point) override;
    void drag(const QPointF& point) override;
    void release(const QPointF& point) override { drag(point); }

private:
    TransformItem* m_centre;
    QPointF m_offset;
    QPointF m_lastPoint;
};
