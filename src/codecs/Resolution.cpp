#include "codecs/Resolution.h"

#include "imaging/PictureFile.h"

using imaging::toDpi;

namespace {

// The photo tags' own numbers for the units.
constexpr int INCH = 2;
constexpr int CENTIMETER = 3;

double unitsPerInch(const OIIO::ImageSpec& spec)
{
    const int code = spec.get_int_attribute("ResolutionUnit");
    const std::string unit = spec.get_string_attribute("ResolutionUnit");
    if (code == INCH || unit.starts_with("in")) return 1;
    if (code == CENTIMETER || unit == "cm") return 2.54;
    return unit == "m" ? 0.0254 : 0;
}

Resolution inInches(double x, double y, double unitsPerInch)
{
    return {toDpi(x * unitsPerInch), toDpi(y * unitsPerInch)};
}

} // namespace

Resolution resolutionOf(const OIIO::ImageSpec& spec)
{
    return inInches(spec.get_float_attribute("XResolution"),
                    spec.get_float_attribute("YResolution"), unitsPerInch(spec));
}

Resolution resolutionOf(double x, double y, int unit)
{
    return inInches(x, y, unit == INCH ? 1 : unit == CENTIMETER ? 2.54 : 0);
}
