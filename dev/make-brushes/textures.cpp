/*
 * Makes the fill textures, tiles of 512 pixels that continue across their edges. Each function
 * gives surface() a pair of colours, a relief and a formula that returns tone and height for a
 * place; surface() evaluates the formula everywhere first and then shades the heights. To stay
 * seamless a formula has to repeat when u or v grows by 1, so cell counts are whole numbers,
 * patterns that alternate have matching even counts, and waves fit a whole number of times. Seeds
 * are fixed and nothing is shared between pictures, so they can be made in parallel.
 */
#include "Noise.h"
#include "Pictures.h"

#include <QColor>

namespace {

constexpr int Size = 512;
constexpr double Pi = std::numbers::pi;

// The fraction above the next lower whole number, also for negative values: -0.25 gives 0.75. Bent
// coordinates can slip below 0 near an edge, where std::fmod would give a negative result.
double part(double value)
{
    return value - std::floor(value);
}

/// One place of a surface: its colour lies between the two ends, its height throws shadows.
struct Spot
{
    double tone;
    double height = 0;
};

// Tone 0 gives `dark` and tone 1 gives `bright`, whichever is lighter: in bricks() and mosaic()
// `dark` is the pale colour of the joints.
struct Material
{
    QColor dark;
    QColor bright;
    double relief; ///< how strongly slopes catch the light, which comes from the top left
};

QImage surface(const Material& material, const std::function<Spot(double u, double v)>& at)
{
    // All places are worked out before any is shaded, because the light at a pixel needs the
    // heights of its four neighbours.
    QList<Spot> spots(Size * Size);
    for (int i = 0; i < Size * Size; ++i)
        spots[i] = at((i % Size + 0.5) / Size, (i / Size + 0.5) / Size);

    // Neighbours beyond an edge come from the opposite side, so the shading has no seam either.
    const auto height = [&](int x, int y) {
        return spots[wrapped(y, Size) * Size + wrapped(x, Size)].height;
    };
    QImage image(Size, Size, QImage::Format_RGB32);
    for (int y = 0; y < Size; ++y) {
        QRgb* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < Size; ++x) {
            // Positive where the ground rises to the right or downwards, which is a slope that
            // faces the top left.
            const double slope =
                height(x + 1, y) - height(x - 1, y) + height(x, y + 1) - height(x, y - 1);
            // A slope of 0.1 at relief 1.6 gives 1.16 times the colour. A relief of 0 always gives
            // 1, so such materials can leave the height out.
            const double light = std::clamp(1 + material.relief * slope, 0.35, 1.6);
            const double tone = std::clamp(spots[y * Size + x].tone, 0.0, 1.0);
            const auto channel = [&](int dark, int bright) {
                return std::clamp(qRound(mix(dark, bright, tone) * light), 0, 255);
            };
            row[x] = qRgb(channel(material.dark.red(), material.bright.red()),
                          channel(material.dark.green(), material.bright.green()),
                          channel(material.dark.blue(), material.bright.blue()));
        }
    }
    return image;
}

QImage paper()
{
    return surface({"#dcd6c8", "#f7f3ea", 1.6}, [](double u, double v) {
        // One noise serves as both tone and height, so raised fibres are also the lighter ones.
        const double fibres = cloud(u, v, 32, 32, 4, 1);
        return Spot{0.4 + 0.6 * fibres, fibres};
    });
}

QImage watercolourPaper()
{
    return surface({"#dddbd4", "#fbfaf6", 1.6}, [](double u, double v) {
        // Height grows with the distance from scattered points, which makes each point a dimple.
        // The small shift of u keeps the dimples from looking too regular.
        const Cell dimple = cell(u + 0.01 * noise(u, v, 24, 24, 3), v, 40, 40, 2);
        const double height =
            0.5 * smooth(0, 0.75, dimple.nearest) + 0.5 * cloud(u, v, 20, 20, 4, 5);
        return Spot{0.35 + 0.65 * height, height * 0.7};
    });
}

