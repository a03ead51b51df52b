#include "options/editors/GradientBuilder.h"

#include "hv_utils/hvu_colormath.h"
#include "hv_utils/hvu_rounding.h"
#include "options/editors/GradientOption.h"

#include <algorithm>
#include <limits>

namespace {

double directionOf(double dx, double dy)
{
    return dx == 0 ? std::numeric_limits<double>::max() : double(dy) / dx;
}

/// Whether more than one neighbour differs from the pixel.
bool isContour(const QImage& image, int x, int y)
{
    const auto row = [&image](int line) {
        return reinterpret_cast<const QRgb*>(image.constScanLine(line));
    };
    const QRgb color = row(y)[x];
    // Most pixels lie in the middle of a shape.
    const bool hasAllNeighbours = image.rect().adjusted(1, 1, -1, -1).contains(x, y);
    if (hasAllNeighbours && row(y)[x - 1] == color && row(y)[x + 1] == color &&
        row(y - 1)[x] == color && row(y + 1)[x] == color)
        return false;
    int differing = 0;
    for (int j = std::max(y - 1, 0); j <= std::min(y + 1, image.height() - 1); ++j)
        for (int i = std::max(x - 1, 0); i <= std::min(x + 1, image.width() - 1); ++i)
            differing += row(j)[i] != color;
    return differing > 1;
}

} // namespace

void GradientBuilder::Contour::add(double dx, double dy)
{
    // The contour runs along the outer side of its pixels.
    constexpr double HALF_PIXEL = 0.5;
    m_radii.push_back({directionOf(dx, dy), std::hypot(dx, dy) + HALF_PIXEL});
}

void GradientBuilder::Contour::finish()
{
    // Of several points in one direction the last one found comes first.
    std::reverse(m_radii.begin(), m_radii.end());
    std::stable_sort(m_radii.begin(), m_radii.end(),
                     [](const Entry& a, const Entry& b) { return a.direction < b.direction; });
}

double GradientBuilder::Contour::radiusAt(double direction) const
{
    if (m_radii.empty()) return 0;
    const auto after =
        std::upper_bound(m_radii.begin(), m_radii.end(), direction,
                         [](double k, const Entry& entry) { return k < entry.direction; });
    // Nothing lies further round; going on from the last two would lead anywhere.
    if (after == m_radii.end()) return m_radii.back().radius;
    const auto before = after == m_radii.begin() ? after : after - 1;
    const double way = after->direction - before->direction;
    if (way == 0) return after->radius;
    return before->radius +
           (after->radius - before->radius) * ((direction - before->direction) / way);
}

void GradientBuilder::buildFactors(const QImage& shape)
{
    m_size = shape.size();
    m_lower = Contour();
    m_upper = Contour();
    if (shape.isNull()) return;
    const QImage image = shape.convertToFormat(QImage::Format_ARGB32);
    const QRgb background = *reinterpret_cast<const QRgb*>(image.constBits());
    const double middleX = (image.width() - 1) / 2.0;
    const double middleY = (image.height() - 1) / 2.0;
    for (int y = 0; y < image.height(); ++y) {
        const QRgb* row = reinterpret_cast<const QRgb*>(image.constScanLine(y));
        for (int x = 0; x < image.width(); ++x)
            if (row[x] != background && isContour(image, x, y))
                (y > middleY ? m_lower : m_upper).add(x - middleX, y - middleY);
    }
    m_lower.finish();
    m_upper.finish();
}

QImage GradientBuilder::buildGradient(double scale, double falloff,
                                      const GradientOption& curve) const
{
    if (m_lower.isEmpty() && m_upper.isEmpty()) return {};
    const QSize size(HVUtils::roundHalfUp(m_size.width() * scale),
                     HVUtils::roundHalfUp(m_size.height() * scale));
    QImage result(size, QImage::Format_ARGB32);
    if (result.isNull()) return result;
    result.fill(Qt::transparent);

    // The curve says nothing beyond its last stop.
    const QList<ColorPoint> stops = curve.points();
    const double end = stops.isEmpty() ? 1 : stops.last().point.x();
    const auto alphaAt = [&](double part) {
        if (part < 1 - falloff) return 1.0;
        return curve.alphaAt(std::min((part - (1 - falloff)) / falloff, end));
    };
    const double middleX = (size.width() - 1) / 2.0;
    const double middleY = (size.height() - 1) / 2.0;
    for (int y = 0; y < size.height(); ++y) {
        QRgb* row = reinterpret_cast<QRgb*>(result.scanLine(y));
        const Contour& contour = y > middleY ? m_lower : m_upper;
        for (int x = 0; x < size.width(); ++x) {
            const double radius = contour.radiusAt(directionOf(x - middleX, y - middleY));
            const double distance = std::hypot(x - middleX, y - middleY) / scale;
            if (radius > 0 && distance <= radius)
                row[x] = qRgba(0, 0, 0, HVUtils::toChannel8(alphaAt(distance / radius)));
        }
    }
    return result;
}
