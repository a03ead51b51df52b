/*
 * Repaints an image as overlapping spots, in several passes that each lay a new jittered grid. For
 * every grid point a spot takes its colour from the input and is drawn into the result as a dot, a
 * rectangle or a patch of similar pixels. The result is divided into bands of rows that are
 * painted separately, each going through the spots in the same order and drawing just the part
 * inside itself. What the spots share is worked out once before the first pass.
 */
#include "hv_utils/hvu_random.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/types/PaintedNode.h"

#include <QPainter>

namespace HVKYXNodes {

/// Paints the image with spots of its colours on a jittered grid, several times over.
class NodePointillism : public PaintedNode
{
public:
    static inline const NodeType m_descriptor{59, "operator.pointillism",
                                              "40a40fdd-b664-4e84-adc0-d46cb3c1f77c",
                                              "Pointillism Artistic Filter", make<NodePointillism>};

    explicit NodePointillism(int uid)
        : PaintedNode(m_descriptor, uid)
    {
        addList("mode", "Filter Mode:", &m_mode,
                {{DOTS, "Mode 1"}, {RECTANGLES, "Mode 2"}, {GROWN_SPOTS, "Mode 3"}});
        addInt("smin", "S min:", &m_smallestStep, {3, 10, 5});
        addInt("smax", "S max:", &m_largestStep, {5, 20, 10});
        addGroupBox("mode1Box", "Mode 1");
        addInt("iter", "Iterations:", &m_passes, {1, 200, 5});
        addInt("rho", "Rho:", &m_radius, {1, 20, 4});
        addInt("delta", "Delta:", &m_jitter, {1, 10, 5});
        addGroupBox("mode2and3Box", "Modes 2 and 3");
        addInt("submode", "Submode:", &m_looksAtCentre, {0, 1, 0});
        addInt("l0", "L0:", &m_flatSide, {1, 10, 3});
        addInt("l1", "L1:", &m_shortSide, {1, 10, 2});
        addInt("l2", "L2:", &m_longSide, {1, 10, 5});
        addFloat("tau", "Tau:", &m_flatness, {0, 1, 0.1f});
        addInt("p", "P:", &m_growth, {1, 10, 3});
        addFloat("tau2", "Tau2:", &m_likeness, {0, 1, 0.1f});
        setHelp("The node applies an artistic effect to the image, which is a mixture of an "
                "impressionist painting effect and pointillism. Overall idea is the substitution "
                "of the original image pixels with color spots.");
    }

protected:
    int paint(QImage& input, QImage& result, HVUtils::StatusObserver* observer) const override
    {
        const auto uniform = [](int low, int high) {
            // The fixed start value makes the spots come out the same each time for the same
            // settings and image size.
            HVUtils::UniformRandomGen random;
            random.reset(12345);
            random.scale = float(high - low);
            random.offset = float(low) - random.scale;
            return random;
        };
        // Both generators run on from pass to pass, so later passes get other steps and shifts
        // than the first.
        HVUtils::UniformRandomGen steps = uniform(m_smallestStep, m_largestStep);
        HVUtils::UniformRandomGen jitter = uniform(-m_jitter, m_jitter + 1);
        const Brush brush = makeBrush();
        const Pixels source(input);
        const Pixels canvas(result);
        Grid grid;
        for (int pass = 0; pass < m_passes; ++pass) {
            // The grid is complete before any band starts, and the bands only read it. A pass has
            // to finish before the next, which lays the grid anew and paints over the earlier
            // spots.
            grid.lay(input.size(), int(steps.get()), &jitter);
            // Rounds up, so that a height of 130 gives three bands, the last with two rows.
            const int bands = (canvas.height() + BAND - 1) / BAND;
            const auto paintBand = [&](int band) {
                paintSpots(grid, brush, source, canvas, band * BAND,
                           std::min(canvas.height(), (band + 1) * BAND));
            };
            if (forEachRow(bands, observer, paintBand) < 0) return -1;
        }
        return 0;
    }

private:
    enum Mode { DOTS, RECTANGLES, GROWN_SPOTS };
    /// Rows that one thread paints at a time, taking all spots in their order.
    static constexpr int BAND = 64;

    /// Where a pass puts its spots.
    struct Grid
    {
        int step = 1;
        int columns = 0;
        int rows = 0;
        std::vector<std::array<signed char, 2>> shifts;