/// Threads that cross, over and under by turns.
Spot weave(double u, double v, int threads, double uneven, int seed)
{
    // The threads' course wavers a little, with separate seeds for the two directions. From here
    // on one unit is one thread.
    const double x = (u + uneven * noise(u, v, 6, 6, seed)) * threads;
    const double y = (v + uneven * noise(u, v, 6, 6, seed + 1)) * threads;
    const int column = int(std::floor(x)), row = int(std::floor(y));
    // Crossings alternate like a chessboard. The thread count has to be even, or two equal
    // crossings would meet at the seam.
    const bool warpOnTop = wrapped(column + row, 2) == 0;
    const double across = std::abs(part(x) - 0.5) * 2, along = std::abs(part(y) - 0.5) * 2;
    // `round` measures from the middle of the upper thread to its side, `bow` along it. The thread
    // is round across and dips by up to 18 percent where it goes under the next.
    const double round = warpOnTop ? across : along, bow = warpOnTop ? along : across;
    // Only near the corners of a crossing, where both distances exceed a half, does a hole open
    // between the threads.
    const double gap = smooth(0.5, 1, across) * smooth(0.5, 1, along);
    const double height =
        std::sqrt(std::max(0.0, 1 - round * round * 0.97)) * (1 - 0.18 * bow * bow) - 0.5 * gap;
    // Every thread keeps one shade along its whole length, also across the seam. The 1000 keeps
    // the numbers of the horizontal threads apart from those of the vertical ones.
    const int thread = warpOnTop ? wrapped(column, threads) : wrapped(row, threads) + 1000;
    return {0.25 + 0.55 * height + 0.2 * hashed(thread, 0, seed) - 0.4 * gap, height * 0.5};
}

QImage canvas()
{
    return surface({"#a79f8d", "#efe9db", 1.4},
                   [](double u, double v) { return weave(u, v, 24, 0.003, 11); });
}

QImage linen()
{
    return surface({"#8d8470", "#d9cfb8", 1.2}, [](double u, double v) {
        Spot spot = weave(u, v, 44, 0.005, 17);
        // Noise stretched along each direction thickens the look of single threads. Only the tone
        // changes; the height stays that of the weave.
        const double slubs = 0.5 * cloud(u, v, 4, 60, 2, 19) + 0.5 * cloud(u, v, 60, 4, 2, 23);
        spot.tone = 0.6 * spot.tone + 0.8 * (slubs - 0.3);
        return spot;
    });
}

QImage burlap()
{
    return surface({"#4b3820", "#c29c66", 1.4}, [](double u, double v) {
        Spot spot = weave(u, v, 16, 0.01, 29);
        // The sum of two clouds averages about 1, so the factor below averages about 1.05 and adds
        // fibres without darkening the cloth much.
        const double fibres = cloud(u, v, 16, 110, 2, 31) + cloud(u, v, 110, 16, 2, 32);
        spot.tone *= 0.5 + 0.55 * fibres;
        return spot;
    });
}

QImage denim()
{
    return surface({"#1d2b45", "#7f9bc4", 0.8}, [](double u, double v) {
        constexpr int Threads = 36;
        const double x = u * Threads, y = v * Threads;
        // One crossing in four is white, and its place moves by one column per row, which gives
        // the diagonal ribs of twill. The thread count has to be divisible by 4 for the ribs to
        // meet at the seams.
        const bool white = wrapped(int(std::floor(x)) + int(std::floor(y)), 4) == 0;
        const double round = std::abs(part(x) - 0.5) * 2;
        const double height = 1 - 0.6 * round * round;
        const double worn = cloud(u, v, 5, 5, 5, 37);
        return Spot{(white ? 0.55 : 0.12) * height + 0.5 * (worn - 0.25), height * 0.6};
    });
}

