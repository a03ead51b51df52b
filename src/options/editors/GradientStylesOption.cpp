#include "options/editors/GradientStylesOption.h"

GradientStylesOption::GradientStylesOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_typeOption(new ComboBoxOption(tr("Type"), this))
    , m_modeOption(new ComboBoxOption(tr("Mode"), this))
    , m_types{{QGradient::LinearGradient, tr("Linear")}, {QGradient::RadialGradient, tr("Radial")}}
    , m_spreads{{QGradient::PadSpread, tr("Pad")},
                {QGradient::ReflectSpread, tr("Reflect")},
                {QGradient::RepeatSpread, tr("Repeat")}}
{
    for (const QString& text : m_types) m_typeOption->addValue(text);
    for (const QString& text : m_spreads) m_modeOption->addValue(text);
    updateView();
    addSuboption(m_typeOption);
    addSuboption(m_modeOption);
    connect(m_typeOption, qOverload<QString>(&ComboBoxOption::valueChanged), this,
            &GradientStylesOption::onTypeChanged);
    connect(m_modeOption, qOverload<QString>(&ComboBoxOption::valueChanged), this,
            &GradientStylesOption::onSpreadChanged);
}

void GradientStylesOption::updateView()
{
    // Selecting one entry may change the members, so both texts are taken first.
    const QString typeName = m_types.value(type);
    const QString spreadName = m_spreads.value(spread);
    m_typeOption->setCurrentValue(typeName);
    m_modeOption->setCurrentValue(spreadName);
}

void GradientStylesOption::onTypeChanged(const QString& typeName)
{
    type = m_types.key(typeName, type);
    updateView();
    emit changed();
}

void GradientStylesOption::onSpreadChanged(const QString& spreadName)
{
    spread = m_spreads.key(spreadName, spread);
    updateView();
    emit changed();
}
