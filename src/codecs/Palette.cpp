#include "codecs/Palette.h"

#include <algorithm>
#include <unordered_set>

using namespace imaging;

namespace {

/// All pixels whose colours have the same upper five bits.
struct Bin
{
    qint64 count = 0;
    std::array<qint64, 3> sum = {};

    double mean(size_t channel) const { return double(sum[channel]) / double(count); }
};

/// Neighbouring bins that share a colour of the palette.
struct Box
{
    size_t first;
    size_t end;
    /// The channel in which they differ most, and by how much all together.
    size_t channel = 0;
    double error = 0;
};

std::vector<Bin> binsOf(const GFL_BITMAP& bitmap)
{
    constexpr int BITS = 5;
    std::vector<Bin> all(size_t(1) << (3 * BITS));
    for (int y = 0; y < bitmap.height; ++y) {
        const quint8* pixel = bitmap.row(y);
        for (int x = 0; x < bitmap.width; ++x, pixel += 4) {
            if (isClear(pixel)) continue;
            const Rgb color = overWhite(pixel);
            size_t place = 0;
            for (const quint8 value : color) place = place << BITS | value >> (8 - BITS);
            ++all[place].count;
            for (size_t i = 0; i < 3; ++i) all[place].sum[i] += color[i];
        }
    }
    std::erase_if(all, [](const Bin& bin) { return bin.count == 0; });
    return all;
}

Box boxOf(const std::vector<Bin>& bins, size_t first, size_t end)
{
    Box box{first, end};
    for (size_t channel = 0; channel < 3; ++channel) {
        double count = 0;
        double sum = 0;
        double squares = 0;
        for (size_t i = first; i < end; ++i) {
            const double mean = bins[i].mean(channel);
            count += double(bins[i].count);
            sum += double(bins[i].count) * mean;
            squares += double(bins[i].count) * mean * mean;
        }
        const double error = squares - sum * sum / count;
        if (error > box.error) {
            box.error = error;
            box.channel = channel;
        }
    }
    return box;
}

/// Cuts the box at its mean and appends the upper part.
void split(std::vector<Bin>& bins, size_t place, std::vector<Box>* boxes)
{
    Box* const box = &(*boxes)[place];
    double count = 0;
    double sum = 0;
    for (size_t i = box->first; i < box->end; ++i) {
        count += double(bins[i].count);
        sum += double(bins[i].sum[box->channel]);
    }
    const auto begin = bins.begin();
    const auto middle =
        std::partition(begin + qsizetype(box->first), begin + qsizetype(box->end),
                       [&](const Bin& bin) { return bin.mean(box->channel) <= sum / count; });
    const size_t cut = size_t(middle - begin);
    if (cut == box->first || cut == box->end) {
        // What looked like a difference was only rounded.
        box->error = 0;
        return;
    }
    const Box upper = boxOf(bins, cut, box->end);
    *box = boxOf(bins, box->first, cut);
    boxes->push_back(upper);
}

Rgb meanColor(const std::vector<Bin>& bins, const Box& box)
{
    Bin all;
    for (size_t i = box.first; i < box.end; ++i) {
        all.count += bins[i].count;
        for (size_t c = 0; c < 3; ++c) all.sum[c] += bins[i].sum[c];
    }
    Rgb color;
    for (size_t c = 0; c < 3; ++c) color[c] = quint8((all.sum[c] + all.count / 2) / all.count);
    return color;
}

std::vector<Rgb> bestColors(const GFL_BITMAP& bitmap, size_t size)
{
    std::vector<Bin> bins = binsOf(bitmap);
    std::vector<Rgb> colors;
    if (bins.empty()) return colors;
    const auto smaller = [](const Box& a, const Box& b) { return a.error < b.error; };
    std::vector<Box> boxes = {boxOf(bins, 0, bins.size())};
    while (boxes.size() < size) {
        const auto worst = std::max_element(boxes.begin(), boxes.end(), smaller);
        if (worst->error <= 0) break;
        split(bins, size_t(worst - boxes.begin()), &boxes);
    }
    for (const Box& box : boxes) colors.push_back(meanColor(bins, box));
    return colors;
}

/// All colours of the picture; empty when there are more than `size`.
std::vector<Rgb> ownColors(const GFL_BITMAP& bitmap, size_t size)
{
    std::unordered_set<quint32> found;
    quint32 last = ~0u;
    for (int y = 0; y < bitmap.height; ++y) {
        const quint8* pixel = bitmap.row(y);
        for (int x = 0; x < bitmap.width; ++x, pixel += 4) {
            if (isClear(pixel)) continue;
            const Rgb color = overWhite(pixel);
            const quint32 number = quint32(color[0]) << 16 | quint32(color[1]) << 8 | color[2];
            if (std::exchange(last, number) == number) continue;
            found.insert(number);
            if (found.size() > size) return {};
        }
    }
    std::vector<quint32> sorted(found.begin(), found.end());
    std::sort(sorted.begin(), sorted.end());
    std::vector<Rgb> colors;
    for (const quint32 number : sorted)
        colors.push_back({quint8(number >> 16), quint8(number >> 8), quint8(number)});
    return colors;
}

} // namespace

Palette::Palette(const GFL_BITMAP& bitmap, int size)
    : m_colors(ownColors(bitmap, size_t(size)))
    , m_exact(!m_colors.empty())
{
    if (!m_exact) m_colors = bestColors(bitmap, size_t(size));
    // A clear picture has none.
    if (m_colors.empty()) m_colors.push_back({});
}

int Palette::nearest(const Rgb& color)
{
    const auto search = [&] {
        int best = 0;
        int distance = std::numeric_limits<int>::max();
        for (size_t i = 0; i < m_colors.size(); ++i) {
            int sum = 0;
            for (size_t c = 0; c < 3; ++c) {
                const int difference = int(color[c]) - m_colors[i][c];
                sum += difference * difference;
            }
            if (sum >= distance) continue;
            distance = sum;
            best = int(i);
        }
        return best;
    };
    if (m_exact) {
        const auto found = std::lower_bound(m_colors.begin(), m_colors.end(), color);
        if (found != m_colors.end() && *found == color) return int(found - m_colors.begin());
        return search();
    }
    if (m_answers.empty()) m_answers.resize(size_t(1) << 18, -1);
    qint16& answer =
        m_answers[size_t(color[0] >> 2) << 12 | size_t(color[1] >> 2) << 6 | size_t(color[2] >> 2)];
    if (answer < 0) answer = qint16(search());
    return answer;
}
