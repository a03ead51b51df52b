#pragma once

#include "tools/transform/TransformTool.h"

#include <array>

/// "Free": scales by the handles of an upright frame, moves from its inside, and turns from its
/// outside about the centre handle, which can be dragged to another place first.
class ScaleTransformTool : public TransformTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{a3a2641a-4e94-40b9-b12d-fa9192471d0f}";

    /// What can be grabbed.
    enum ItemId {
        None,
        Centre,
        TopLeft,
        TopRight,
        BottomRight,
        BottomLeft,
        Top,
        Bottom,
        Left,
        Right,
        Inside,
        Outside
    };

    explicit ScaleTransformTool(QObject* parent);

    QString toolName() const override { return tr("Free"); }
    QString uuid() const override { return UUID; }

    ItemId nearestItem(const QPointF& point) const;

protected:
    QTransform transform() const override;
    void reset() override;
    void initializeControls(const QPolygonF& corners) override;
    void updateControls() override;
    bool useBoundingBox() const override { return true; }
    void press(const QPointF& point) override;
    void drag(const QPointF& point) override;
    void release(const QPointF& point) override;
    TransformCursorBuilder::CursorId cursorAt(const QPointF& point) const override;

private:
    void moveItem(ItemId item, const QPointF& way);
    void rotate(const QPointF& from, const QPointF& to);
    QPointF centre() const;

    TransformItem* m_centreItem;
    /// From TopLeft to Right.
    std::array<TransformItem*, 8> m_handles;
    /// The rectangle that the tool began with, and what has become of its corners.
    QRectF m_source;
    QPolygonF m_target;
    /// Where the user has put the centre handle.
    std::optional<QPointF> m_ownCentre;
    ItemId m_pressedItem = None;
    QPointF m_lastPoint;
};