/// Grain that runs from left to right.
double grain(double u, double v, int seed)
{
    // Shifting v by noise bends the lines; the slow part makes broad waves, the finer one small
    // ripples. Thirteen whole rings fit the height, so top and bottom join.
    const double bend = 0.05 * noise(u, v, 2, 3, seed) + 0.012 * noise(u, v, 3, 12, seed + 1);
    const double ring = part(13 * (v + bend)); // bright early wood, then a thin dark line
    const double rings = 1 - smooth(0.35, 0.95, ring) * smooth(1, 0.95, ring);
    const double fibres = cloud(u, v + bend, 5, 128, 3, seed + 2);
    return 0.45 * rings + 0.8 * (fibres - 0.2);
}

QImage wood()
{
    return surface({"#6b4423", "#c99a62", 0.6}, [](double u, double v) {
        const double tone = grain(u, v, 41);
        return Spot{tone, 0.2 * tone};
    });
}

QImage planks()
{
    return surface({"#4d3b2b", "#a98a68", 1.2}, [](double u, double v) {
        constexpr int Boards = 3;
        const int board = int(v * Boards);
        const double across = part(v * Boards);
        // Each board has its end joint at another place along u, taken from its number.
        const double joint = part(u + hashed(board, 0, 47));
        // The smallest of the four steps wins, so the value is 0 in a joint on any side. Long
        // joints are softened over about 6 pixels, end joints over about 3.
        const double gap = std::min({smooth(0, 0.035, across), smooth(1, 0.965, across),
                                     smooth(0, 0.006, joint), smooth(1, 0.994, joint)});
        // grain() uses the seeds from its own up to 4 more, so steps of 7 give the boards grain
        // that has nothing in common.
        const double tone = grain(u, v, 53 + board * 7);
        return Spot{gap * (0.65 * tone + 0.35 * hashed(board, 1, 47)), gap - 0.25 * tone};
    });
}

QImage granite()
{
    return surface({"#2b2a2c", "#ded8d2", 0.4}, [](double u, double v) {
        const double warp = 0.012 * noise(u + v, v - u, 30, 30, 57);
        const Cell coarse = cell(u + warp, v - warp, 20, 20, 59);
        // The fine cells lie on a grid turned by 45 degrees, so that they do not line up with the
        // coarse ones. Whole cell counts keep this seamless too: a step of 1 in u or v moves both
        // coordinates by a whole number.
        const Cell fine = cell(u + v + warp, v - u, 32, 32, 61);
        // About one fine cell in five becomes a dark fleck that keeps a fifth of the tone at its
        // centre.
        const double mica = fine.number > 0.8 ? smooth(0.42, 0.3, fine.nearest) : 0;
        const double tone = 0.45 + 0.35 * coarse.number + 0.3 * (cloud(u, v, 40, 40, 3, 67) - 0.5);
        return Spot{tone * (1 - 0.8 * mica), 0.2 * tone};
    });
}

QImage marble()
{
    return surface({"#8d9097", "#f4f3f1", 0}, [](double u, double v) {
        const double warp = cloud(u, v, 3, 3, 5, 71);
        // |sin| repeats at every multiple of Pi, so the whole factors 2 and 3 are enough to meet
        // at the edges. The exponent 0.35 below makes the value climb steeply from 0, which
        // narrows the veins.
        const double vein = std::abs(std::sin(Pi * (2 * u + 3 * v + 4 * warp)));
        // Noise is 0 along winding lines; the darkening near them draws a second set of finer
        // veins.
        const double thin = std::abs(noise(u + 0.3 * warp, v, 5, 5, 73));
        return Spot{0.25 + 0.6 * std::pow(vein, 0.35) + 0.3 * smooth(0, 0.08, thin) - 0.15};
    });
}

QImage rock()
{
    return surface({"#3f3f42", "#a5a19a", 5}, [](double u, double v) {
        double height = 0, strength = 0.5;
        for (int i = 0; i < 6; ++i, strength *= 0.55) {
            // Every other layer lies aslant, or the grid of the noise shows.
            const double x = i % 2 ? u + v : u, y = i % 2 ? v - u : v;
            // Each layer is highest where its noise crosses 0, which folds it into sharp ridges.
            // Layers double in fineness and weaken to 0.55 of the one before.
            height += strength * (1 - 2.2 * std::abs(noise(x, y, 4 << i, 4 << i, 79 + i)));
        }
        return Spot{0.15 + 0.6 * height, height};
    });
}

