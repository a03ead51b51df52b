#pragma once

#include "hv_utils/hvu_noisetables.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <utility>

/// Noise: pure functions of a point and a seed, called for every pixel by many threads at once.
/// They are inline and allocate nothing. Saved graphs depend on every bit of their results, so they
/// compute in single precision, in the order written here.
namespace HVUtils {

/// What the noise functions are made of.
namespace NoiseParts {

using NoiseTables::noise_perm;

template <int N>
using Point = std::array<float, N>;

/// Does something for every axis, without a loop: a third of the time goes with it.
template <int N, class Action>
inline void forAxes(Action action)
{
    [&]<int... I>(std::integer_sequence<int, I...>)
    {
        (action(I), ...);
    }
    (std::make_integer_sequence<int, N>());
}

/// The lattice cell of a coordinate and the place in it. Negative whole numbers lie at the far end
/// of the cell below. Coordinates that no int can hold, and what is no number, count as 0.
struct Cell
{
    explicit Cell(float coordinate)
    {
        if (!(std::fabs(coordinate) < 2147483648.0f)) coordinate = 0.0f;
        index = int(coordinate) - (coordinate < 0 ? 1 : 0);
        fraction = coordinate - float(index);
        position = coordinate;
    }

    int index;
    float fraction;
    float position;
};

inline float fade(float t)
{
    return t * t * t * (t * (6.0f * t - 15.0f) + 10.0f);
}

/// A value from 0 to below 1 for each whole number.
inline float latticeValue(std::uint32_t key)
{
    const std::uint32_t hash = (key ^ 0x698B58u) * 0x3ADE68B3u;
    return std::bit_cast<float>((hash & 0x7FFFFFu) | 0x3F800000u) - 1.0f;
}

template <int N>
std::uint32_t randomKey(const std::array<int, N>& cell, std::uint32_t seed)
{
    constexpr std::uint32_t FACTORS[] = {3290387u, 4433105u, 6876199u, 9968761u};
    forAxes<N>([&](int axis) { seed += std::uint32_t(cell[axis]) * FACTORS[axis]; });
    return seed;
}

template <int N>
float random(const Point<N>& point, std::uint32_t seed)
{
    std::array<int, N> cell;
    forAxes<N>([&](int axis) { cell[axis] = Cell(point[axis] + 0.00137f).index; });
    return 2.0f * latticeValue(randomKey<N>(cell, seed)) - 1.0f;
}

/// The sum over the corners of a cell, each weighted by its share on every axis. Bit k of a
/// corner's number is its offset on axis k.
template <int N, class ValueAt>
[[gnu::always_inline]] inline float weightedCorners(const Point<N>& shares, ValueAt valueAt)
{
    float sum = 0.0f;
#pragma GCC unroll 16
    for (int corner = 0; corner < 1 << N; ++corner) {
        float weight = 1.0f;
        forAxes<N>(
            [&](int axis) { weight *= corner >> axis & 1 ? shares[axis] : 1.0f - shares[axis]; });
        sum += valueAt(corner) * weight;
    }
    return sum;
}

template <int N>
float randomFiltered(const Point<N>& point, std::uint32_t seed)
{
    std::array<int, N> cell;
    Point<N> fraction;
    forAxes<N>([&](int axis) {
        const Cell found(point[axis] + 0.00137f);
        cell[axis] = found.index;
        fraction[axis] = found.fraction;
    });
    const std::uint32_t key = randomKey<N>(cell, seed);
    const float sum = weightedCorners<N>(fraction, [&](int corner) {
        std::array<int, N> offset;
        forAxes<N>([&](int axis) { offset[axis] = corner >> axis & 1; });
        return latticeValue(randomKey<N>(offset, key));
    });
    return 2.0f * sum - 1.0f;
}

/// The slope that a hash stands for, at a distance from its corner.
inline float gradient(int hash, const Point<2>& d)
{
    // A table instead of choices, which no processor could foresee.
    constexpr float SLOPES_X[8] = {1.8f, -1.0f, 1.8f, -1.0f, 1.0f, -1.8f, 1.0f, -1.8f};
    constexpr float SLOPES_Y[8] = {1.0f, -1.8f, 1.0f, -1.8f, 1.8f, -1.0f, 1.8f, -1.0f};
    return SLOPES_X[hash & 7] * d[0] + SLOPES_Y[hash & 7] * d[1];
}

inline float gradient(int hash, const Point<3>& d)
{
    const int kind = hash & 15;
    const bool isSpecial = kind == 12 || kind == 13;
    const float u = kind < 8 || isSpecial ? d[0] : d[1];
    const float v = kind < 4 || isSpecial ? d[1] : d[2];
    return (hash & 1 ? -u : u) + (hash & 2 ? -v : v);
}

inline float gradient(int hash, const Point<4>& d)
{
    float sum = 0.0f;
    for (int axis = 0; axis < 4; ++axis, hash >>= 2)
        if (hash & 1) sum += hash & 2 ? d[axis] : -d[axis];
    return sum;
}

/// A cell's place in the permutation table, shifted by the seed.
inline int seededCell(int index, int axis, std::uint32_t seed)
{
    return int((std::uint32_t(noise_perm[(seed & 255) + axis]) + std::uint32_t(index)) & 255);
}

template <int N>
int cornerHash(const std::array<int, N>& cell)
{
    int hash = 0;
    forAxes<N>([&](int axis) { hash = noise_perm[hash + cell[axis]]; });
    return hash;
}

template <int N>
float perlin(const Point<N>& point, std::uint32_t seed)
{
    std::array<int, N> cell;
    Point<N> fraction;
    Point<N> share;
    forAxes<N>([&](int axis) {
        const Cell found(point[axis]);
        cell[axis] = seededCell(found.index, axis, seed);
        fraction[axis] = found.fraction;
        share[axis] = fade(found.fraction);
    });
    return weightedCorners<N>(share, [&](int corner) {
        std::array<int, N> at;
        Point<N> distance;
        forAxes<N>([&](int axis) {
            const int offset = corner >> axis & 1;
            at[axis] = cell[axis] + offset;
            distance[axis] = fraction[axis] - float(offset);
        });
        return gradient(cornerHash<N>(at), distance);
    });
}

/// The slopes at the corners of a cell, for many points in it.
class PerlinCell
{
public:
    PerlinCell(const Cell& x, const Cell& y, std::uint32_t seed)
    {
        const int cellX = seededCell(x.index, 0, seed);
        const int cellY = seededCell(y.index, 1, seed);
        for (int corner = 0; corner < 4; ++corner) {
            const int hash = cornerHash<2>({cellX + (corner & 1), cellY + (corner >> 1)});
            m_slopesX[corner] = gradient(hash, Point<2>{1.0f, 0.0f});
            m_slopesY[corner] = gradient(hash, Point<2>{0.0f, 1.0f});
        }
    }
    /// What perlin() gives at these fractions, by the same operations.
    float at(float x, float y) const
    {
        const float shareX = fade(x);
        const float shareY = fade(y);
        float sum = 0.0f;
        sum += (m_slopesX[0] * x + m_slopesY[0] * y) * ((1.0f - shareX) * (1.0f - shareY));
        sum += (m_slopesX[1] * (x - 1.0f) + m_slopesY[1] * y) * (shareX * (1.0f - shareY));
        sum += (m_slopesX[2] * x + m_slopesY[2] * (y - 1.0f)) * ((1.0f - shareX) * shareY);
        sum += (m_slopesX[3] * (x - 1.0f) + m_slopesY[3] * (y - 1.0f)) * (shareX * shareY);
        return sum;
    }

private:
    float m_slopesX[4];
    float m_slopesY[4];
};

/// The two lattice values around a point of a line.
struct LinePlace
{
    LinePlace(float x, std::uint32_t seed)
    {
        const Cell cell(x);
        const int place = int(std::uint32_t(cell.index) + std::uint32_t(noise_perm[seed & 255]));
        const int low = place & 255;
        const int high = place / 256 & 255;
        fraction = cell.fraction;
        before = NoiseTables::grad1[noise_perm[high + noise_perm[low]] & 15];
        after = NoiseTables::grad1[noise_perm[high + noise_perm[low + 1]] & 15];
    }

