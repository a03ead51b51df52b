#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

// Noise over the unit square that repeats without a seam: all coordinates run from 0 to 1.

inline double smooth(double from, double to, double x)
{
    const double t = std::clamp((x - from) / (to - from), 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

inline double mix(double a, double b, double t)
{
    return a + (b - a) * t;
}

/// A number from 0 to 1 that belongs to a place.
inline double hashed(int x, int y, int seed)
{
    std::uint32_t h = std::uint32_t(x) * 0x9e3779b1u ^ std::uint32_t(y) * 0x85ebca77u ^
                      std::uint32_t(seed) * 0xc2b2ae3du;
    h = (h ^ (h >> 15)) * 0x2c1b3c6du;
    h = (h ^ (h >> 12)) * 0x297a2d39u;
    return (h ^ (h >> 15)) / 4294967295.0;
}

inline int wrapped(int value, int period)
{
    return (value % period + period) % period;
}

/// Gradient noise with so many cells across and down; about -0.7 to 0.7.
inline double noise(double u, double v, int across, int down, int seed)
{
    const double x = u * across, y = v * down;
    const int left = int(std::floor(x)), top = int(std::floor(y));
    const double dx = x - left, dy = y - top;
    const auto corner = [&](int i, int j) {
        const double angle =
            2 * std::numbers::pi * hashed(wrapped(left + i, across), wrapped(top + j, down), seed);
        return std::cos(angle) * (dx - i) + std::sin(angle) * (dy - j);
    };
    const double tx = dx * dx * dx * (dx * (dx * 6 - 15) + 10);
    const double ty = dy * dy * dy * (dy * (dy * 6 - 15) + 10);
    return mix(mix(corner(0, 0), corner(1, 0), tx), mix(corner(0, 1), corner(1, 1), tx), ty);
}

/// Layers of noise, each twice as fine and half as strong; about 0 to 1 around 0.5.
inline double cloud(double u, double v, int across, int down, int layers, int seed)
{
    double sum = 0, strength = 1, total = 0;
    for (int i = 0; i < layers; ++i, strength /= 2) {
        sum += strength * noise(u, v, across << i, down << i, seed + i);
        total += strength;
    }
    return 0.5 + sum / total * 0.9;
}

/// Cells around scattered points.
struct Cell
{
    double nearest; ///< distance to the closest point, in cells
    double second;  ///< distance to the next one
    double number;  ///< 0 to 1, the cell's own
};

inline Cell cell(double u, double v, int across, int down, int seed)
{
    const double x = u * across, y = v * down;
    const int left = int(std::floor(x)), top = int(std::floor(y));
    Cell result{9, 9, 0};
    for (int j = top - 1; j <= top + 1; ++j) {
        for (int i = left - 1; i <= left + 1; ++i) {
            const int column = wrapped(i, across), row = wrapped(j, down);
            const double px = i + 0.15 + 0.7 * hashed(column, row, seed);
            const double py = j + 0.15 + 0.7 * hashed(column, row, seed + 1);
            const double distance = std::hypot(px - x, py - y);
            if (distance < result.nearest)
                result = {distance, result.nearest, hashed(column, row, seed + 2)};
            else
                result.second = std::min(result.second, distance);
        }
    }
    return result;
}
