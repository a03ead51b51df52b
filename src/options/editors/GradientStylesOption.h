#pragma once

#include "options/ComboBoxOption.h"

#include <QGradient>

/// Form and spread of a gradient, a combo box each.
class GradientStylesOption : public Option
{
    Q_OBJECT

public:
    explicit GradientStylesOption(const QString& name, QObject* parent = nullptr);

    ComboBoxOption* typeOption() const { return m_typeOption; }
    ComboBoxOption* modeOption() const { return m_modeOption; }

    /// Shows what `type` and `spread` hold; call it after setting them.
    void updateView();

    QGradient::Type type = QGradient::LinearGradient;
    QGradient::Spread spread = QGradient::PadSpread;

signals:
    void changed();

private:
    void onTypeChanged(const QString& typeName);
    void onSpreadChanged(const QString& spreadName);

    ComboBoxOption* m_typeOption;
    ComboBoxOption* m_modeOption;
    const QMap<QGradient::Type, QString> m_types;
    const QMap<QGradient::Spread, QString> m_spreads;
};