    float fraction;
    float before;
    float after;
};

template <>
inline float perlin<1>(const Point<1>& point, std::uint32_t seed)
{
    const LinePlace place(point[0], seed);
    const float share = fade(place.fraction);
    return (1.0f - share) * place.before + share * place.after;
}

/// Perlin noise whose coordinates are Perlin noise.
template <int N>
float musgrave(const Point<N>& point, std::uint32_t seed)
{
    constexpr float SHIFTS[] = {0.5f, 3.83f, 8.27f, 13.82f};
    Point<N> inner;
    for (int i = 0; i < N; ++i) {
        Point<N> shifted = point;
        for (float& coordinate : shifted) coordinate += SHIFTS[i];
        inner[i] = perlin<N>(shifted, seed);
    }
    return perlin<N>(inner, seed);
}

inline float fourthPower(float value)
{
    const float square = value * value;
    return square * square;
}

/// One simplex and the point in it: skewed to a cell, whose corners the order of the coordinates
/// chooses.
template <int N>
struct Simplex
{
    Simplex(const Point<N>& point, std::uint32_t seed, float skew, float unskew)
        : unskew(unskew)
    {
        float sum = point[0];
        for (int axis = 1; axis < N; ++axis) sum += point[axis];
        const float shift = sum * skew;
        std::array<int, N> index;
        std::uint32_t indexSum = 0;
        forAxes<N>([&](int axis) {
            index[axis] = Cell(point[axis] + shift).index;
            indexSum += std::uint32_t(index[axis]);
            cell[axis] = seededCell(index[axis], axis, seed);
        });
        const float back = float(int(indexSum)) * unskew;
        forAxes<N>([&](int axis) { origin[axis] = point[axis] - (float(index[axis]) - back); });
    }

