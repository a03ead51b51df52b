#include "hv_utils/hvu_transform.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_rounding.h"

#include <array>
#include <cmath>
#include <vector>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace {

constexpr int BAND_HEIGHT = 32;

/// The four channels of a pixel.
using Four [[gnu::vector_size(16)]] = float;

inline Four load(QRgb pixel)
{
#ifdef __SSE2__
    const __m128i zero = _mm_setzero_si128();
    const __m128i bytes = _mm_unpacklo_epi8(_mm_cvtsi32_si128(int(pixel)), zero);
    return _mm_cvtepi32_ps(_mm_unpacklo_epi16(bytes, zero));
#else
    return Four{float(qBlue(pixel)), float(qGreen(pixel)), float(qRed(pixel)),
                float(qAlpha(pixel))};
#endif
}

/// The curve swings beyond what there is at sharp edges; a premultiplied colour stays below its
/// alpha, and comes down with it, or a light rim would follow the edge.
inline QRgb store(Four sum)
{
    constexpr float OPAQUE = 255;
    if (sum[3] > OPAQUE + 0.5f) sum *= OPAQUE / sum[3];
#ifdef __SSE2__
    const __m128i words = _mm_packs_epi32(_mm_cvtps_epi32(sum), _mm_setzero_si128());
    const __m128i bytes = _mm_packus_epi16(words, words);
    const QRgb pixel = QRgb(_mm_cvtsi128_si32(bytes));
    const __m128i alpha = _mm_set1_epi8(char(qAlpha(pixel)));
    return QRgb(_mm_cvtsi128_si32(_mm_min_epu8(bytes, alpha)));
#else
    const int alpha = std::clamp(int(sum[3] + 0.5f), 0, 255);
    const auto channel = [&](int i) { return std::clamp(int(sum[i] + 0.5f), 0, alpha); };
    return qRgba(channel(2), channel(1), channel(0), alpha);
#endif
}

/// A cubic curve through the pixels: sharp, and without a trace of the grid.
inline float weight(float distance)
{
    const float x = std::abs(distance);
    if (x < 1) return (1.5f * x - 2.5f) * x * x + 1;
    if (x < 2) return ((-0.5f * x + 2.5f) * x - 4) * x + 2;
    return 0;
}

constexpr int REACH = 2;

enum class Border { Transparent, Continued };

/// Which pixels of a row or column make up one place in it, and to what share.
struct Taps
{
    int first = 0;
    int count = 0;
    float* weights = nullptr;

    /// `place` counts from the picture's edge, `width` says how many pixels one of the result
    /// covers. There must be room for 2 * REACH * width + 1 weights.
    void set(float* room, double place, double width, int size, Border border)
    {
        const int from = int(std::ceil(place - 0.5 - REACH * width));
        const int end = int(std::floor(place - 0.5 + REACH * width)) + 1;
        first = std::clamp(from, 0, size - 1);
        count = std::clamp(end, first + 1, size) - first;
        weights = room;
        std::fill_n(weights, count, 0.0f);
        const float step = float(1 / width);
        const float start = float((from + 0.5 - place) / width);
        float sum = 0;
        for (int i = from; i < end; ++i) {
            const float share = weight(start + float(i - from) * step);
            sum += share;
            if (i >= 0 && i < size) {
                weights[i - first] += share;
            } else if (border == Border::Continued) {
                weights[i < 0 ? 0 : count - 1] += share;
            }
        }
        for (int i = 0; i < count; ++i) weights[i] /= sum;
    }
};

inline QRgb mixed(const QImage& picture, const Taps& columns, const Taps& rows)
{
    Four sum{};
    for (int y = 0; y < rows.count; ++y) {
        const auto* line =
            reinterpret_cast<const QRgb*>(picture.constScanLine(rows.first + y)) + columns.first;
        Four row{};
        for (int x = 0; x < columns.count; ++x) row += load(line[x]) * columns.weights[x];
        sum += row * rows.weights[y];
    }
    return store(sum);
}

/// Most pixels of a picture that doesn't shrink lie between four others each way: their shares are
/// looked up.
class Neighbours
{
public:
    static constexpr int COUNT = 2 * REACH;

    Neighbours()
    {
        for (int step = 0; step <= STEPS; ++step)
            for (int i = 0; i < COUNT; ++i)
                m_weights[step][i] = weight(float(i - 1) - float(step) / STEPS);
    }

    /// False where some of them are missing.
    bool mix(const QImage& picture, double x, double y, QRgb* result) const
    {
        const int column = int(x - 0.5) - 1, row = int(y - 0.5) - 1;
        if (x < 1.5 || y < 1.5 || column + COUNT > picture.width() ||
            row + COUNT > picture.height())
            return false;
        const auto& across = m_weights[int((x - 1.5 - column) * STEPS + 0.5)];
        const auto& down = m_weights[int((y - 1.5 - row) * STEPS + 0.5)];
        const auto lines = picture.bytesPerLine() / qsizetype(sizeof(QRgb));
        const auto* line =
            reinterpret_cast<const QRgb*>(picture.constBits()) + row * lines + column;
        Four sum{};
        for (int i = 0; i < COUNT; ++i, line += lines)
            sum += down[i] * (load(line[0]) * across[0] + load(line[1]) * across[1] +
                              load(line[2]) * across[2] + load(line[3]) * across[3]);
        *result = store(sum);
        return true;
    }

private:
    static constexpr int STEPS = 512;
    std::array<std::array<float, COUNT>, STEPS + 1> m_weights;
};

