#include "tools/guides/RulersOption.h"

#include "hv_utils/UnitsOperation.h"

#include <QActionGroup>
#include <QComboBox>

RulersOption::RulersOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_units(new ComboBoxOption(name, this))
    , m_menu("Rulers Units")
    , m_actions(new QActionGroup(this))
{
    for (const QString& unit : UnitsOperation::allUnits()) m_units->addValue(unit, 0);
    m_units->addValue(UnitsOperation::fromEnumToString(Units::Percents), 0);
    m_units->setCurrentValue("Pixels");
    addSuboption(m_units);

    for (int unit = Units::Pixels; unit <= Units::Percents; ++unit) {
        QAction* action =
            m_menu.addAction(UnitsOperation::fromEnumToString(Units::UnitsType(unit)));
        action->setCheckable(true);
        m_actions->addAction(action);
    }
    m_menu.menuAction()->setToolTip(tr("Rulers Units"));
    m_menu.menuAction()->setStatusTip(tr("Rulers Units"));

    connect(m_actions, &QActionGroup::triggered, this,
            [this](const QAction* action) { m_units->setCurrentValue(action->text()); });
    connect(m_units, qOverload<QString>(&ComboBoxOption::valueChanged), this,
            [this](const QString& units) {
                emit unitsChanged(units);
                setCurrentAction(units);
            });
}

QString RulersOption::units() const
{
    return m_units->comboBox() ? m_units->comboBox()->currentText() : QString();
}

void RulersOption::setCurrentAction(const QString& units)
{
    for (QAction* action : m_actions->actions())
        if (action->text() == units) action->setChecked(true);
}