    /// What the corner number `step` adds, which lies at these offsets from the first.
    [[gnu::always_inline]] float contribution(const std::array<int, N>& offset, int step,
                                              float radius) const
    {
        std::array<int, N> at;
        Point<N> distance;
        float rest = radius;
        forAxes<N>([&](int axis) {
            at[axis] = cell[axis] + offset[axis];
            distance[axis] = origin[axis] - float(offset[axis]) + float(step) * unskew;
            rest -= distance[axis] * distance[axis];
        });
        return fourthPower(rest > 0 ? rest : 0.0f) * gradient(cornerHash<N>(at), distance);
    }

    float unskew;
    std::array<int, N> cell;
    Point<N> origin;
};

template <int N>
float simplex(const Point<N>& point, std::uint32_t seed);

template <>
inline float simplex<1>(const Point<1>& point, std::uint32_t seed)
{
    const LinePlace place(point[0], seed);
    const float f = place.fraction;
    return fourthPower(1.0f - f * f) * place.before + fourthPower(f * (2.0f - f)) * place.after;
}

template <>
inline float simplex<2>(const Point<2>& point, std::uint32_t seed)
{
    const Simplex<2> place(point, seed, 0.36602540f, 0.211325f);
    const int xFirst = place.origin[0] > place.origin[1] ? 1 : 0;
    return 49.5f * (place.contribution({0, 0}, 0, 0.5f) +
                    place.contribution({xFirst, 1 - xFirst}, 1, 0.5f) +
                    place.contribution({1, 1}, 2, 0.5f));
}

template <>
inline float simplex<3>(const Point<3>& point, std::uint32_t seed)
{
    const Simplex<3> place(point, seed, 1.0f / 3.0f, 1.0f / 6.0f);
    const auto& [x, y, z] = place.origin;
    std::array<int, 3> second;
    std::array<int, 3> third;
    if (x >= y) {
        second = y >= z || x >= z ? std::array{1, 0, 0} : std::array{0, 0, 1};
        third = y >= z ? std::array{1, 1, 0} : std::array{1, 0, 1};
    } else {
        second = y < z ? std::array{0, 0, 1} : std::array{0, 1, 0};
        third = y < z || x < z ? std::array{0, 1, 1} : std::array{1, 1, 0};
    }
    return 32.5f * (place.contribution({0, 0, 0}, 0, 0.6f) + place.contribution(second, 1, 0.6f) +
                    place.contribution(third, 2, 0.6f) + place.contribution({1, 1, 1}, 3, 0.6f));
}

template <>
inline float simplex<4>(const Point<4>& point, std::uint32_t seed)
{
    const Simplex<4> place(point, seed, 0.309017f, 0.1381966f);
    const auto& [x, y, z, w] = place.origin;
    const auto& ranks = NoiseTables::simplex[32 * (x > y) + 16 * (x > z) + 8 * (y > z) +
                                             4 * (x > w) + 2 * (y > w) + (z > w)];
    float sum = 0.0f;
    for (int step = 0; step <= 4; ++step) {
        std::array<int, 4> offset;
        for (int axis = 0; axis < 4; ++axis) offset[axis] = ranks[axis] >= 4 - step;
        sum += place.contribution(offset, step, 0.6f);
    }
    return 23.0f * sum;
}

struct Euclidean
{
    static float along(float distance) { return distance * distance; }
};

struct Manhattan
{
    static float along(float distance) { return std::fabs(distance); }
};

/// The two points nearest to a sample, or the nearest one taken twice, and where the first lies.
struct Nearest
{
    void offer(float distance, std::uint32_t offeredKey)
    {
        if (distance < first) {
            second = first;
            first = distance;
            key = offeredKey;
        } else if (distance < second) {
            second = distance;
        }
    }