QImage sand()
{
    return surface({"#b08d5b", "#ecd3a2", 2.8}, [](double u, double v) {
        const double bend = 0.05 * noise(u, v, 3, 3, 83) + 0.015 * noise(u, v, 7, 7, 84);
        // Six ripples down and one extra wave across: the ripples run slightly aslant and still
        // meet at all edges.
        const double ripple = 0.5 + 0.5 * std::sin(2 * Pi * (6 * (v + bend) + u));
        // One random number for each pixel, so the grains depend on Size.
        const double grains = hashed(int(u * Size), int(v * Size), 89);
        return Spot{0.35 + 0.35 * ripple + 0.3 * grains, 0.9 * ripple + 0.06 * grains};
    });
}

QImage pebbles()
{
    return surface({"#2f2c29", "#c9bfb0", 3.5}, [](double u, double v) {
        const Cell stone = cell(u, v, 7, 7, 97);
        // The two distances are equal on the border between two stones, so a small difference
        // marks the gap.
        const double edge = smooth(0.02, 0.3, stone.second - stone.nearest);
        const double mottled = cloud(u, v, 24, 24, 4, 101);
        return Spot{edge * (0.25 + 0.45 * stone.number + 0.3 * mottled), edge + 0.05 * mottled};
    });
}

QImage bricks()
{
    return surface({"#b9ada0", "#8e3b26", 2.4}, [](double u, double v) {
        constexpr int Rows = 6, Columns = 3;
        const double rough = 0.004 * noise(u, v, 40, 40, 103);
        const double y = (v + rough) * Rows;
        const int row = int(std::floor(y));
        // Every other row is shifted by half a brick, which needs an even number of rows. Wrapping
        // the column gives both halves of a brick cut by the edge the same shade.
        const double x = (u + rough) * Columns + (wrapped(row, 2) ? 0.5 : 0);
        const int column = wrapped(int(std::floor(x)), Columns);
        // Converted into heights of a brick, here times 2, so that upright and level joints are
        // equally thick.
        const double across = std::min(part(x), 1 - part(x)) * Rows / Columns;
        const double down = std::min(part(y), 1 - part(y));
        const double brick = smooth(0.05, 0.11, std::min(across, down));
        const double worn = cloud(u, v, 24, 24, 4, 107);
        const double shade = 0.65 + 0.45 * hashed(column, wrapped(row, Rows), 109);
        return Spot{brick * shade * (0.7 + 0.5 * worn), brick * 0.7 + 0.3 * worn};
    });
}

QImage leather()
{
    return surface({"#2e1a10", "#8a5634", 4}, [](double u, double v) {
        const double warp = 0.012 * noise(u, v, 9, 9, 113);
        const Cell scale = cell(u + warp, v - warp, 16, 16, 127);
        // Creases run where two cells meet, and the skin rises from them to a flat top.
        const double height = smooth(0, 0.35, scale.second - scale.nearest);
        return Spot{0.25 + 0.4 * height + 0.45 * (cloud(u, v, 5, 5, 4, 131) - 0.3), 0.6 * height};
    });
}

QImage brushedMetal()
{
    return surface({"#85898d", "#dfe2e4", 0}, [](double u, double v) {
        // Few cells across and many down draw the noise out into long horizontal scratches. The
        // sine below adds one broad band of sheen that fits the height exactly.
        const double lines = 0.6 * cloud(u, v, 2, 180, 2, 137) + 0.4 * cloud(u, v, 5, 250, 1, 139);
        return Spot{0.5 + 1.1 * (lines - 0.5) + 0.12 * std::sin(2 * Pi * v)};
    });
}