        // Rounding up covers the whole image while the points stay inside it: width 101 with step
        // 10 gives 11 columns, the last at 100. This is why the colour at a grid point can be read
        // without a check.
        void lay(const QSize& size, int distance, HVUtils::UniformRandomGen* jitter)
        {
            step = distance;
            columns = (size.width() + step - 1) / step;
            rows = (size.height() + step - 1) / step;
            shifts.resize(std::size_t(columns) * rows);
            for (auto& [x, y] : shifts) {
                // The order of the draws matters: x comes before y, point by point, so changing it
                // changes the picture.
                x = static_cast<signed char>(jitter->get());
                y = static_cast<signed char>(jitter->get());
            }
        }
    };

    /// What all spots share.
    struct Brush
    {
        std::vector<int> dot;      ///< how far it reaches to either side, for each row
        int reach = 0;             ///< the furthest that any spot reaches
        std::array<int, 256> flat; ///< by a red value, how much others may differ to be
        std::array<int, 256> like; ///< flat or like it
    };

    struct Spot
    {
        int gridX;
        int gridY;
        int x;
        int y;
    };

    Brush makeBrush() const
    {
        Brush brush;
        brush.dot = makeDot(m_radius);
        // Has to be at least as far as the mode paints above or below its centre, since
        // paintSpots() uses it to skip spots that miss the band.
        brush.reach = m_mode == DOTS         ? m_radius
                      : m_mode == RECTANGLES ? std::max({m_flatSide, m_shortSide, m_longSide})
                                             : m_growth;
        // Finds the largest difference whose share of the red value stays within the limit: 20 for
        // red 200 and a share of 0.1. For red 0 the division gives infinity and the result is 0.
        // The tables save this work for every pixel.
        const auto difference = [](int red, float share) {
            int most = 0;
            while (most < 255 && float(most + 1) / float(red) <= share) ++most;
            return most;
        };
        for (int red = 0; red < 256; ++red) {
            brush.flat[red] = difference(red, m_flatness);
            brush.like[red] = difference(red, m_likeness);
        }
        return brush;
    }
    /// As a painter draws it.
    static std::vector<int> makeDot(int radius)
    {
        // Draws the circle once and measures, in each row, how far the first white pixel from the
        // left is from the middle. With radius 4, a first white pixel at 1 gives a reach of 3 and
        // a span of seven pixels. The same reach serves for the right side.
        QImage image(2 * radius + 1, 2 * radius + 1, QImage::Format_RGB32);
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setPen(Qt::white);
        painter.setBrush(Qt::white);
        painter.drawEllipse(0, 0, 2 * radius, 2 * radius);
        painter.end();
        std::vector<int> reaches;
        for (int y = 0; y < image.height(); ++y) {
            int x = 0;
            while (x < radius && qRed(image.pixel(x, y)) == 0) ++x;
            reaches.push_back(radius - x);
        }
        return reaches;
    }

    /// Those parts of the spots that lie in the rows from top to above bottom.
    void paintSpots(const Grid& grid, const Brush& brush, const Pixels& source,
                    const Pixels& canvas, int top, int bottom) const
    {
        // The jitter can move a spot towards the band, so grid rows further off are looked at too.
        // For rows 64 to 127 with reach 4, jitter 5 and step 10 these are grid rows 5 to 13.
        const int reach = brush.reach + m_jitter;
        const int first = std::max(0, top - reach) / grid.step;
        const int last = std::min(grid.rows - 1, (bottom + reach) / grid.step);
        // Every band takes the spots in the same order, so where spots overlap the later one wins
        // on both sides of a band's border.
        for (int row = first; row <= last; ++row) {
            for (int column = 0; column < grid.columns; ++column) {
                const auto& [dx, dy] = grid.shifts[std::size_t(row) * grid.columns + column];
                const int x = column * grid.step;
                const int y = row * grid.step;
                const Spot spot{x, y, x + dx, y + dy};
                // The range of grid rows is only a rough choice; this tests where the shifted spot
                // really lies.
                if (spot.y + brush.reach < top || spot.y - brush.reach >= bottom) continue;
                if (m_mode == DOTS)
                    paintDot(spot, brush, source, canvas, top, bottom);
                else if (m_mode == RECTANGLES)
                    paintRectangle(spot, brush, source, canvas, top, bottom);
                else
                    growSpot(spot, brush, source, canvas, top, bottom);
            }
        }
    }

