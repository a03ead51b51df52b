#include "imaging/Filters.h"

#include "hv_utils/hvu_parallel.h"
#include "hv_utils/hvu_rounding.h"

#include <opencv2/core/parallel/parallel_backend.hpp>
#include <opencv2/imgproc.hpp>

#include <QThreadPool>

#include <array>
#include <atomic>
#include <cmath>
#include <memory>
#include <mutex>
#include <numeric>

namespace imaging {

namespace {

using Table = std::array<quint8, 256>;
using Counts = std::array<qint64, 256>;
constexpr int CHANNELS = 3;

/// Has OpenCV work on the program's threads. It would start its own with the first filter, and end
/// the program when there is no memory for one.
class ProgramThreads : public cv::parallel::ParallelForAPI
{
public:
    void parallel_for(int tasks, FN_parallel_for_body_cb_t work, void* data) override
    {
        // There is one for each row.
        constexpr int SHARES_PER_THREAD = 4;
        const int shares = std::min(tasks, SHARES_PER_THREAD * getNumThreads());
        const auto start = [=](int share) { return int(qint64(tasks) * share / shares); };
        HVUtils::inParallel(shares, [=](int i) { work(start(i), start(i + 1), data); });
    }
    int getThreadNum() const override
    {
        static std::atomic<int> count = 0;
        static thread_local const int number = count++;
        return number;
    }
    int getNumThreads() const override { return QThreadPool::globalInstance()->maxThreadCount(); }
    int setNumThreads(int) override { return getNumThreads(); }
    const char* getName() const override { return "Tessaro"; }
};

const bool isOpenCvReady = [] {
    cv::parallel::setParallelForBackend(std::make_shared<ProgramThreads>(), false);
    return true;
}();

quint8 toByte(double value)
{
    return quint8(std::clamp(HVUtils::roundHalfUp(value), 0, 255));
}

cv::Mat matrix(const GFL_BITMAP& bitmap)
{
    return {bitmap.height, bitmap.width, CV_8UC4, bitmap.data, size_t(bitmap.bytesPerLine)};
}

/// Calls `work` for every row, on all processors.
template <class Work>
void forEachRow(const GFL_BITMAP& bitmap, Work work)
{
    cv::parallel_for_(cv::Range(0, bitmap.height), [&](const cv::Range& range) {
        for (int y = range.start; y < range.end; ++y) work(y);
    });
}

template <class Work>
void forEachPixel(const GFL_BITMAP& bitmap, Work work)
{
    forEachRow(bitmap, [&](int y) {
        quint8* pixel = bitmap.row(y);
        for (int x = 0; x < bitmap.width; ++x, pixel += 4) work(pixel);
    });
}

void multiplyByAlpha(quint8* pixel)
{
    for (int i = 1; i <= CHANNELS; ++i) pixel[i] = quint8((pixel[i] * pixel[0] + 127) / 255);
}

void divideByAlpha(quint8* pixel)
{
    const int alpha = pixel[0];
    if (alpha == 0 || alpha == 255) return;
    for (int i = 1; i <= CHANNELS; ++i)
        pixel[i] = quint8(std::min(255, (pixel[i] * 255 + alpha / 2) / alpha));
}

/// Runs `work(source, result)`, whose result takes the picture's place.
template <class Work>
void replace(GFL_BITMAP* bitmap, Work work)
{
    const BitmapPointer result = allocate(ARGB, bitmap->width, bitmap->height, 4);
    if (!result || result->bytesPerLine != bitmap->bytesPerLine) return;
    work(*bitmap, *result);
    std::swap(bitmap->data, result->data);
}

/// Smooths colours multiplied by alpha, so that shapes get soft edges without dark fringes.
template <class Work>
void smooth(GFL_BITMAP* bitmap, Work work)
{
    const bool opaque = isOpaque(*bitmap);
    if (!opaque) forEachPixel(*bitmap, multiplyByAlpha);
    replace(bitmap, [&](const GFL_BITMAP& source, const GFL_BITMAP& result) {
        cv::Mat target = matrix(result);
        work(matrix(source), target);
    });
    if (!opaque) forEachPixel(*bitmap, divideByAlpha);
}

void blurBySigma(GFL_BITMAP* bitmap, double sigma)
{
    smooth(bitmap, [sigma](const cv::Mat& source, cv::Mat& target) {
        cv::GaussianBlur(source, target, {}, sigma, sigma, cv::BORDER_REPLICATE);
    });
}

void soften(GFL_BITMAP* bitmap, int strength)
{
    const double share = std::min(strength, 100) / 100.0;
    smooth(bitmap, [share](const cv::Mat& source, cv::Mat& target) {
        cv::blur(source, target, {3, 3}, {-1, -1}, cv::BORDER_REPLICATE);
        cv::addWeighted(source, 1 - share, target, share, 0, target);
    });
}

void average(GFL_BITMAP* bitmap, int size)
{
    smooth(bitmap, [size](const cv::Mat& source, cv::Mat& target) {
        cv::blur(source, target, {2 * size + 1, 2 * size + 1}, {-1, -1}, cv::BORDER_REPLICATE);
    });
}

/// A pixel in the middle and its eight neighbours, row by row. Beyond the edge the border repeats;
/// in the place of a fully transparent neighbour stands the pixel itself.
struct Window
{
    std::array<const quint8*, 9> pixels;
    bool complete = true;

