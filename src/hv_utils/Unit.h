#pragma once

#include "hv_utils/UnitsOperation.h"

/// A measurement unit, held by its name, with the resolution at which it converts to pixels.
class Unit
{
public:
    /// The resolution of whatever has none yet.
    static constexpr int DEFAULT_DPI = 96;

    Unit(const QString& name)
        : m_name(name)
    {
    }
    Unit(Units::UnitsType type)
        : m_name(UnitsOperation::fromEnumToString(type))
    {
    }

    QString toString() const { return m_name; }
    Units::UnitsType toEnum() const { return UnitsOperation::fromStringToEnum(m_name); }
    bool operator==(Units::UnitsType type) const { return toEnum() == type; }
    bool isValid() const { return UnitsOperation::hasUnits(m_name); }

    void setDPI(int dpi) { m_dpi = dpi; }
    int DPI() const { return m_dpi; }

private:
    QString m_name;
    int m_dpi = DEFAULT_DPI;
};