    static void paintDot(const Spot& spot, const Brush& brush, const Pixels& source,
                         const Pixels& canvas, int top, int bottom)
    {
        const int radius = brush.reach;
        // The colour comes from the grid point and not from the shifted centre, which may lie
        // outside the image.
        const unsigned int colour = source.row(spot.gridY)[spot.gridX];
        const int end = std::min(bottom, spot.y + radius + 1);
        // The index runs from 0 for the top row of the dot to twice the radius for the bottom one;
        // clipping to the band skips entries at either end.
        for (int y = std::max(top, spot.y - radius); y < end; ++y)
            fillSpan(canvas, y, spot.x, brush.dot[y - spot.y + radius], colour);
    }
    static void fillSpan(const Pixels& canvas, int y, int centre, int reach, unsigned int colour)
    {
        const int left = std::max(0, centre - reach);
        const int right = std::min(canvas.width(), centre + reach + 1);
        // A spot may lie wholly beside the canvas. Centre -8 with reach 4 gives left 0 and right
        // -3, and then nothing is filled.
        if (left < right) std::fill(canvas.row(y) + left, canvas.row(y) + right, colour);
    }

    /// Large where the image is flat, else stretched along its edges. Only red counts.
    void paintRectangle(const Spot& spot, const Brush& brush, const Pixels& source,
                        const Pixels& canvas, int top, int bottom) const
    {
        const int x = m_looksAtCentre ? spot.x : spot.gridX;
        const int y = m_looksAtCentre ? spot.y : spot.gridY;
        const int red = redAt(source, x, y);
        // Skips places outside the image, for which redAt() gives 0, and also pixels without any
        // red.
        if (red == 0) return;
        // Compares with the pixel m_flatSide to the right, and the next line with the one as far
        // below. Beyond the border these read as 0, so places near it mostly don't count as flat.
        const bool isFlatAcross =
            std::abs(redAt(source, x + m_flatSide, y) - red) <= brush.flat[red];
        const bool isFlatDown = std::abs(redAt(source, x, y + m_flatSide) - red) <= brush.flat[red];
        const bool isFlat = isFlatAcross && isFlatDown;
        // If only the look downwards is flat, the long side goes across and the short one down; if
        // only the look across is flat, it is the reverse. If neither is, both are short. Sides
        // count from the centre, so 5 and 2 give a rectangle of 11 by 5 pixels.
        const int across = isFlat ? m_flatSide : isFlatDown ? m_longSide : m_shortSide;
        const int down = isFlat ? m_flatSide : isFlatAcross ? m_longSide : m_shortSide;
        const unsigned int colour = source.row(spot.gridY)[spot.gridX];
        const int end = std::min(bottom, spot.y + down + 1);
        for (int line = std::max(top, spot.y - down); line < end; ++line)
            fillSpan(canvas, line, spot.x, across, colour);
    }

    /// Covers the pixels around its centre that are about as red as its colour.
    void growSpot(const Spot& spot, const Brush& brush, const Pixels& source, const Pixels& canvas,
                  int top, int bottom) const
    {
        const int colourX = m_looksAtCentre ? spot.x : spot.gridX;
        const int colourY = m_looksAtCentre ? spot.y : spot.gridY;
        const int red = redAt(source, colourX, colourY);
        // This check must come before the colour is read: a shifted centre can lie outside the
        // image, and redAt() gives 0 there.
        if (red == 0) return;
        const unsigned int colour = source.row(colourY)[colourX];
        const int right = std::min(canvas.width(), spot.x + m_growth + 1);
        const int end = std::min(bottom, spot.y + m_growth + 1);
        // Each pixel of the square is tested by itself, so the patch may have holes or separate
        // parts. The test reads the input and not the canvas, so earlier spots don't influence it.
        for (int y = std::max(top, spot.y - m_growth); y < end; ++y)
            for (int x = std::max(0, spot.x - m_growth); x < right; ++x)
                if (std::abs(qRed(source.row(y)[x]) - red) <= brush.like[red])
                    canvas.row(y)[x] = colour;
    }

    /// 0 outside.
    static int redAt(const Pixels& source, int x, int y)
    {
        return source.contains(x, y) ? qRed(source.row(y)[x]) : 0;
    }

    int m_mode = 0;
    int m_smallestStep = 0;
    int m_largestStep = 0;
    // The passes and the jitter apply to all three modes, while the radius is used for dots alone.
    int m_passes = 0;
    int m_radius = 0;
    int m_jitter = 0;
    // 1 judges the image at the shifted centre, 0 at the grid point. Grown spots also take their
    // colour there; rectangles take it from the grid point either way.
    int m_looksAtCentre = 0;
    int m_flatSide = 0;
    int m_shortSide = 0;
    int m_longSide = 0;
    float m_flatness = 0;
    int m_growth = 0;
    float m_likeness = 0;
};

} // namespace HVKYXNodes