/// The taps of all places of one side.
class Side
{
public:
    Side(int from, int to)
        : m_taps(to)
    {
        const double width = std::max(1.0, double(from) / to);
        const size_t room = size_t(2 * REACH * width) + 2;
        m_weights.resize(room * to);
        for (int i = 0; i < to; ++i)
            m_taps[i].set(&m_weights[i * room], (i + 0.5) * from / to, width, from,
                          Border::Continued);
    }
    const Taps& operator[](int place) const { return m_taps[place]; }

private:
    std::vector<Taps> m_taps;
    std::vector<float> m_weights;
};

} // namespace

QTransform HVUtils::withoutNoise(const QTransform& transform)
{
    if (transform.m33() == 0) return transform;
    // On the largest picture this moves no corner by a thousandth of a pixel.
    constexpr double SCALE_NOISE = 1e-8;
    constexpr double PERSPECTIVE_NOISE = 1e-12;
    constexpr double PLACE_NOISE = 1e-4;
    // With the other sign, what lies before the horizon would lie behind it.
    const double size = std::abs(transform.m33());
    const auto cleaned = [&](double value, double noise) {
        const double exact = value / size;
        const double whole = std::round(exact);
        return std::abs(exact - whole) < noise ? whole : exact;
    };
    return {cleaned(transform.m11(), SCALE_NOISE),
            cleaned(transform.m12(), SCALE_NOISE),
            cleaned(transform.m13(), PERSPECTIVE_NOISE),
            cleaned(transform.m21(), SCALE_NOISE),
            cleaned(transform.m22(), SCALE_NOISE),
            cleaned(transform.m23(), PERSPECTIVE_NOISE),
            cleaned(transform.dx(), PLACE_NOISE),
            cleaned(transform.dy(), PLACE_NOISE),
            transform.m33() / size};
}

QTransform HVUtils::about(const QPointF& centre, const QTransform& transform)
{
    return QTransform::fromTranslate(-centre.x(), -centre.y()) * transform *
           QTransform::fromTranslate(centre.x(), centre.y());
}

bool HVUtils::keepsRightAngles(const QTransform& transform)
{
    return transform.isAffine() && ((transform.m12() == 0 && transform.m21() == 0) ||
                                    (transform.m11() == 0 && transform.m22() == 0));
}

QRect HVUtils::onWholePixels(const QRectF& rect)
{
    const QPoint corner = toPoint4(rect.topLeft());
    const QPoint end = toPoint4(rect.bottomRight());
    return {corner, QSize(end.x() - corner.x(), end.y() - corner.y()).expandedTo({1, 1})};
}

QImage HVUtils::turned(const QImage& picture, const QTransform& transform)
{
    const auto direction = [](double value) { return (value > 0) - (value < 0); };
    // Each step in the result is one of these in the picture.
    const int rightX = direction(transform.m11()), rightY = direction(transform.m21());
    const int downX = direction(transform.m12()), downY = direction(transform.m22());
    if (rightX == 1 && downY == 1) return picture;

    const QImage source = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QImage result(rightX ? source.size() : source.size().transposed(), source.format());
    if (result.isNull()) return result;
    const qsizetype line = source.bytesPerLine() / qsizetype(sizeof(QRgb));
    const qsizetype right = rightX + rightY * line;
    const qsizetype down = downX + downY * line;
    const auto* start = reinterpret_cast<const QRgb*>(source.constBits());
    if (rightX + downX < 0) start += source.width() - 1;
    if (rightY + downY < 0) start += (source.height() - 1) * line;
    drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        // In narrow columns, so that the lines of a picture that lies on its side stay in the
        // cache.
        constexpr int COLUMN = 32;
        for (int left = 0; left < band->width(); left += COLUMN) {
            const int end = std::min(left + COLUMN, band->width());
            for (int y = 0; y < band->height(); ++y) {
                auto* to = reinterpret_cast<QRgb*>(band->scanLine(y));
                const QRgb* from = start + (top + y) * down;
                for (int x = left; x < end; ++x) to[x] = from[x * right];
            }
        }
    });
    return result;
}

static QImage scaledAcross(const QImage& source, int width)
{
    if (width == source.width()) return source;
    QImage result(width, source.height(), source.format());
    if (result.isNull()) return result;
    const Side columns(source.width(), width);
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const auto* from = reinterpret_cast<const QRgb*>(source.constScanLine(top + y));
            auto* to = reinterpret_cast<QRgb*>(band->scanLine(y));
            for (int x = 0; x < width; ++x) {
                const Taps& taps = columns[x];
                Four sum{};
                for (int i = 0; i < taps.count; ++i)
                    sum += load(from[taps.first + i]) * taps.weights[i];
                to[x] = store(sum);
            }
        }
    });
    return result;
}

