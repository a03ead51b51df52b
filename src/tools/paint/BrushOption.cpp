#include "tools/paint/BrushOption.h"

#include "options/IntOption.h"
#include "options/editors/ImagesOption.h"
#include "style/HVStyleConfig.h"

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
    BrushTip::cut(&canvas, m_shapes->getImage(m_shapes->currentIndex()));
    return canvas;
}

QImage BrushOption::brushTemplate()
{
    return BrushTip::turned(BaseBrushOption::brushTemplate(), m_angle->value());
}

bool BrushOption::isPlain() const
{
    // The first shape fills the whole tip.
    return m_shapes->currentIndex() <= 0;
}
