#include "options/editors/GradientOption.h"

#include "hv_utils/hvu_stream.h"

#include <QScopedValueRollback>

namespace {

/// Damaged presets hold any number; the curve and its drawing need stops on the strip.
bool isOnStrip(const ColorPoint& stop)
{
    const auto inside = [](double part) { return part >= 0 && part <= 1; };
    return inside(stop.point.x()) && inside(stop.point.y());
}

} // namespace

GradientOption::GradientOption(GradientPoint::TypeValue type, const QString& name, QObject* parent)
    : Option(name, parent)
    , m_editor(new GradientBuilderWidget(type))
{
    m_editor->setAccessibleName(name);
    connect(this, &GradientOption::changed, this, &GradientOption::changePoints);
    for (auto edited : {&GradientBuilderWidget::itemAdded, &GradientBuilderWidget::itemRemoved,
                        &GradientBuilderWidget::itemColorChanged})
        connect(m_editor, edited, this, &GradientOption::changed);
    connect(m_editor, &GradientBuilderWidget::itemMoved, this, &GradientOption::changed);
}

GradientOption::~GradientOption()
{
    if (!m_editor) return;
    m_editor->disconnect(this);
    m_editor->deleteLater();
}

void GradientOption::changePoints()
{
    if (model() && !m_fromModel) model()->setValue(points(), this);
}

void GradientOption::updateItem(const QList<ColorPoint>& points)
{
    const QScopedValueRollback fromModel(m_fromModel, true);
    setPoints(points);
}

QWidget* GradientOption::widget() const
{
    return m_editor;
}

QList<ColorPoint> GradientOption::points() const
{
    return m_editor ? m_editor->points() : QList<ColorPoint>();
}

void GradientOption::setPoints(const QList<ColorPoint>& points)
{
    if (m_editor) m_editor->setPoints(points);
}

double GradientOption::alphaAt(double x) const
{
    return m_editor ? m_editor->alphaAt(x) : 1;
}

void GradientOption::setEnabled(bool enabled)
{
    if (m_editor) m_editor->setEnabled(enabled);
}

void GradientOption::serialize(QDataStream* stream) const
{
    if (!m_editor) return;
    const QList<ColorPoint> stops = points();
    *stream << qint32(stops.size());
    for (const ColorPoint& stop : stops) *stream << stop;
}

void GradientOption::deserialize(QDataStream* stream)
{
    if (!m_editor) return;
    QList<ColorPoint> stops;
    if (!HVUtils::readList(*stream, &stops)) return;
    stops.removeIf([](const ColorPoint& stop) { return !isOnStrip(stop); });
    setPoints(stops);
}