    float first = 1000000.0f;
    float second = 1000000.0f;
    std::uint32_t key = 0;
};

/// Looks for the nearest points around a sample; every cell holds one. The distance named by Bound
/// ends the search.
template <int N, class Metric, float Nearest::*Bound>
class PointSearch
{
public:
    PointSearch(const Point<N>& point, std::uint32_t seed, std::uint32_t base)
        : m_base(base)
        , m_offers(NoiseTables::poisson_count[seed >> 24])
    {
        forAxes<N>([&](int axis) {
            const Cell cell(point[axis]);
            m_cell[axis] = cell.index;
            m_fraction[axis] = cell.fraction;
            m_position[axis] = cell.position;
        });
        if (m_offers == 0) return;
        visit({});
        searchAround();
    }

    const Nearest& found() const { return m_found; }

private:
    void visit(const std::array<int, N>& offset)
    {
        constexpr std::uint32_t FACTORS[] = {702395077u, 915488749u, 2120969693u};
        std::uint32_t key = m_base;
        forAxes<N>(
            [&](int axis) { key += std::uint32_t(m_cell[axis] + offset[axis]) * FACTORS[axis]; });
        float distance = 0.0f;
        forAxes<N>([&](int axis) {
            const float place = float(m_cell[axis] + offset[axis]) + latticeValue(key + axis);
            distance += Metric::along(m_position[axis] - place);
        });
        m_found.offer(distance, key);
        // Offered again, the nearest point is the second nearest too; more makes no difference.
        if (m_offers > 1) m_found.offer(distance, key + 1);
    }

    /// How near a point of a cell can be, on one axis.
    float bound(int axis, int offset) const
    {
        if (offset == 0) return 0.0f;
        return Metric::along(offset > 0 ? float(offset) - m_fraction[axis]
                                        : m_fraction[axis] - float(offset + 1));
    }

    void searchAround()
    {
        if constexpr (N == 2)
            searchNeighbours();
        else
            searchShells();
    }

