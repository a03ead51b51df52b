#pragma once

#include "options/ColorOption.h"
#include "options/ComboBoxOption.h"
#include "options/IntOption.h"

/// How the grid looks and how far it attracts.
class GridOption : public Option
{
    Q_OBJECT

public:
    explicit GridOption(const QString& name, QObject* parent = nullptr);

    QColor color() const { return m_color->color(); }
    int distance() const { return m_distance->value(); }
    int subdivisions() const { return m_subdivisions->value(); }
    int offsetSnapping() const { return m_offsetSnapping->value(); }
    QString units() const;
    void setGeometry(int distance, int subdivisions);
    void setOffsetSnapping(int offset) { m_offsetSnapping->setValue(offset); }

signals:
    void colorChanged(QColor color);
    void distanceChanged(int distance);
    void subdivisionsChanged(int subdivisions);
    void unitsChanged(QString units);
    void offsetSnappingChanged(int offset);

private:
    ColorOption* m_color;
    IntOption* m_distance;
    IntOption* m_subdivisions;
    IntOption* m_offsetSnapping;
    ComboBoxOption* m_units;
};
