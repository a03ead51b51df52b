#include "tools/paint/ScalableTip.h"

#include <algorithm>
#include <cmath>

namespace {

/// One direction of a print: which of its pixels covers what of the tip.
class Axis
{
public:
    Axis(int length, double scale, double fraction)
        : m_length(length)
        , m_scale(scale)
        // The tip's middle pixel lies on the pointer's.
        , m_begin(0.5 + fraction - (length / 2 + 0.5) * scale)
        , m_first(int(std::floor(m_begin)))
    {
    }
    int first() const { return m_first; }
    int count() const { return int(std::ceil(m_begin + m_length * m_scale)) - m_first; }
    double edge(int pixel) const { return std::clamp<double>(onTip(pixel), 0, m_length); }
    /// The tip's pixel under the middle of one, or -1.
    int middle(int pixel) const
    {
        const double place = onTip(pixel + 0.5);
        return place >= 0 && place < m_length ? int(place) : -1;
    }

private:
    double onTip(double pixel) const { return (m_first + pixel - m_begin) / m_scale; }

    int m_length;
    double m_scale;
    double m_begin;
    int m_first;
};

} // namespace

ScalableTip::ScalableTip(const QImage& tip, bool isHard)
    : m_tip(tip)
    , m_isHard(isHard)
    , m_sums(size_t(tip.width() + 1) * (tip.height() + 1))
{
    const int width = tip.width() + 1;
    double* sum = m_sums.data() + width;
    for (int y = 0; y < tip.height(); ++y, sum += width) {
        const auto* row = reinterpret_cast<const QRgb*>(tip.constScanLine(y));
        int ofRow = 0;
        for (int x = 1; x < width; ++x) sum[x] = sum[x - width] + (ofRow += qAlpha(row[x - 1]));
    }
}

std::vector<double> ScalableTip::sumsAbove(double y) const
{
    const int width = m_tip.width() + 1;
    const int row = std::min(int(y), m_tip.height() - 1);
    const double* above = m_sums.data() + size_t(row) * width;
    const double* below = above + width;
    const double part = y - row;
    std::vector<double> sums(width);
    for (int x = 0; x < width; ++x) sums[x] = above[x] + (below[x] - above[x]) * part;
    return sums;
}

ScalableTip::Print ScalableTip::print(double scale, const QPointF& fraction) const
{
    if (m_tip.isNull()) return {};
    scale = std::max(scale, 1.0 / std::min(m_tip.width(), m_tip.height()));
    const Axis columns(m_tip.width(), scale, fraction.x());
    const Axis rows(m_tip.height(), scale, fraction.y());
    QImage image(columns.count(), rows.count(), QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return {};
    if (m_isHard) {
        for (int y = 0; y < image.height(); ++y) {
            auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
            for (int x = 0; x < image.width(); ++x) {
                const QPoint pixel(columns.middle(x), rows.middle(y));
                line[x] = m_tip.valid(pixel) ? m_tip.pixel(pixel) & 0xff000000 : 0;
            }
        }
        return {image, {columns.first(), rows.first()}};
    }
    struct Edge
    {
        int pixel;
        double part;
    };
    std::vector<Edge> edges;
    for (int x = 0; x <= image.width(); ++x) {
        const double edge = columns.edge(x);
        const int pixel = std::min(int(edge), m_tip.width() - 1);
        edges.push_back({pixel, edge - pixel});
    }
    // Of all alpha above and to the left of each corner of the print's pixels.
    std::vector<double> above(edges.size()), below(edges.size());
    for (int y = 0; y < image.height(); ++y) {
        std::swap(above, below);
        const std::vector<double> sums = sumsAbove(rows.edge(y + 1));
        for (size_t x = 0; x < edges.size(); ++x) {
            const auto [pixel, part] = edges[x];
            below[x] = sums[pixel] + (sums[pixel + 1] - sums[pixel]) * part;
        }
        auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const double sum = below[x + 1] - below[x] - above[x + 1] + above[x];
            line[x] = QRgb(int(sum * scale * scale + 0.5)) << 24;
        }
    }
    return {image, {columns.first(), rows.first()}};
}