    /// The eight neighbours, nearest first.
    void searchNeighbours()
    {
        struct Neighbour
        {
            float bound;
            int x;
            int y;
        };
        const float left = bound(0, -1);
        const float right = bound(0, 1);
        const float below = bound(1, -1);
        const float above = bound(1, 1);
        const Neighbour all[] = {{left, -1, 0},          {right, 1, 0},
                                 {below, 0, -1},         {above, 0, 1},
                                 {above + left, -1, 1},  {above + right, 1, 1},
                                 {left + below, -1, -1}, {below + right, 1, -1}};
        Neighbour sorted[8];
        int count = 0;
        for (const Neighbour& neighbour : all) {
            if (!(neighbour.bound < m_found.*Bound)) continue;
            int place = count++;
            for (; place > 0 && neighbour.bound < sorted[place - 1].bound; --place)
                sorted[place] = sorted[place - 1];
            sorted[place] = neighbour;
        }
        for (int i = 0; i < count && sorted[i].bound < m_found.*Bound; ++i)
            visit({sorted[i].x, sorted[i].y});
    }

    /// Shell after shell of cells, until one has none that could hold a nearer point.
    void searchShells()
    {
        // Far from 0 floats are too coarse to end the search by themselves.
        constexpr int LAST_SHELL = 8;
        for (int shell = 1; shell <= LAST_SHELL && searchShell(shell); ++shell) {
        }
    }

    bool searchShell(int shell)
    {
        bool hasVisited = false;
        for (int z = -shell; z <= shell; ++z) {
            for (int y = -shell; y <= shell; ++y) {
                const bool isFace = std::abs(z) == shell || std::abs(y) == shell;
                const float boundYZ = bound(2, z) + bound(1, y);
                for (int x = -shell; x <= shell; x += isFace ? 1 : 2 * shell) {
                    if (!(bound(0, x) + boundYZ < m_found.*Bound)) continue;
                    visit({x, y, z});
                    hasVisited = true;
                }
            }
        }
        return hasVisited;
    }

    std::uint32_t m_base;
    int m_offers;
    std::array<int, N> m_cell;
    Point<N> m_fraction;
    Point<N> m_position;
    Nearest m_found;
};

template <int N, class Metric>
float nearestDistance(const Point<N>& point, std::uint32_t seed)
{
    return PointSearch<N, Metric, &Nearest::first>(point, seed, seed).found().first;
}

template <int N, class Metric>
float secondDistance(const Point<N>& point, std::uint32_t seed)
{
    return PointSearch<N, Metric, &Nearest::second>(point, seed, seed).found().second;
}

/// Voronoi noise keeps the seeds further apart.
template <int N, float Nearest::*Bound>
Nearest voronoi(const Point<N>& point, std::uint32_t seed)
{
    return PointSearch<N, Euclidean, Bound>(point, seed, seed * 32).found();
}

template <int N>
float voronoiCell(const Point<N>& point, std::uint32_t seed)
{
    return latticeValue(voronoi<N, &Nearest::first>(point, seed).key) - 0.5f;
}

template <int N>
float voronoiF1F2(const Point<N>& point, std::uint32_t seed)
{
    const Nearest found = voronoi<N, &Nearest::second>(point, seed);
    return (found.second - found.first) * 2.0f - 0.5f;
}

template <int N>
float voronoiCracks(const Point<N>& point, std::uint32_t seed)
{
    const Nearest found = voronoi<N, &Nearest::second>(point, seed);
    return found.second > 1.1f * found.first ? 0.5f : -0.5f;
}

template <int N>
void scale(Point<N>* point, float factor)
{
    for (float& coordinate : *point) coordinate *= factor;
}

/// Calls `add` with the weight of each octave after the first. Returns what to divide the sum by.
template <class Add>
float forFurtherOctaves(float octaves, float increment, Add add)
{
    const int whole = int(octaves);
    float amplitude = 1.0f;
    float total = 2.0f;
    for (int octave = 1; octave < whole; ++octave) {
        amplitude *= increment;
        add(amplitude);
        total += amplitude;
    }
    const float rest = octaves - float(whole);
    if (rest > 0.001f) {
        const float weight = rest * amplitude * increment;
        add(weight);
        total += weight;
    }
    return total;
}

/// The sum of octaves, the last one in part, over 1 plus the sum of their weights.
template <int N, class Sample>
float fractalSum(Point<N> point, float octaves, float increment, float lacunarity, Sample sample)
{
    float sum = sample(point);
    const float total = forFurtherOctaves(octaves, increment, [&](float weight) {
        scale<N>(&point, lacunarity);
        sum += weight * sample(point);
    });
    return sum / total;
}

template <int N, class Sample>
float fractalProduct(Point<N> point, int octaves, float increment, float lacunarity, float offset,
                     Sample sample)
{
    float amplitude = 1.0f;
    float product = sample(point) + offset;
    for (int octave = 1; octave < octaves; ++octave) {
        scale<N>(&point, lacunarity);
        amplitude *= increment;
        product *= (sample(point) + offset) * amplitude;
    }
    return product;
}

} // namespace NoiseParts

using NoiseFunction1D = float (*)(float, unsigned int);
using NoiseFunction2D = float (*)(float, float, unsigned int);
using NoiseFunction3D = float (*)(float, float, float, unsigned int);
using NoiseFunction4D = float (*)(float, float, float, float, unsigned int);

/// One value for each cell, from -1 to below 1.
inline float randomNoise1D(float x, unsigned int seed)
{
    return NoiseParts::random<1>({x}, seed);
}
inline float randomNoise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::random<2>({x, y}, seed);
}
inline float randomNoise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::random<3>({x, y, z}, seed);
}
inline float randomNoise4D(float x, float y, float z, float w, unsigned int seed)
{
    return NoiseParts::random<4>({x, y, z, w}, seed);
}

