#pragma once

#include <QMap>
#include <QString>
#include <QStringList>

class Unit;

namespace Units {
enum UnitsType { Pixels = 0, Inches, Centimeters, Millimeters, Points, Picas, Percents };
}

/// The table of measurement units and the conversions between them. A point counts as one pixel;
/// percents are no length and pass through unchanged; an unknown name counts as pixels.
class UnitsOperation
{
public:
    static constexpr double CentimetersPerInch = 2.54;
    static constexpr double MillimetersPerInch = 25.4;
    static constexpr double PicasPerInch = 6.0;

    static Units::UnitsType fromStringToEnum(const QString& name);
    /// A null text for a value outside the table.
    static QString fromEnumToString(Units::UnitsType type);
    static bool hasUnits(const QString& name);
    /// The lengths, in alphabetical order: what unit menus offer.
    static QStringList allUnits();

    static double convertValueToPixels(double value, const QString& unit, double dpi);
    static double convertValueFromPixels(double value, const QString& unit, double dpi);
    static double convertValueToInches(double value, const QString& unit, double dpi);
    static double convertValueFromInches(double value, const QString& unit, double dpi);
    static double convertValue(double value, const QString& from, const QString& to, double dpiFrom,
                               double dpiTo);
    static double convertValue(double value, Unit from, Unit to);
    /// How many units of the first kind make one of the second.
    static double ratioBetweenUnits(const QString& first, const QString& second, double dpiFirst,
                                    double dpiSecond);
    static double ratioBetweenUnits(const Unit& first, const Unit& second);

private:
    static void initMapIfNotInit();

    static QMap<QString, Units::UnitsType> m_unitsMap;
};
