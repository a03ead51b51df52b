#include "Pictures.h"

#include <cmath>
#include <numbers>

namespace {

// Rays would show in the rim of a large soft tip if its contour had few pixels.
constexpr int Size = 1024;
constexpr double Radius = Size / 2 - 1;
constexpr double Pi = std::numbers::pi;

/// The edge lies where `reach` puts it, 0 to 1 of the radius, so every ray from the centre meets
/// it once. The outermost pixels stay black: they tell the ground's colour.
QImage mask(const std::function<double(double angle)>& reach)
{
    QImage image(Size, Size, QImage::Format_Mono);
    image.setColorTable({qRgb(0, 0, 0), qRgb(255, 255, 255)});
    image.fill(0);
    for (int y = 0; y < Size; ++y) {
        uchar* row = image.scanLine(y);
        for (int x = 0; x < Size; ++x) {
            const double dx = x + 0.5 - Size / 2, dy = y + 0.5 - Size / 2;
            const bool inside = std::hypot(dx, dy) <= Radius * reach(std::atan2(dy, dx));
            if (inside) row[x / 8] |= 0x80 >> x % 8;
        }
    }
    return image;
}

/// A polygon with one corner at the top.
double polygon(double angle, int corners)
{
    const double sector = 2 * Pi / corners;
    const double turned = std::remainder(angle + Pi / 2 - sector / 2, sector);
    return std::cos(sector / 2) / std::cos(turned);
}

double star(double angle, int points, double inner)
{
    // Distance from the centre to the line between a point and the notch beside it.
    const double half = Pi / points;
    const double turned = std::abs(std::remainder(angle + Pi / 2, 2 * half));
    return inner * std::sin(half) / (std::sin(turned) + inner * std::sin(half - turned));
}

} // namespace

QList<Picture> falloffMasks()
{
    return {
        {"circle", [] { return mask([](double) { return 1.0; }); }},
        {"square",
         [] {
             return mask([](double a) {
                 return 1 / std::max(std::abs(std::cos(a)), std::abs(std::sin(a)));
             });
         }},
        {"diamond", [] { return mask([](double a) { return polygon(a, 4); }); }},
        {"star", [] { return mask([](double a) { return star(a, 5, 0.45); }); }},
        {"hexagon", [] { return mask([](double a) { return polygon(a, 6); }); }},
        {"cushion",
         [] {
             return mask([](double a) {
                 return std::pow(std::pow(std::cos(a), 4) + std::pow(std::sin(a), 4), -0.25);
             });
         }},
        {"nib",
         [] {
             return mask([](double a) {
                 return 0.3 / std::hypot(0.3 * std::cos(a + Pi / 4), std::sin(a + Pi / 4));
             });
         }},
        {"triangle", [] { return mask([](double a) { return polygon(a, 3); }); }},
        {"flower", [] { return mask([](double a) { return 0.8 + 0.2 * std::cos(6 * a); }); }},
        {"pebble",
         [] {
             return mask([](double a) {
                 return 0.83 + 0.09 * std::cos(2 * a + 0.7) + 0.05 * std::cos(3 * a + 2) +
                        0.03 * std::cos(5 * a);
             });
         }},
    };
}