    const quint8* operator[](size_t i) const { return pixels[i]; }
};

constexpr size_t UPPER_LEFT = 0;
constexpr size_t MIDDLE = 4;
constexpr size_t LOWER_RIGHT = 8;

/// Lets `formula(window, pixel)` set the colours of every pixel of the result; alpha stays, and so
/// do fully transparent pixels.
template <class Formula>
void filterWindows(const GFL_BITMAP& source, const GFL_BITMAP& result, Formula formula)
{
    forEachRow(source, [&](int y) {
        const std::array<const quint8*, 3> rows = {source.row(std::max(y - 1, 0)), source.row(y),
                                                   source.row(std::min(y + 1, source.height - 1))};
        quint8* target = result.row(y);
        for (int x = 0; x < source.width; ++x, target += 4) {
            const std::array<int, 3> columns = {4 * std::max(x - 1, 0), 4 * x,
                                                4 * std::min(x + 1, source.width - 1)};
            const quint8* middle = rows[1] + 4 * x;
            if (middle[0] == 0) {
                std::copy_n(middle, 4, target);
                continue;
            }
            Window window;
            for (size_t i = 0; i < window.pixels.size(); ++i) {
                const quint8* neighbour = rows[i / 3] + columns[i % 3];
                if (neighbour[0] == 0) window.complete = false;
                window.pixels[i] = neighbour[0] ? neighbour : middle;
            }
            target[0] = middle[0];
            formula(window, target);
        }
    });
}

template <class Formula>
void filterWindows(GFL_BITMAP* bitmap, Formula formula)
{
    replace(bitmap, [&](const GFL_BITMAP& source, const GFL_BITMAP& result) {
        filterWindows(source, result, formula);
    });
}

void setMedian(const Window& window, quint8* target)
{
    for (int i = 1; i <= CHANNELS; ++i) {
        std::array<quint8, 9> values;
        for (size_t n = 0; n < values.size(); ++n) values[n] = window[n][i];
        std::nth_element(values.begin(), values.begin() + MIDDLE, values.end());
        target[i] = values[MIDDLE];
    }
}

void reduceNoise(GFL_BITMAP* bitmap)
{
    const bool opaque = isOpaque(*bitmap);
    replace(bitmap, [opaque](const GFL_BITMAP& source, const GFL_BITMAP& result) {
        cv::Mat target = matrix(result);
        cv::medianBlur(matrix(source), target, 3);
        if (opaque) return;
        filterWindows(source, result, [](const Window& window, quint8* pixel) {
            if (!window.complete) setMedian(window, pixel);
        });
    });
}

/// The program's brightness of a colour, 0 to 255.
int luma(const quint8* pixel)
{
    return (11 * pixel[1] + 16 * pixel[2] + 5 * pixel[3]) / 32;
}

void emboss(GFL_BITMAP* bitmap, int factor)
{
    filterWindows(bitmap, [factor](const Window& window, quint8* target) {
        const int relief = luma(window[UPPER_LEFT]) - luma(window[LOWER_RIGHT]);
        std::fill_n(target + 1, CHANNELS, quint8(std::clamp(128 + factor * relief, 0, 255)));
    });
}

void detectEdges(GFL_BITMAP* bitmap, float factor)
{
    filterWindows(bitmap, [factor](const Window& w, quint8* target) {
        for (int i = 1; i <= CHANNELS; ++i) {
            const int across = w[2][i] + 2 * w[5][i] + w[8][i] - w[0][i] - 2 * w[3][i] - w[6][i];
            const int down = w[6][i] + 2 * w[7][i] + w[8][i] - w[0][i] - 2 * w[1][i] - w[2][i];
            const float strength = std::sqrt(float(across * across + down * down)) / 4 * factor;
            target[i] = quint8(std::min(strength + 0.5f, 255.0f));
        }
    });
}

void sharpen(GFL_BITMAP* bitmap, float factor)
{
    filterWindows(bitmap, [factor](const Window& window, quint8* target) {
        for (int i = 1; i <= CHANNELS; ++i) {
            int sum = 0;
            for (const quint8* pixel : window.pixels) sum += pixel[i];
            const float value = float(window[MIDDLE][i]);
            const float sharp = value + factor * (value - float(sum) / 9);
            target[i] = quint8(std::clamp(sharp + 0.5f, 0.0f, 255.0f));
        }
    });
}

/// How often each value occurs, for red, green, blue and brightness; transparent pixels don't
/// count.
using Histogram = std::array<Counts, 4>;
constexpr size_t LUMA = 3;

Histogram histogram(const GFL_BITMAP& bitmap)
{
    Histogram result = {};
    std::mutex mutex;
    cv::parallel_for_(cv::Range(0, bitmap.height), [&](const cv::Range& range) {
        Histogram part = {};
        for (int y = range.start; y < range.end; ++y) {
            const quint8* pixel = bitmap.row(y);
            for (int x = 0; x < bitmap.width; ++x, pixel += 4) {
                if (pixel[0] == 0) continue;
                for (size_t i = 0; i < CHANNELS; ++i) ++part[i][pixel[i + 1]];
                ++part[LUMA][size_t(luma(pixel))];
            }
        }
        const std::lock_guard lock(mutex);
        for (size_t i = 0; i < part.size(); ++i)
            for (size_t v = 0; v < 256; ++v) result[i][v] += part[i][v];
    });
    return result;
}

void applyTables(const GFL_BITMAP& bitmap, const std::array<Table, CHANNELS>& tables)
{
    forEachPixel(bitmap, [&](quint8* pixel) {
        if (pixel[0] == 0) return;
        for (size_t i = 0; i < CHANNELS; ++i) pixel[i + 1] = tables[i][pixel[i + 1]];
    });
}

qint64 total(const Counts& counts)
{
    return std::accumulate(counts.begin(), counts.end(), qint64(0));
}

/// Where the values lie.
struct Range
{
    double low = 0;
    double high = 255;

