#include "tools/guides/GridOption.h"

#include "hv_utils/UnitsOperation.h"

#include <QComboBox>

GridOption::GridOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_color(new ColorOption("Grid Color", this))
    , m_distance(new IntOption(50, "Gridline Every", this))
    , m_subdivisions(new IntOption(5, "Subdivisions", this))
    , m_offsetSnapping(new IntOption(5, "Snapping Distance", this))
    , m_units(new ComboBoxOption("Units", this))
{
    m_distance->setMaximum(200);
    for (const QString& unit : UnitsOperation::allUnits()) m_units->addValue(unit);
    m_units->setCurrentValue("Pixels");
    for (Option* option : std::initializer_list<Option*>{m_color, m_distance, m_subdivisions,
                                                         m_offsetSnapping, m_units})
        addSuboption(option);

    connect(m_color, &ColorOption::changed, this, &GridOption::colorChanged);
    connect(m_distance, &IntOption::changed, this, &GridOption::distanceChanged);
    connect(m_subdivisions, &IntOption::changed, this, &GridOption::subdivisionsChanged);
    connect(m_units, qOverload<QString>(&ComboBoxOption::valueChanged), this,
            &GridOption::unitsChanged);
    connect(m_offsetSnapping, &IntOption::changed, this, &GridOption::offsetSnappingChanged);
}

QString GridOption::units() const
{
    return m_units->comboBox() ? m_units->comboBox()->currentText() : QString();
}

void GridOption::setGeometry(int distance, int subdivisions)
{
    m_distance->setValue(distance);
    m_subdivisions->setValue(subdivisions);
}
