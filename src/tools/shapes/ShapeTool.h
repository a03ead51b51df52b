#pragma once

#include "options/Model.h"
#include "tools/shapes/PrimitiveTool.h"

class IntOption;
class PopupImages;
class QToolButton;

/// Draws rectangles, rounded rectangles, ellipses and regular polygons, spanned by a drag. With
/// Shift held they are as wide as high.
class ShapeTool : public PrimitiveTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{5c662022-e7ae-4d18-a47b-c6c9c4865ed7}";
    static constexpr Qt::Key ACTIVATE_SHORTCUT = Qt::Key_U;

    enum ShapeType { Rectangle, Ellipse, RoundedRectangle, Polygon };

    explicit ShapeTool(QObject* parent);
    ~ShapeTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;

    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;

    QPainterPath makeShape(ShapeType type, const QRectF& rect) const;

protected:
    void updatePrimitive(const QPointF& point, PointType type) override;
    bool mayBeStraight() const override { return false; }

private slots:
    void onShapeTypeChanged(int index);
    void onCurrentShapeChanged(int index);
    void showShapeIcons();

private:
    IntOption* makeCornersOption(QObject* parent);
    void createOptions();
    void createChooser();
    void makeSquare(PaintMouseEvent* event) const;
    QPainterPath makePolygon(const QRectF& rect) const;

    ComboBoxOption* m_shape = nullptr;
    IntOption* m_roundness = nullptr;
    IntOption* m_corners = nullptr;
    /// The same value in the settings bar.
    IntOption* m_barCorners = nullptr;
    Model<int> m_cornersModel{5};
    Option m_barRow{Option::Horizontal, QString(), nullptr};
    std::unique_ptr<PopupImages> m_chooser;
    QPointer<QToolButton> m_chooserButton;
    QPointF m_start;
};
