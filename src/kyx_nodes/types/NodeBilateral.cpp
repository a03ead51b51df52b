#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/types/PaintedNode.h"

#include <bit>

namespace HVKYXNodes {

/// Averages the square around each pixel, weighed by likeness: edges stay sharp. "Gauss" also
/// weighs by distance.
class NodeBilateral : public PaintedNode
{
public:
    static inline const NodeType m_descriptor{60, "operator.bilateral",
                                              "f2ddfcc0-ba77-4a8f-b2ea-a50d00f6ac93",
                                              "Bilateral Filter", make<NodeBilateral>};

    explicit NodeBilateral(int uid)
        : PaintedNode(m_descriptor, uid)
    {
        addList("function", "Filter Functions:", &m_function,
                {{RECTANGULAR, "Rectangular Window"}, {GAUSS, "Gauss"}});
        addInt("size", "Kernel Size:", &m_reach, {3, MAXIMUM_REACH, 5});
        addFloat("sigma_spat", "Sigma Spatial:", &m_sigmaSpatial, {0, 200, 5});
        addFloat("sigma_int", "Sigma Intensity:", &m_sigmaIntensity, {0, 255, 40});
        addInt("iter", "Iteration Num:", &m_passes, {0, 10, 1});
        setHelp("The node applies bilateral filter.",
                {articleLink("Wikipedia", "Bilateral_filter")});
    }

protected:
    int paint(QImage& input, QImage& result, HVUtils::StatusObserver* observer) const override
    {
        for (int pass = 0; pass < m_passes; ++pass) {
            const Pixels source(input);
            const Pixels target(result);
            const auto filterRow = [&, this](int y) {
                for (int x = 0; x < source.width(); x += BLOCK) filterBlock(source, target, x, y);
            };
            if (forEachRow(source.height(), observer, filterRow) < 0) return -1;
            input.swap(result);
        }
        result.swap(input);
        return 0;
    }

private:
    enum Function { RECTANGULAR, GAUSS };
    static constexpr int MAXIMUM_REACH = 200;
    /// Pixels that are computed together. Loops of a fixed length are much faster.
    static constexpr int BLOCK = 128;

    /// The channels of a row of pixels, as far as the window reaches.
    struct Window
    {
        float channels[3][BLOCK + 2 * MAXIMUM_REACH];

        void read(const Pixels& source, int left, int y, int count, float outside)
        {
            for (int i = 0; i < count; ++i) {
                const int x = left + i;
                const bool isInside = x >= 0 && x < source.width();
                const unsigned int pixel = isInside ? source.row(y)[x] : 0;
                for (int c = 0; c < 3; ++c)
                    channels[c][i] = isInside ? float(pixel >> 8 * c & 0xFF) : outside;
            }
        }
    };
    struct Sums
    {
        int channels[3][BLOCK] = {};
        float weights[BLOCK] = {};
    };

    void filterBlock(const Pixels& source, const Pixels& target, int left, int y) const
    {
        const int reach = m_reach;
        Window centre;
        Window window;
        Sums sums;
        // What lies outside is so far from every colour that it never counts.
        constexpr float FAR = 1e6f;
        centre.read(source, left, y, BLOCK, -FAR);
        const int bottom = std::min(source.height() - 1, y + reach);
        for (int line = std::max(0, y - reach); line <= bottom; ++line) {
            if (isSamplingCancelled()) return;
            window.read(source, left - reach, line, BLOCK + 2 * reach, FAR);
            if (m_function == GAUSS)
                addWeighted(centre, window, line - y, &sums);
            else
                addLike(centre, window, &sums);
        }
        const int count = std::min(BLOCK, source.width() - left);
        for (int i = 0; i < count; ++i) {
            const auto average = [&](int channel) {
                return int(double(float(sums.channels[channel][i]) / sums.weights[i]) + 0.5);
            };
            target.row(y)[left + i] = toSample(average(2), average(1), average(0));
        }
    }

    /// Adds the pixels of one row whose colours are no further away than sigma.
    void addLike(const Window& centre, const Window& window, Sums* sums) const
    {
        const float limit = largestSquare(m_sigmaIntensity);
        // Of one row they are exact in single precision.
        float channels[3][BLOCK] = {};
        float counts[BLOCK] = {};
        for (int dx = 0; dx <= 2 * m_reach; ++dx) {
            for (int i = 0; i < BLOCK; ++i) {
                const float red = window.channels[2][i + dx];
                const float green = window.channels[1][i + dx];
                const float blue = window.channels[0][i + dx];
                const float r = red - centre.channels[2][i];
                const float g = green - centre.channels[1][i];
                const float b = blue - centre.channels[0][i];
                // 0 if that is negative, else 1: its sign, since a comparison would keep the
                // processor from taking several pixels at once.
                const float room = limit - (g * g + r * r + b * b);
                const auto weight = float(1 + (std::bit_cast<int>(room) >> 31));
                channels[2][i] += red * weight;
                channels[1][i] += green * weight;
                channels[0][i] += blue * weight;
                counts[i] += weight;
            }
        }
        for (int c = 0; c < 3; ++c)
            for (int i = 0; i < BLOCK; ++i) sums->channels[c][i] += int(channels[c][i]);
        for (int i = 0; i < BLOCK; ++i) sums->weights[i] += counts[i];
    }
    /// The largest whole number whose root is within the limit.
    static float largestSquare(float limit)
    {
        auto square = float(int(limit * limit) + 1);
        while (std::sqrt(square) > limit) --square;
        return square;
    }

    /// Adds the pixels of one row by distance and likeness. The sums lose their fraction with every
    /// pixel, so the order matters.
    void addWeighted(const Window& centre, const Window& window, int dy, Sums* sums) const
    {
        // Where sigma is 0, only what is at no distance counts.
        const auto squareOf = [](float distance, float sigma) {
            const float part = distance > 0 ? distance / sigma : 0.0f;
            return part * part;
        };
        for (int dx = 0; dx <= 2 * m_reach; ++dx) {
            const int across = dx - m_reach;
            const float spatial =
                squareOf(std::sqrt(float(across * across + dy * dy)), m_sigmaSpatial);
            // One step for the whole block at a time, most of which the processor does for several
            // pixels at once.
            float weights[BLOCK] = {};
            for (const int c : {1, 2, 0}) {
                for (int i = 0; i < BLOCK; ++i) {
                    const float difference = centre.channels[c][i] - window.channels[c][i + dx];
                    weights[i] += difference * difference;
                }
            }
            for (float& weight : weights) {
                const float sum = spatial + squareOf(std::sqrt(weight), m_sigmaIntensity);
                weight = float(std::exp(-0.5 * double(sum)));
            }
            for (int c = 0; c < 3; ++c) {
                int* totals = sums->channels[c];
                for (int i = 0; i < BLOCK; ++i)
                    totals[i] = int(float(totals[i]) + window.channels[c][i + dx] * weights[i]);
            }
            for (int i = 0; i < BLOCK; ++i) sums->weights[i] += weights[i];
        }
    }

    int m_function = 0;
    int m_reach = 0;
    float m_sigmaSpatial = 0;
    float m_sigmaIntensity = 0;
    int m_passes = 0;
};

} // namespace HVKYXNodes
