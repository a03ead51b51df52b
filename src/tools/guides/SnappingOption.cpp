#include "tools/guides/SnappingOption.h"

#include <QLabel>

SnappingOption::SnappingOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_guides(new BoolOption(true, "Guides", this))
    , m_grid(new BoolOption(false, "Grid", this))
    , m_boundaries(new BoolOption(false, "Boundaries", this))
    , m_menu("Snap To")
{
    addWidget(new QLabel("Snap To"));
    for (BoolOption* option : {m_guides, m_grid, m_boundaries}) addSuboption(option);
    for (BoolOption* option : {m_grid, m_guides, m_boundaries}) addAction(option);
    m_menu.menuAction()->setToolTip(tr("Snapping Type"));
    m_menu.menuAction()->setStatusTip(tr("Snapping Type"));

    connect(m_guides, &BoolOption::changed, this, &SnappingOption::snapToGuides);
    connect(m_grid, &BoolOption::changed, this, &SnappingOption::snapToGrid);
    connect(m_boundaries, &BoolOption::changed, this, &SnappingOption::snapToBoundaries);
}

void SnappingOption::addAction(BoolOption* option)
{
    QAction* action = m_menu.addAction(option->name());
    action->setCheckable(true);
    action->setChecked(option->value());
    connect(action, &QAction::toggled, option, &BoolOption::setValue);
    connect(option, &BoolOption::changed, action, &QAction::setChecked);
}