static QImage scaledDown(const QImage& source, int height)
{
    if (height == source.height()) return source;
    QImage result(source.width(), height, source.format());
    if (result.isNull()) return result;
    const Side rows(source.height(), height);
    const auto step = source.bytesPerLine() / qsizetype(sizeof(QRgb));
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const Taps& taps = rows[top + y];
            const auto* from = reinterpret_cast<const QRgb*>(source.constScanLine(taps.first));
            auto* to = reinterpret_cast<QRgb*>(band->scanLine(y));
            for (int x = 0; x < band->width(); ++x) {
                Four sum{};
                for (int i = 0; i < taps.count; ++i)
                    sum += load(from[x + i * step]) * taps.weights[i];
                to[x] = store(sum);
            }
        }
    });
    return result;
}

QImage HVUtils::resized(const QImage& picture, const QSize& size)
{
    if (picture.isNull() || size.isEmpty()) return {};
    const QImage source = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    // The way with fewer pixels in between.
    return size.width() < source.width()
               ? scaledDown(scaledAcross(source, size.width()), size.height())
               : scaledAcross(scaledDown(source, size.height()), size.width());
}

QImage HVUtils::thumbnail(const QImage& picture, const QSize& size)
{
    constexpr int COARSE = 4;
    const bool isLarge = picture.width() > size.width() * COARSE;
    return (isLarge ? picture.scaled(size * COARSE) : picture)
        .scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

/// How many pixels of a picture one of the result covers, across and down; at least one.
static QSizeF covered(const QTransform& back)
{
    return {std::max(1.0, std::hypot(back.m11(), back.m21())),
            std::max(1.0, std::hypot(back.m12(), back.m22()))};
}

QImage HVUtils::warped(const QImage& picture, const QTransform& transform, const QRect& area)
{
    bool isInvertible = false;
    const QTransform back = transform.inverted(&isInvertible);
    if (picture.isNull() || area.isEmpty() || !isInvertible) return {};
    const QImage source = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    // Turning by hand leaves a size a hair below the whole one.
    constexpr double WHOLE = 1.001;
    if (const QSizeF step = covered(back);
        back.isAffine() && std::max(step.width(), step.height()) > WHOLE) {
        const QSize size(std::max(1, int(std::ceil(source.width() / step.width()))),
                         std::max(1, int(std::ceil(source.height() / step.height()))));
        const auto toSource = QTransform::fromScale(double(source.width()) / size.width(),
                                                    double(source.height()) / size.height());
        if (size != source.size()) return warped(resized(source, size), toSource * transform, area);
    }
    QImage result(area.size(), source.format());
    if (result.isNull()) return result;
    // Towards the horizon of a perspective a pixel covers ever more of the picture.
    constexpr double WIDEST = 64;
    constexpr int ROOM = int(2 * REACH * WIDEST) + 2;
    static const Neighbours neighbours;
    drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        std::array<float, ROOM> columnRoom, rowRoom;
        Taps columns, rows;
        for (int y = 0; y < band->height(); ++y) {
            auto* line = reinterpret_cast<QRgb*>(band->scanLine(y));
            const double toY = area.top() + top + y + 0.5;
            for (int x = 0; x < band->width(); ++x) {
                line[x] = 0;
                const double toX = area.left() + x + 0.5;
                const double depth = back.m13() * toX + back.m23() * toY + back.m33();
                // Beyond the horizon.
                if (depth <= 0) continue;
                const double fromX = (back.m11() * toX + back.m21() * toY + back.dx()) / depth;
                const double fromY = (back.m12() * toX + back.m22() * toY + back.dy()) / depth;
                const auto covered = [&](double right, double down, double place) {
                    const double stepRight = right - place * back.m13();
                    const double stepDown = down - place * back.m23();
                    return std::clamp(std::sqrt(stepRight * stepRight + stepDown * stepDown) /
                                          depth,
                                      1.0, WIDEST);
                };
                const double width = covered(back.m11(), back.m21(), fromX);
                const double height = covered(back.m12(), back.m22(), fromY);
                const bool isNear = fromX > -REACH * width && fromY > -REACH * height &&
                                    fromX < source.width() + REACH * width &&
                                    fromY < source.height() + REACH * height;
                if (!isNear) continue;
                if (width < WHOLE && height < WHOLE &&
                    neighbours.mix(source, fromX, fromY, &line[x]))
                    continue;
                columns.set(columnRoom.data(), fromX, width, source.width(), Border::Transparent);
                rows.set(rowRoom.data(), fromY, height, source.height(), Border::Transparent);
                line[x] = mixed(source, columns, rows);
            }
        }
    });
    return result;
}
