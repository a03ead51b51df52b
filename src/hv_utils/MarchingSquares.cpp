#include "hv_utils/MarchingSquares.h"

#include "hv_utils/hvu_colormath.h"

#include <array>
#include <vector>

namespace {

int grayLevel(QRgb color)
{
    return qGray(color);
}

/// Hue in whole degrees, -1 for greys; saturation and value from 0 to 255.
std::array<int, 3> wholeHsv(QRgb color)
{
    const HVUtils::Hsv hsv = HVUtils::toHsv(HVUtils::fromQRgb(color));
    const int hue = hsv.hue < 0 ? -1 : int(hsv.hue * 36000 + 0.5) / 100 % 360;
    return {hue, HVUtils::toChannel8(hsv.saturation), HVUtils::toChannel8(hsv.value)};
}

/// The pixels of an image with an unmatched border around them, so that nobody needs to look for
/// the image's edge. Each is tested once at most.
class Region
{
public:
    Region(const QImage& image, const MarchingSquares& matcher, const QPoint& seed);

    /// One odd-even path of all outlines, holes included.
    QPainterPath outlines();

private:
    enum State : uchar { Unknown, Outside, Inside, Traced };

    uchar& at(int x, int y) { return m_states[size_t(y + 1) * m_stride + x + 1]; }
    bool isInside(int x, int y) { return at(x, y) >= Inside; }
    bool isOpen(int x, int y, const QRgb* row)
    {
        uchar& state = at(x, y);
        if (state == Unknown && m_matcher.isMatched(row[x]) != m_wanted) state = Outside;
        return state == Unknown;
    }
    void fill(const QPoint& seed);
    int cornerType(int x, int y);
    void trace(QPainterPath& path, int x, int y);

    const QImage& m_image;
    const MarchingSquares& m_matcher;
    bool m_wanted;
    int m_stride;
    std::vector<uchar> m_states;
    QRect m_bounds;
};

Region::Region(const QImage& image, const MarchingSquares& matcher, const QPoint& seed)
    : m_image(image)
    , m_matcher(matcher)
    , m_wanted(matcher.isMatched(image.pixel(seed)))
    , m_stride(image.width() + 2)
    , m_states(size_t(m_stride) * (image.height() + 2), Unknown)
{
    for (int x = -1; x <= image.width(); ++x) at(x, -1) = at(x, image.height()) = Outside;
    for (int y = 0; y < image.height(); ++y) at(-1, y) = at(image.width(), y) = Outside;
    fill(seed);
}

void Region::fill(const QPoint& seed)
{
    const auto pixels = [this](int y) {
        return reinterpret_cast<const QRgb*>(m_image.constScanLine(y));
    };
    std::vector<QPoint> waiting{seed};
    while (!waiting.empty()) {
        const auto [x, y] = waiting.back();
        waiting.pop_back();
        const QRgb* row = pixels(y);
        if (!isOpen(x, y, row)) continue;
        int left = x;
        while (isOpen(left - 1, y, row)) --left;
        int right = x;
        while (isOpen(right + 1, y, row)) ++right;
        std::fill(&at(left, y), &at(right, y) + 1, uchar(Inside));
        m_bounds |= QRect(QPoint(left, y), QPoint(right, y));

        // One place stands for each run of open pixels above and below.
        for (int next : {y - 1, y + 1}) {
            if (next < 0 || next >= m_image.height()) continue;
            const QRgb* line = pixels(next);
            bool inRun = false;
            for (int i = left; i <= right; ++i) {
                const bool open = isOpen(i, next, line);
                if (open && !inRun) waiting.emplace_back(i, next);
                inRun = open;
            }
        }
    }
}

/// The inside pixels around a corner: 1 top left, 2 top right, 4 bottom left, 8 bottom right.
int Region::cornerType(int x, int y)
{
    return isInside(x - 1, y - 1) + 2 * isInside(x, y - 1) + 4 * isInside(x - 1, y) +
           8 * isInside(x, y);
}

/// Follows one outline, starting downwards on the left edge of pixel (x, y). The region lies to the
/// left of the way; pixels that touch only at a corner are passed one after the other.
void Region::trace(QPainterPath& path, int x, int y)
{
    enum Step { Up, Right, Down, Left, Saddle };
    static constexpr Step steps[16] = {Down, Up,     Right, Right, Left, Up, Saddle, Right,
                                       Down, Saddle, Down,  Down,  Left, Up, Left,   Down};
    path.moveTo(x, y);
    Step previous = Down;
    while (true) {
        const int type = cornerType(x, y);
        Step step = steps[type];
        if (type == 6) step = previous == Up ? Left : Right;
        if (type == 9) step = previous == Right ? Up : Down;
        if (step == Down && at(x, y) == Traced) break;
        if (step != previous) path.lineTo(x, y);
        previous = step;
        if (step == Down) at(x, y) = Traced;
        x += (step == Right) - (step == Left);
        y += (step == Down) - (step == Up);
    }
    path.lineTo(x, y);
}

QPainterPath Region::outlines()
{
    QPainterPath path;
    for (int y = m_bounds.top(); y <= m_bounds.bottom(); ++y)
        for (int x = m_bounds.left(); x <= m_bounds.right(); ++x)
            if (at(x, y) == Inside && !isInside(x - 1, y)) trace(path, x, y);
    return path;
}

} // namespace

MarchingSquares::MarchingSquares(unsigned int seedColor, ColorMatching channels, double tolerance)
    : color(seedColor)
    , threshold(int(tolerance * 255))
    , matching(channels)
{
}

bool MarchingSquares::isMatched(unsigned int pixel) const
{
    if (pixel == color) return threshold >= 0;
    if (matching == Gray) return std::abs(grayLevel(pixel) - grayLevel(color)) <= threshold;
    if (matching == Hsv) {
        const std::array<int, 3> a = wholeHsv(pixel);
        const std::array<int, 3> b = wholeHsv(color);
        return std::abs(a[0] - b[0]) <= threshold && std::abs(a[1] - b[1]) <= threshold &&
               std::abs(a[2] - b[2]) <= threshold;
    }
    const auto fits = [this](int channel, int a, int b) {
        return !(matching & channel) || std::abs(a - b) <= threshold;
    };
    return threshold >= 0 && fits(Red, qRed(pixel), qRed(color)) &&
           fits(Green, qGreen(pixel), qGreen(color)) && fits(Blue, qBlue(pixel), qBlue(color)) &&
           fits(Alpha, qAlpha(pixel), qAlpha(color));
}

QPainterPath MarchingSquares::buildPath(const QImage& image, const QPoint& seed,
                                        const MarchingSquares& matcher)
{
    if (!image.rect().contains(seed)) return {};
    const QImage pixels = image.convertToFormat(QImage::Format_ARGB32);
    return Region(pixels, matcher, seed).outlines();
}