    double width() const { return high - low; }
};

/// Too bright to tell a colour.
constexpr int BURNT_OUT = 250;

/// After dropping a share of all pixels at both ends. Bare paper doesn't count, nor does darkness:
/// a few words on a page are less than that share of it.
Range range(const Counts& counts, double dropped)
{
    constexpr int BARE = 256 - BURNT_OUT;
    const double limit =
        dropped * double(std::accumulate(counts.begin() + BARE, counts.end() - BARE, qint64(0)));
    int low = 0;
    int high = 255;
    for (qint64 sum = counts[0]; low < 255 && double(sum) <= limit; sum += counts[size_t(low)])
        ++low;
    for (qint64 sum = counts[255]; high > 0 && double(sum) <= limit; sum += counts[size_t(high)])
        --high;
    return {double(low), double(high)};
}

/// Spreads the range over 0 to 255; a single value stays.
Table stretch(const Range& range)
{
    Table table;
    for (int v = 0; v < 256; ++v)
        table[size_t(v)] =
            range.width() > 0 ? toByte((v - range.low) * 255 / range.width()) : quint8(v);
    return table;
}

constexpr double DROPPED_SHARE = 0.005;

/// Each channel goes half of the way from the range of all to its own. The whole way would turn the
/// shadows of a meadow violet, for its greens are never dark.
void autoLevels(const GFL_BITMAP& bitmap)
{
    const Histogram counts = histogram(bitmap);
    std::array<Range, CHANNELS> ranges;
    Range all = {255, 0};
    for (size_t i = 0; i < CHANNELS; ++i) {
        ranges[i] = range(counts[i], DROPPED_SHARE);
        all = {std::min(all.low, ranges[i].low), std::max(all.high, ranges[i].high)};
    }
    std::array<Table, CHANNELS> tables;
    for (size_t i = 0; i < CHANNELS; ++i) {
        Range& own = ranges[i];
        if (own.width() > 0) own = {(own.low + all.low) / 2, (own.high + all.high) / 2};
        tables[i] = stretch(own);
    }
    applyTables(bitmap, tables);
}

void normalize(const GFL_BITMAP& bitmap)
{
    constexpr double DROPPED_SPECKS = 0.001;
    const Histogram counts = histogram(bitmap);
    Counts all = {};
    for (size_t i = 0; i < CHANNELS; ++i)
        for (size_t v = 0; v < 256; ++v) all[v] += counts[i][v];
    const Table table = stretch(range(all, DROPPED_SPECKS));
    applyTables(bitmap, {table, table, table});
}

using Gains = std::array<double, CHANNELS>;

/// Every so many pixels, without transparent ones and those too bright to tell their colour. None
/// where those are most of the picture: on white paper nothing has a cast.
std::vector<Gains> samples(const GFL_BITMAP& bitmap)
{
    constexpr int COUNT = 50'000;
    std::vector<Gains> result;
    size_t burntOut = 0;
    const qint64 pixels = qint64(bitmap.width) * bitmap.height;
    for (qint64 i = 0; i < pixels; i += 1 + pixels / COUNT) {
        const quint8* pixel = bitmap.row(int(i / bitmap.width)) + 4 * (i % bitmap.width);
        if (pixel[0] == 0) continue;
        if (std::min({pixel[1], pixel[2], pixel[3]}) < BURNT_OUT)
            result.push_back({double(pixel[1]), double(pixel[2]), double(pixel[3])});
        else
            ++burntOut;
    }
    return burntOut > result.size() ? std::vector<Gains>() : result;
}

double cube(double value)
{
    return value * value * value;
}

/// What makes a picture's whites white: the brightest pixels count most, and colourful ones hardly.
/// Where there are only those, as on a yellow flower, the colours stay.
Gains whiteBalance(const std::vector<Gains>& samples)
{
    constexpr int ROUNDS = 8;
    constexpr double COLOURFUL = 0.25;
    constexpr double ENOUGH = 0.25;
    constexpr double STRONGEST = 1.3;
    Gains gains = {1, 1, 1};
    for (int round = 0; round < ROUNDS; ++round) {
        Gains sums = {};
        double light = 0;
        double white = 0;
        for (const Gains& sample : samples) {
            Gains balanced;
            for (size_t i = 0; i < CHANNELS; ++i) balanced[i] = sample[i] * gains[i] / 255;
            const auto [low, high] = std::minmax_element(balanced.begin(), balanced.end());
            const double brightness = cube(*high * *high);
            light += brightness;
            const double colour = (*high - *low) / std::max(*high, 1e-3);
            if (colour >= COLOURFUL) continue;
            const double neutral = 1 - colour / COLOURFUL;
            const double weight = brightness * neutral * neutral;
            white += weight;
            for (size_t i = 0; i < CHANNELS; ++i) sums[i] += weight * balanced[i];
        }
        if (white <= 0) break;
        const double confidence = std::min(1.0, white / (ENOUGH * light));
        const double grey = (sums[0] + sums[1] + sums[2]) / CHANNELS;
        for (size_t i = 0; i < CHANNELS; ++i)
            gains[i] = std::clamp(gains[i] * std::pow(grey / std::max(sums[i], 1e-9), confidence),
                                  1 / STRONGEST, STRONGEST);
    }
    return gains;
}

/// Takes a colour cast away, then stretches all channels alike. No channel gets darker on the way:
/// what is burnt out stays white, and so does the paper around a picture.
void autoContrast(const GFL_BITMAP& bitmap)
{
    const Histogram counts = histogram(bitmap);
    Gains gains = whiteBalance(samples(bitmap));
    const double least = *std::min_element(gains.begin(), gains.end());
    for (double& gain : gains) gain /= least;
    std::array<Table, CHANNELS> tables;
    Counts balanced = {};
    for (size_t i = 0; i < CHANNELS; ++i) {
        for (size_t v = 0; v < 256; ++v) {
            tables[i][v] = toByte(double(v) * gains[i]);
            balanced[tables[i][v]] += counts[i][v];
        }
    }
    const Table contrast = stretch(range(balanced, DROPPED_SHARE));
    for (Table& table : tables)
        for (quint8& value : table) value = contrast[value];
    applyTables(bitmap, tables);
}

/// Gives each brightness the room that its pixels need, up to a steepness beyond which smooth areas
/// break into patches. Colours grow less than brightness does, or leaves would turn neon green.
void equalize(const GFL_BITMAP& bitmap)
{
    constexpr double STEEPEST = 4;
    const Counts counts = histogram(bitmap)[LUMA];
    const auto isUsed = [](qint64 count) { return count > 0; };
    const auto first = std::find_if(counts.begin(), counts.end(), isUsed);
    const auto end = std::find_if(counts.rbegin(), counts.rend(), isUsed).base();
    if (first >= end - 1) return;

    const double pixels = double(total(counts));
    const double limit = STEEPEST * pixels / double(end - first);
    double kept = 0;
    for (const qint64 count : counts) kept += std::min(double(count), limit);
    const auto room = [&](qint64 count) {
        return std::min(double(count), limit) + (pixels - kept) / double(end - first);
    };
    std::array<float, 256> levels = {};
    std::array<float, 256> colours = {};
    double sum = 0;
    for (auto count = first; count < end; ++count) {
        const auto v = size_t(count - counts.begin());
        if (count != first) sum += room(*count);
        levels[v] = float(sum * 255 / (pixels - room(*first)));
        const float factor = levels[v] / std::max(float(v), 1.0f);
        colours[v] = std::min(factor, std::sqrt(factor));
    }
    forEachPixel(bitmap, [&](quint8* pixel) {
        if (pixel[0] == 0) return;
        const int old = luma(pixel);
        const float level = levels[size_t(old)] + 0.5f;
        for (int i = 1; i <= CHANNELS; ++i) {
            const float value = level + float(pixel[i] - old) * colours[size_t(old)];
            pixel[i] = quint8(std::clamp(value, 0.0f, 255.0f));
        }
    });
}

/// Dark pixels become up to two and a half times as bright, light ones hardly brighter. A pixel's
/// channels change alike, so its colour stays.
void correctByLogarithm(const GFL_BITMAP& bitmap)
{
    constexpr double BEND = 4;
    std::array<float, 256> factors = {1};
    for (size_t v = 1; v < 256; ++v)
        factors[v] = float(255 * std::log1p(BEND * double(v) / 255) / std::log1p(BEND) / double(v));
    forEachPixel(bitmap, [&](quint8* pixel) {
        if (pixel[0] == 0) return;
        const float factor = factors[std::max({pixel[1], pixel[2], pixel[3]})];
        for (int i = 1; i <= CHANNELS; ++i) pixel[i] = quint8(float(pixel[i]) * factor + 0.5f);
    });
}

void run(Filter filter, GFL_BITMAP* bitmap, int strength)
{
    switch (filter) {
    case Filter::GaussianBlur:
        return blurBySigma(bitmap, strength / 2.0);
    case Filter::Blur:
        return blurBySigma(bitmap, strength / 20.0);
    case Filter::Soften:
        return soften(bitmap, strength);
    case Filter::Average:
        return average(bitmap, strength);
    case Filter::ReduceNoise:
        return reduceNoise(bitmap);
    case Filter::EmbossMore:
        return emboss(bitmap, 5);
    case Filter::Emboss:
        return emboss(bitmap, 2);
    case Filter::EdgeHeavy:
        return detectEdges(bitmap, 6);
    case Filter::EdgeMedium:
        return detectEdges(bitmap, 3);
    case Filter::EdgeLight:
        return detectEdges(bitmap, 1.5f);
    case Filter::FocusRestoration:
        return sharpen(bitmap, 2);
    case Filter::EnhanceFocus:
        return sharpen(bitmap, 1);
    case Filter::EnhanceDetail:
        return sharpen(bitmap, 0.5f);
    case Filter::AutoLevels:
        return autoLevels(*bitmap);
    case Filter::Equalize:
        return equalize(*bitmap);
    case Filter::Normalize:
        return normalize(*bitmap);
    case Filter::LogCorrection:
        return correctByLogarithm(*bitmap);
    case Filter::AutoContrast:
        return autoContrast(*bitmap);
    }
}

} // namespace

void apply(Filter filter, GFL_BITMAP* bitmap, int strength)
{
    if (!bitmap || bitmap->type != ARGB) return;
    const bool takesStrength = filter <= Filter::Average;
    if (takesStrength && strength <= 0) return;
    run(filter, bitmap, strength);
}

} // namespace imaging
