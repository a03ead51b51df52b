#pragma once

#include "options/ComboBoxOption.h"

#include <QMenu>

class QActionGroup;

/// The unit in which the rulers count, chosen in the panel or in a menu.
class RulersOption : public Option
{
    Q_OBJECT

public:
    explicit RulersOption(const QString& name, QObject* parent = nullptr);

    QMenu* menu() { return &m_menu; }
    QString units() const;

signals:
    void unitsChanged(QString units);

private:
    void setCurrentAction(const QString& units);

    ComboBoxOption* m_units;
    QMenu m_menu;
    QActionGroup* m_actions;
};
