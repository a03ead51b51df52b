#include "tools/paint/BrushOption.h"

#include "options/ImagesOption.h"
#include "options/IntOption.h"
#include "style/HVStyleConfig.h"

#include <QPainter>

namespace {

IntOption* makeAngle()
{
    auto* angle = new IntOption(0, BrushOption::tr("Angle"));
    angle->setMaximum(180);
    angle->setMiddle(90);
    return angle;
}

ImagesOption* makeShapes()
{
    auto* shapes = new ImagesOption(5, BrushOption::tr("Brush Shapes"));
    shapes->loadImages(HVStyleConfig::instance()->value<QString>("brushes_shapes_folder"));
    return shapes;
}

} // namespace

BrushOption::BrushOption(const QString& name, QObject* parent)
    : BrushOption(name, parent, makeAngle(), makeShapes())
{
}

BrushOption::BrushOption(const QString& name, QObject* parent, IntOption* angle,
                         ImagesOption* shapes)
    : BaseBrushOption(name, parent, angle, shapes)
    , m_angle(angle)
    , m_shapes(shapes)
{
}

void BrushOption::setModel(Model<int>* model, ModelRole role)
{
    if (role == AngleRole) {
        model->addItem(m_angle);
    } else if (role == BrushShapeRole) {
        model->addItem(m_shapes);
    } else {
        BaseBrushOption::setModel(model, role);
    }
}

QImage BrushOption::prepareCanvas(const QBrush& brush)
{
    QImage canvas = BaseBrushOption::prepareCanvas(brush);
    const QImage shape = m_shapes->getImage(m_shapes->currentIndex());
    if (shape.isNull()) return canvas;
    // Reduced first, since drawing alone would skip pixels.
    const QImage fitting =
        shape.scaled(canvas.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    QPainter painter(&canvas);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, fitting);
    return canvas;
}

QImage BrushOption::brushTemplate()
{
    const QImage tip = BaseBrushOption::brushTemplate();
    if (m_angle->value() == 0) return tip;
    // The turned square is squeezed into the one it came from.
    return tip.transformed(QTransform().rotate(m_angle->value()), Qt::SmoothTransformation)
        .scaled(tip.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(tip.format());
}
