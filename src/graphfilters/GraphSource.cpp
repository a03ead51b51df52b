#include "graphfilters/GraphSource.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"

#include <algorithm>
#include <memory>
#include <new>
#include <vector>

namespace {

/// Fainter pixels hardly know what colour they had.
constexpr int LEAST_ALPHA = 8;

bool isClear(QRgb pixel)
{
    return qAlpha(pixel) < LEAST_ALPHA;
}

/// Finds the nearest coloured pixel of every clear one: first the nearest in each column, then,
/// within a row, the column whose pixel is nearest.
class ClearPixels
{
public:
    explicit ClearPixels(QImage* image)
        : m_width(image->width())
        , m_height(image->height())
        , m_pixels(reinterpret_cast<QRgb*>(image->bits()))
        , m_step(image->bytesPerLine() / qsizetype(sizeof(QRgb)))
        , m_rows(std::make_unique_for_overwrite<int[]>(size_t(m_width) * size_t(m_height)))
    {
    }

    void fill()
    {
        constexpr int BAND = 256;
        HVUtils::inParallel((m_width + BAND - 1) / BAND, [this](int band) {
            searchColumns(band * BAND, std::min(m_width, (band + 1) * BAND));
        });
        constexpr int ROWS = 32;
        HVUtils::inParallel((m_height + ROWS - 1) / ROWS, [this](int band) {
            Envelope envelope;
            for (int y = band * ROWS; y < std::min(m_height, (band + 1) * ROWS); ++y)
                fillRow(y, &envelope);
        });
    }

private:
    /// No row is that far away.
    static constexpr int NONE = -(1 << 20);

    /// The nearest coloured pixel of a column, and from which place in the row on it is the nearest
    /// of all.
    struct Nearest
    {
        int x;
        double height;
        double from;
    };
    using Envelope = std::vector<Nearest>;

    QRgb* pixels(int y) const { return m_pixels + y * m_step; }
    int* rows(int y) { return m_rows.get() + size_t(y) * size_t(m_width); }

    void searchColumns(int left, int right)
    {
        std::vector<int> last(size_t(right - left), NONE);
        for (int y = 0; y < m_height; ++y) {
            const QRgb* pixel = pixels(y) + left;
            int* row = rows(y) + left;
            for (int i = 0; i < right - left; ++i)
                row[i] = last[size_t(i)] = isClear(pixel[i]) ? last[size_t(i)] : y;
        }
        std::fill(last.begin(), last.end(), NONE);
        for (int y = m_height - 1; y >= 0; --y) {
            int* row = rows(y) + left;
            for (int i = 0; i < right - left; ++i) {
                int& below = last[size_t(i)];
                if (row[i] == y) below = y;
                if (below - y < y - row[i] && below != NONE) row[i] = below;
            }
        }
    }

    void fillRow(int y, Envelope* envelope)
    {
        const QRgb* row = pixels(y);
        for (int x = 0; x < m_width; ++x) {
            if (!isClear(row[x])) continue;
            const int first = x;
            while (x < m_width && isClear(row[x])) ++x;
            fillRun(y, first, x, envelope);
        }
    }

    /// Nothing beyond the coloured pixels at both ends is nearer than these.
    void fillRun(int y, int first, int end, Envelope* envelope)
    {
        const int* nearest = rows(y);
        envelope->clear();
        for (int x = std::max(0, first - 1); x < std::min(m_width, end + 1); ++x)
            if (nearest[x] != NONE) add(x, nearest[x] - y, envelope);
        if (envelope->empty()) return;
        auto column = envelope->cbegin();
        for (int x = first; x < end; ++x) {
            while (column + 1 != envelope->cend() && (column + 1)->from <= x) ++column;
            QRgb& pixel = pixels(y)[x];
            const QRgb colour = pixels(nearest[column->x])[column->x];
            pixel = (pixel & 0xFF000000) | (colour & 0xFFFFFF);
        }
    }

    /// The squared distances from a column's pixel make a parabola along the row. What counts is
    /// the lowest of them.
    static void add(int x, int distance, Envelope* envelope)
    {
        const double height = double(distance) * distance;
        double from = -1;
        while (!envelope->empty()) {
            const Nearest& last = envelope->back();
            from = (height - last.height + double(x) * x - double(last.x) * last.x) /
                   (2.0 * (x - last.x));
            if (from > last.from) break;
            envelope->pop_back();
            from = -1;
        }
        envelope->push_back({x, height, from});
    }

    const int m_width;
    const int m_height;
    QRgb* const m_pixels;
    const qsizetype m_step;
    /// For each pixel the row of the nearest coloured one in its column.
    std::unique_ptr<int[]> m_rows;
};

} // namespace

const QImage& GraphSource::pixels() const
{
    std::call_once(m_isFilled, [this] {
        QImage picture = m_picture.convertToFormat(QImage::Format_ARGB32);
        if (picture.isNull()) throw std::bad_alloc(); // the next one who asks tries again
        m_picture = std::move(picture);
        if (!HVUtils::isOpaque(m_picture)) ClearPixels(&m_picture).fill();
    });
    return m_picture;
}