/// The same, smoothed between the corners of the cells.
inline float randomNoiseFiltered1D(float x, unsigned int seed)
{
    return NoiseParts::randomFiltered<1>({x}, seed);
}
inline float randomNoiseFiltered2D(float x, float y, unsigned int seed)
{
    return NoiseParts::randomFiltered<2>({x, y}, seed);
}
inline float randomNoiseFiltered3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::randomFiltered<3>({x, y, z}, seed);
}
inline float randomNoiseFiltered4D(float x, float y, float z, float w, unsigned int seed)
{
    return NoiseParts::randomFiltered<4>({x, y, z, w}, seed);
}

/// Gradient noise: 0 at whole coordinates, except in one dimension.
inline float perlinNoise1D(float x, unsigned int seed)
{
    return NoiseParts::perlin<1>({x}, seed);
}
inline float perlinNoise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::perlin<2>({x, y}, seed);
}
inline float perlinNoise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::perlin<3>({x, y, z}, seed);
}
inline float perlinNoise4D(float x, float y, float z, float w, unsigned int seed)
{
    return NoiseParts::perlin<4>({x, y, z, w}, seed);
}

/// The same values as perlinNoise2D() at points whose x ascends, in a third of the time where many
/// of them lie in one cell.
inline void perlinNoiseRow2D(const float* x, float y, unsigned int seed, float* values, int count)
{
    constexpr int BLOCK = 8; // a fixed number, which the compiler computes side by side
    const NoiseParts::Cell row(y);
    for (int i = 0; i < count; i += BLOCK) {
        const int length = std::min(BLOCK, count - i);
        const NoiseParts::Cell first(x[i]);
        const NoiseParts::Cell last(x[i + length - 1]);
        const bool isOneCell = first.index == last.index && last.position == x[i + length - 1];
        if (length < BLOCK || !isOneCell) {
            for (int k = i; k < i + length; ++k) values[k] = perlinNoise2D(x[k], y, seed);
            continue;
        }
        const NoiseParts::PerlinCell cell(first, row, seed);
        float block[BLOCK];
        std::copy_n(x + i, BLOCK, block);
        for (float& value : block) value = cell.at(value - float(first.index), row.fraction);
        std::copy_n(block, BLOCK, values + i);
    }
}

