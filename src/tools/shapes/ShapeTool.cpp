#include "tools/shapes/ShapeTool.h"

#include "options/ComboBoxOption.h"
#include "options/IntOption.h"
#include "options/editors/PopupImages.h"
#include "style/HVStyleValues.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"

#include <QToolButton>

#include <cmath>

namespace {

/// The shapes in the order of the choice.
struct ShapeEntry
{
    const char* text;
    ShapeTool::ShapeType type;
    const char* picture;
};
constexpr ShapeEntry SHAPES[] = {
    {QT_TRANSLATE_NOOP("ShapeTool", "Rectangle"), ShapeTool::Rectangle, "shape_rectangle"},
    {QT_TRANSLATE_NOOP("ShapeTool", "Rounded Rectangle"), ShapeTool::RoundedRectangle,
     "shape_rounded_rectangle"},
    {QT_TRANSLATE_NOOP("ShapeTool", "Ellipse"), ShapeTool::Ellipse, "shape_ellipse"},
    {QT_TRANSLATE_NOOP("ShapeTool", "Polygon"), ShapeTool::Polygon, "shape_ngon"},
};

} // namespace

ShapeTool::ShapeTool(QObject* parent)
    : PrimitiveTool(parent)
{
    createOptions();
    createChooser();
    createToolboxAction(tr("Shape"), tr("Polygon"), ACTIVATE_SHORTCUT);
}

void ShapeTool::setup(ToolHandler* handler)
{
    PrimitiveTool::setup(handler);
    handler->keepsShift(UUID);
}

ShapeTool::~ShapeTool()
{
    delete m_chooserButton;
}

void ShapeTool::createOptions()
{
    m_shape = new ComboBoxOption(tr("Shape"), options());
    for (const ShapeEntry& shape : SHAPES) m_shape->addValue(tr(shape.text), int(shape.type));

    m_corners = makeCornersOption(options());
    m_barCorners = makeCornersOption(&m_barRow);
    m_roundness = new IntOption(10, tr("Roundness"), options());
    m_roundness->setSingleStep(5);

    options()->addSuboption(m_shape);
    options()->addSuboption(m_corners);
    options()->addSuboption(m_roundness);
    m_barRow.addSuboption(m_barCorners);
    m_barRow.setLayoutMargins({});
}

IntOption* ShapeTool::makeCornersOption(QObject* parent)
{
    auto* option = new IntOption(m_cornersModel.value(), tr("Ngon"), parent);
    option->setMinimum(3);
    option->setMaximum(15);
    option->setMiddle(9);
    option->setSliderVisible(false);
    m_cornersModel.addItem(option);
    return option;
}

void ShapeTool::createChooser()
{
    QList<QImage> pictures;
    for (const ShapeEntry& shape : SHAPES) pictures.append(HVStyleValues::image(shape.picture));
    m_chooser = std::make_unique<PopupImages>(int(std::size(SHAPES)), pictures);

    m_chooserButton = new QToolButton;
    m_chooserButton->setIconSize({32, 32});
    m_chooserButton->setIcon(QPixmap::fromImage(m_chooser->getImage(m_chooser->currentIndex())));
    m_chooserButton->setAccessibleName(tr("Choose Shape"));
    m_chooserButton->setToolTip(tr("Choose Shape"));

    connect(m_chooserButton, &QToolButton::pressed, this, &ShapeTool::showShapeIcons);
    connect(m_chooser.get(), &PopupImages::chosen, this, &ShapeTool::onCurrentShapeChanged);
    connect(m_shape, qOverload<int>(&ComboBoxOption::valueChanged), this,
            &ShapeTool::onShapeTypeChanged);
}

QString ShapeTool::toolName() const
{
    return tr("Shape");
}

QPixmap ShapeTool::toolIcon() const
{
    return HVStyleValues::pixmap("shape_icon");
}

WidgetList ShapeTool::toolWidgets()
{
    return PrimitiveTool::toolWidgets() + WidgetList{
                                              {ToolWidgetFlags::SettingsBarBack, m_chooserButton},
                                              {ToolWidgetFlags::SettingsBarBack, m_barRow.widget()},
                                          };
}

// The choice of the shape

void ShapeTool::onShapeTypeChanged(int index)
{
    if (index < 0) return;
    const int type = m_shape->itemData(index).toInt();
    m_roundness->setEnabled(type == RoundedRectangle);
    m_corners->setEnabled(type == Polygon);
    m_barCorners->setEnabled(type == Polygon);
    m_chooser->setCurrentCell(0, index);
    if (m_chooserButton)
        m_chooserButton->setIcon(
            QPixmap::fromImage(m_chooser->getImage(m_chooser->currentIndex())));
}

void ShapeTool::onCurrentShapeChanged(int index)
{
    m_shape->comboBox()->setCurrentIndex(index);
}

void ShapeTool::showShapeIcons()
{
    m_chooser->showBelow(m_chooserButton);
}

// Shapes

void ShapeTool::mouseMovedEvent(PaintMouseEvent& event)
{
    makeSquare(&event);
    PrimitiveTool::mouseMovedEvent(event);
}

void ShapeTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    makeSquare(&event);
    PrimitiveTool::mouseReleaseEvent(event);
}

/// Moves the drag's end away from its start until both sides are as long as the longer one.
void ShapeTool::makeSquare(PaintMouseEvent* event) const
{
    if (!(event->modifiers() & Qt::ShiftModifier)) return;
    const QPointF size = event->corner() - m_start;
    const double side = std::max(std::abs(size.x()), std::abs(size.y()));
    event->setOverlayPos(m_start +
                         QPointF(std::copysign(side, size.x()), std::copysign(side, size.y())));
}

void ShapeTool::updatePrimitive(const QPointF& point, PointType type)
{
    if (type == Press) {
        m_start = point;
        return;
    }
    const QPointF size = point - m_start;
    m_path = makeShape(ShapeType(m_shape->currentItemData().toInt()),
                       QRectF(m_start, QSizeF(size.x(), size.y())));
}

QPainterPath ShapeTool::makeShape(ShapeType type, const QRectF& rect) const
{
    QPainterPath path;
    switch (type) {
    case Rectangle:
        path.addRect(rect);
        break;
    case Ellipse:
        path.addEllipse(rect);
        break;
    case RoundedRectangle:
        path.addRoundedRect(rect, m_roundness->value(), m_roundness->value());
        break;
    case Polygon:
        path = makePolygon(rect);
        break;
    }
    return path;
}

/// A regular polygon in the largest circle that the rectangle holds, its first corner on top.
QPainterPath ShapeTool::makePolygon(const QRectF& rect) const
{
    const QPointF centre = rect.center();
    const bool wide = std::abs(rect.width()) > std::abs(rect.height());
    const QPointF top(centre.x(), wide ? rect.y() : centre.y() - std::abs(rect.width()) / 2);
    const QLineF radius(centre, top);

    QPainterPath path(top);
    const int corners = m_corners->value();
    for (int i = 0; i < corners; ++i) {
        const QLineF spoke =
            QLineF::fromPolar(radius.length(), radius.angle() + i * 360.0 / corners);
        path.lineTo(centre + spoke.p2());
    }
    path.closeSubpath();
    return path;
}
