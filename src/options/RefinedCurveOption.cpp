/*
 * Combines a check box and a number into one config that a model can share. An edit of either
 * control sends the pair to the model and then to the listeners; a config from the model sets both
 * controls and is announced once.
 */
#include "options/RefinedCurveOption.h"

#include <QScopedValueRollback>

RefinedCurveOption::RefinedCurveOption(Layout layout, Option* parent)
    : Option(layout, QString(), parent)
    , m_smoothing(new BoolOption(false, "Smoothing", this))
    , m_optimization(new IntOption(0, "Optimization", this))
{
    m_optimization->setMinimum(10);
    m_optimization->setMiddle(50);
    m_optimization->setMaximum(90);
    m_optimization->setSingleStep(5);
    // Set again now that the range has changed.
    m_optimization->setValue(m_optimization->minimum());
    addSuboption(m_smoothing);
    addSuboption(m_optimization);
    connect(m_smoothing, &BoolOption::changed, this, &RefinedCurveOption::updateConfig);
    connect(m_optimization, &IntOption::changed, this, &RefinedCurveOption::updateConfig);
}

RefinedCurveOptionConfig RefinedCurveOption::config() const
{
    const double range = m_optimization->maximum() - m_optimization->minimum();
    // A value of 50 in the range 10 to 90 gives 50 / 80 = 0.625. The minimum is not subtracted,
    // and updateItem() relies on that. An empty range gives 0 instead of a division by zero.
    return {range > 0 ? m_optimization->value() / range : 0, m_smoothing->value()};
}

void RefinedCurveOption::updateConfig()
{
    if (m_showing) return;
    if (model()) model()->setValue(config(), this);
    emit changed(config());
}

void RefinedCurveOption::updateItem(const RefinedCurveOptionConfig& config)
{
    {
        // The two controls change one after the other; only the pair counts.
        const QScopedValueRollback showing(m_showing, true);
        const int range = m_optimization->maximum() - m_optimization->minimum();
        // The reverse of config(): 0.625 * 80 = 50.
        m_optimization->setValue(qRound(config.level * range));
        m_smoothing->setValue(config.smoothing);
    }
    // Comes after the block, when m_showing is reset, so an edit that a listener makes is
    // announced again.
    emit changed(config);
}