/// Perlin noise of Perlin noise.
inline float musgraveNoise1D(float x, unsigned int seed)
{
    return NoiseParts::musgrave<1>({x}, seed);
}
inline float musgraveNoise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::musgrave<2>({x, y}, seed);
}
inline float musgraveNoise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::musgrave<3>({x, y, z}, seed);
}
inline float musgraveNoise4D(float x, float y, float z, float w, unsigned int seed)
{
    return NoiseParts::musgrave<4>({x, y, z, w}, seed);
}

inline float simplexNoise1D(float x, unsigned int seed)
{
    return NoiseParts::simplex<1>({x}, seed);
}
inline float simplexNoise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::simplex<2>({x, y}, seed);
}
inline float simplexNoise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::simplex<3>({x, y, z}, seed);
}
inline float simplexNoise4D(float x, float y, float z, float w, unsigned int seed)
{
    return NoiseParts::simplex<4>({x, y, z, w}, seed);
}

/// The square of the distance to the nearest or second nearest of points strewn over the cells.
inline float worleyF1Noise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::nearestDistance<2, NoiseParts::Euclidean>({x, y}, seed) - 0.4f;
}
inline float worleyF1Noise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::nearestDistance<3, NoiseParts::Euclidean>({x, y, z}, seed) - 0.4f;
}

inline float worleyF2Noise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::secondDistance<2, NoiseParts::Euclidean>({x, y}, seed) - 0.6f;
}
inline float worleyF2Noise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::secondDistance<3, NoiseParts::Euclidean>({x, y, z}, seed) - 0.6f;
}

/// The same with distances along the axes.
inline float manhattanF1Noise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::nearestDistance<2, NoiseParts::Manhattan>({x, y}, seed) - 0.7f;
}
inline float manhattanF1Noise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::nearestDistance<3, NoiseParts::Manhattan>({x, y, z}, seed) - 0.7f;
}

inline float manhattanF2Noise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::secondDistance<2, NoiseParts::Manhattan>({x, y}, seed) - 1.1f;
}
inline float manhattanF2Noise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::secondDistance<3, NoiseParts::Manhattan>({x, y, z}, seed) - 1.1f;
}

/// One value for the surroundings of each point, from -0.5 to below 0.5.
inline float voronoiNoise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::voronoiCell<2>({x, y}, seed);
}
inline float voronoiNoise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::voronoiCell<3>({x, y, z}, seed);
}

/// Dark where two points are equally near.
inline float voronoiF1F2Noise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::voronoiF1F2<2>({x, y}, seed);
}
inline float voronoiF1F2Noise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::voronoiF1F2<3>({x, y, z}, seed);
}

/// -0.5 where two points are about equally near, else 0.5.
inline float voronoiCracksNoise2D(float x, float y, unsigned int seed)
{
    return NoiseParts::voronoiCracks<2>({x, y}, seed);
}
inline float voronoiCracksNoise3D(float x, float y, float z, unsigned int seed)
{
    return NoiseParts::voronoiCracks<3>({x, y, z}, seed);
}

/// Octaves of another noise on top of one another: each has `lacunarity` times the frequency and
/// `increment` times the weight of the one before. A fraction of an octave counts in part.
inline float fractalNoiseAdd1D(float x, NoiseFunction1D noise, float octaves, float increment,
                               float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<1>({x}, octaves, increment, lacunarity,
                                     [=](const auto& p) { return noise(p[0], seed); });
}
inline float fractalNoiseAdd2D(float x, float y, NoiseFunction2D noise, float octaves,
                               float increment, float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<2>({x, y}, octaves, increment, lacunarity,
                                     [=](const auto& p) { return noise(p[0], p[1], seed); });
}
/// The same for Perlin noise at points whose x ascends.
inline void fractalPerlinNoiseRow2D(const float* x, float y, float octaves, float increment,
                                    float lacunarity, unsigned int seed, float* values, int count)
{
    constexpr int BLOCK = 64;
    for (int start = 0; start < count; start += BLOCK) {
        const int length = std::min(BLOCK, count - start);
        float place[BLOCK] = {};
        float octave[BLOCK] = {};
        float* const sum = values + start;
        std::copy_n(x + start, length, place);
        float height = y;
        perlinNoiseRow2D(place, height, seed, sum, length);
        const auto add = [&](float weight) {
            for (float& coordinate : place) coordinate *= lacunarity;
            height *= lacunarity;
            perlinNoiseRow2D(place, height, seed, octave, length);
            for (int i = 0; i < length; ++i) sum[i] += weight * octave[i];
        };
        const float total = NoiseParts::forFurtherOctaves(octaves, increment, add);
        for (int i = 0; i < length; ++i) sum[i] /= total;
    }
}
inline float fractalNoiseAdd3D(float x, float y, float z, NoiseFunction3D noise, float octaves,
                               float increment, float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<3>({x, y, z}, octaves, increment, lacunarity,
                                     [=](const auto& p) { return noise(p[0], p[1], p[2], seed); });
}
inline float fractalNoiseAdd4D(float x, float y, float z, float w, NoiseFunction4D noise,
                               float octaves, float increment, float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<4>(
        {x, y, z, w}, octaves, increment, lacunarity,
        [=](const auto& p) { return noise(p[0], p[1], p[2], p[3], seed); });
}

