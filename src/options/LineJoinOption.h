#pragma once

#include "options/ComboBoxOption.h"

/// The join style of a pen.
class LineJoinOption : public Option
{
    Q_OBJECT

public:
    explicit LineJoinOption(const QString& name, QObject* parent = nullptr);

    Qt::PenJoinStyle joinStyle() const { return m_joinStyle; }
    void updateView();

private:
    void onStyleChanged(const QString& styleName);

    ComboBoxOption* m_join;
    const QMap<Qt::PenJoinStyle, QString> m_joinNames;
    Qt::PenJoinStyle m_joinStyle = Qt::RoundJoin;
};