QImage clouds()
{
    return surface({"#5f8fc4", "#ffffff", 0}, [](double u, double v) {
        const double warp = 0.08 * cloud(u, v, 4, 4, 3, 149);
        // Below 0.36 the sky stays clear and above 0.72 the cloud is solid white.
        return Spot{smooth(0.36, 0.72, cloud(u + warp, v + warp, 4, 4, 6, 151))};
    });
}

QImage water()
{
    return surface({"#0d5f7c", "#d9fbf6", 0}, [](double u, double v) {
        // Bright lines on the borders between cells. Squaring thins them, and two nets of
        // different size, with seeds that do not overlap, hide the repetition.
        const auto net = [&](int count, int seed) {
            const double bend = 0.03 * noise(u, v, 6, 6, seed);
            const Cell wave = cell(u + bend, v - bend, count, count, seed + 1);
            return 1 - smooth(0, 0.3, wave.second - wave.nearest);
        };
        return Spot{0.12 + 0.25 * cloud(u, v, 4, 4, 3, 157) + 0.4 * std::pow(net(4, 163), 2) +
                    0.2 * std::pow(net(7, 167), 2)};
    });
}

QImage wool()
{
    return surface({"#5c2530", "#d98b8f", 1.4}, [](double u, double v) {
        constexpr int Columns = 8, Rows = 10;
        const double x = part(u * Columns) - 0.5;
        const double y = v * Rows + 1.1 * std::abs(x); // both halves of a stitch lean inwards
        // Each column holds two strands with their middles at |x| = 0.25, so `side` runs from -1
        // to 1 across one strand.
        const double side = (std::abs(x) - 0.25) / 0.25, along = (part(y) - 0.5) * 2;
        const double height =
            std::sqrt(std::max(0.0, 1 - side * side * 0.85 - along * along * 0.55));
        const double yarn = 0.5 + 0.5 * std::sin(2 * Pi * (3 * part(y) + 2 * std::abs(x) * 4));
        return Spot{0.1 + 0.65 * height + 0.2 * yarn * height, height * 0.7};
    });
}

QImage mosaic()
{
    return surface({"#d8d2c6", "#24566e", 3}, [](double u, double v) {
        constexpr int Tiles = 8;
        const double x = (u + 0.004 * noise(u, v, 10, 10, 173)) * Tiles;
        const double y = (v + 0.004 * noise(u, v, 10, 10, 179)) * Tiles;
        // The wobble can push a place past the last tile: column 8 becomes 0, and the tile keeps
        // its shade across the seam.
        const int column = wrapped(int(std::floor(x)), Tiles),
                  row = wrapped(int(std::floor(y)), Tiles);
        const double edge = std::min({part(x), 1 - part(x), part(y), 1 - part(y)});
        const double tile = smooth(0.05, 0.1, edge);
        return Spot{tile * (0.35 + 0.65 * hashed(column, row, 181)), tile * 0.8};
    });
}

QImage filmGrain()
{
    return surface({"#000000", "#ffffff", 0}, [](double u, double v) {
        // Cells of 4 and 2 pixels around a middle grey.
        return Spot{0.5 + 1.1 * (cloud(u, v, 128, 128, 2, 191) - 0.5)};
    });
}

} // namespace

// As with the brush shapes, the position in this list becomes the number in the file name, so a
// new texture belongs at the end.
QList<Picture> textures()
{
    return {
        {"paper", paper},
        {"watercolour-paper", watercolourPaper},
        {"canvas", canvas},
        {"linen", linen},
        {"burlap", burlap},
        {"denim", denim},
        {"wool", wool},
        {"leather", leather},
        {"wood", wood},
        {"planks", planks},
        {"bricks", bricks},
        {"mosaic", mosaic},
        {"rock", rock},
        {"granite", granite},
        {"marble", marble},
        {"pebbles", pebbles},
        {"sand", sand},
        {"water", water},
        {"clouds", clouds},
        {"brushed-metal", brushedMetal},
        {"film-grain", filmGrain},
    };
}