/// The same with absolute values.
inline float fractalNoiseAddAbs1D(float x, NoiseFunction1D noise, float octaves, float increment,
                                  float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<1>({x}, octaves, increment, lacunarity,
                                     [=](const auto& p) { return std::fabs(noise(p[0], seed)); });
}
inline float fractalNoiseAddAbs2D(float x, float y, NoiseFunction2D noise, float octaves,
                                  float increment, float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<2>({x, y}, octaves, increment, lacunarity, [=](const auto& p) {
        return std::fabs(noise(p[0], p[1], seed));
    });
}
inline float fractalNoiseAddAbs3D(float x, float y, float z, NoiseFunction3D noise, float octaves,
                                  float increment, float lacunarity, unsigned int seed)
{
    return NoiseParts::fractalSum<3>({x, y, z}, octaves, increment, lacunarity, [=](const auto& p) {
        return std::fabs(noise(p[0], p[1], p[2], seed));
    });
}
inline float fractalNoiseAddAbs4D(float x, float y, float z, float w, NoiseFunction4D noise,
                                  float octaves, float increment, float lacunarity,
                                  unsigned int seed)
{
    return NoiseParts::fractalSum<4>(
        {x, y, z, w}, octaves, increment, lacunarity,
        [=](const auto& p) { return std::fabs(noise(p[0], p[1], p[2], p[3], seed)); });
}

/// The product of octaves, each with `offset` added.
inline float fractalNoiseMul1D(float x, NoiseFunction1D noise, int octaves, float increment,
                               float lacunarity, float offset, unsigned int seed)
{
    return NoiseParts::fractalProduct<1>({x}, octaves, increment, lacunarity, offset,
                                         [=](const auto& p) { return noise(p[0], seed); });
}
inline float fractalNoiseMul2D(float x, float y, NoiseFunction2D noise, int octaves,
                               float increment, float lacunarity, float offset, unsigned int seed)
{
    return NoiseParts::fractalProduct<2>({x, y}, octaves, increment, lacunarity, offset,
                                         [=](const auto& p) { return noise(p[0], p[1], seed); });
}
inline float fractalNoiseMul3D(float x, float y, float z, NoiseFunction3D noise, int octaves,
                               float increment, float lacunarity, float offset, unsigned int seed)
{
    return NoiseParts::fractalProduct<3>(
        {x, y, z}, octaves, increment, lacunarity, offset,
        [=](const auto& p) { return noise(p[0], p[1], p[2], seed); });
}
inline float fractalNoiseMul4D(float x, float y, float z, float w, NoiseFunction4D noise,
                               int octaves, float increment, float lacunarity, float offset,
                               unsigned int seed)
{
    return NoiseParts::fractalProduct<4>(
        {x, y, z, w}, octaves, increment, lacunarity, offset,
        [=](const auto& p) { return noise(p[0], p[1], p[2], p[3], seed); });
}

} // namespace HVUtils
