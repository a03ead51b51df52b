#include "hv_utils/UnitsOperation.h"

#include "hv_utils/Unit.h"

QMap<QString, Units::UnitsType> UnitsOperation::m_unitsMap;

void UnitsOperation::initMapIfNotInit()
{
    if (!m_unitsMap.isEmpty()) return;
    m_unitsMap = {
        {"Pixels", Units::Pixels},           {"Inches", Units::Inches},
        {"Centimeters", Units::Centimeters}, {"Millimeters", Units::Millimeters},
        {"Points", Units::Points},           {"Picas", Units::Picas},
        {"Percents", Units::Percents},
    };
}

Units::UnitsType UnitsOperation::fromStringToEnum(const QString& name)
{
    initMapIfNotInit();
    return m_unitsMap.value(name, Units::Pixels);
}

QString UnitsOperation::fromEnumToString(Units::UnitsType type)
{
    initMapIfNotInit();
    return m_unitsMap.key(type);
}

bool UnitsOperation::hasUnits(const QString& name)
{
    initMapIfNotInit();
    return m_unitsMap.contains(name);
}

QStringList UnitsOperation::allUnits()
{
    initMapIfNotInit();
    QStringList names = m_unitsMap.keys();
    names.removeOne(fromEnumToString(Units::Percents));
    return names;
}

/// How many units make an inch; 0 for those whose length depends on the resolution, or that have
/// none.
static double unitsPerInch(Units::UnitsType unit)
{
    switch (unit) {
    case Units::Inches:
        return 1;
    case Units::Centimeters:
        return UnitsOperation::CentimetersPerInch;
    case Units::Millimeters:
        return UnitsOperation::MillimetersPerInch;
    case Units::Picas:
        return UnitsOperation::PicasPerInch;
    default:
        return 0;
    }
}

double UnitsOperation::convertValueToPixels(double value, const QString& unit, double dpi)
{
    const double units = unitsPerInch(fromStringToEnum(unit));
    return units > 0 ? value * dpi / units : value;
}

double UnitsOperation::convertValueFromPixels(double value, const QString& unit, double dpi)
{
    const double units = unitsPerInch(fromStringToEnum(unit));
    return units > 0 ? value / dpi * units : value;
}

double UnitsOperation::convertValueToInches(double value, const QString& unit, double dpi)
{
    const Units::UnitsType type = fromStringToEnum(unit);
    if (type == Units::Percents) return value;
    const double units = unitsPerInch(type);
    return value / (units > 0 ? units : dpi);
}

double UnitsOperation::convertValueFromInches(double value, const QString& unit, double dpi)
{
    const Units::UnitsType type = fromStringToEnum(unit);
    if (type == Units::Percents) return value;
    const double units = unitsPerInch(type);
    return value * (units > 0 ? units : dpi);
}

double UnitsOperation::convertValue(double value, const QString& from, const QString& to,
                                    double dpiFrom, double dpiTo)
{
    return convertValueFromPixels(convertValueToPixels(value, from, dpiFrom), to, dpiTo);
}

double UnitsOperation::convertValue(double value, Unit from, Unit to)
{
    return convertValue(value, from.toString(), to.toString(), from.DPI(), to.DPI());
}

double UnitsOperation::ratioBetweenUnits(const QString& first, const QString& second,
                                         double dpiFirst, double dpiSecond)
{
    return 1.0 / convertValue(1.0, first, second, dpiFirst, dpiSecond);
}

double UnitsOperation::ratioBetweenUnits(const Unit& first, const Unit& second)
{
    return 1.0 / convertValue(1.0, first, second);
}
