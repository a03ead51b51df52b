#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <cstdint>

namespace HVKYXNodes {

/// The average of a disc around each pixel. Pixels beyond the edge or the mask are left out.
class NodeBlur : public BaseGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        14, "operator.blur", "0101b22f-5696-4cc7-83b8-7980aa6c078e", "Blur", make<NodeBlur>};

    explicit NodeBlur(int uid)
        : BaseGeneratorNode(m_descriptor, uid, "in")
    {
        m_in1D.keepSamples();
        m_in3D.keepSamples();
        addGroupBox();
        addInt("radius", "Radius:", &m_radius, {0, MAXIMUM_RADIUS, 4});
        setHelp("The node blurs the input image.");
    }

    unsigned char getSample(const QPoint& point) const override { return blurred(m_in1D, point); }
    unsigned int getSample3(const QPoint& point) const override { return blurred(m_in3D, point); }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        blurRow(m_in1D, start, count, row);
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        blurRow(m_in3D, start, count, row);
    }

private:
    static constexpr int MAXIMUM_RADIUS = 20;

    /// Three sums of up to 1257 bytes in one word, 21 bits each.
    using Sums = std::uint64_t;
    static constexpr int BITS = 21;

    static Sums spread(unsigned char sample) { return sample; }
    static Sums spread(unsigned int sample)
    {
        return Sums(sample >> 16) << 2 * BITS | Sums(sample >> 8 & 0xFF) << BITS | (sample & 0xFF);
    }
    /// 0 where there is no pixel at all.
    template <class Sample>
    static Sample average(Sums sums, unsigned int count)
    {
        if (count == 0) return 0;
        const auto channel = [=](int shift) {
            const auto sum = static_cast<unsigned int>(sums >> shift) & ((1u << BITS) - 1);
            return (count / 2 + sum) / count;
        };
        if constexpr (sizeof(Sample) == 1)
            return static_cast<Sample>(channel(0));
        else
            return channel(2 * BITS) << 16 | channel(BITS) << 8 | channel(0);
    }
    /// How far the disc reaches to either side, `dy` rows from its middle.
    static int reachOf(int radius, int dy)
    {
        int reach = radius;
        while (reach * reach + dy * dy > radius * radius) --reach;
        return reach;
    }

    template <class Generator>
    typename Generator::Sample blurred(const Input<Generator>& input, const QPoint& point) const
    {
        const int radius = m_radius;
        if (!input || radius < 1) return input.at(point);
        const QRect image({}, imageSize());
        Sums sums = 0;
        unsigned int count = 0;
        for (int dy = -radius; dy <= radius; ++dy) {
            const int reach = reachOf(radius, dy);
            for (int dx = -reach; dx <= reach; ++dx) {
                const QPoint place(point.x() + dx, point.y() + dy);
                if (!image.contains(place) || filterGraph()->maskAt(place) == 0) continue;
                sums += spread(input.at(place));
                ++count;
            }
        }
        return average<typename Generator::Sample>(sums, count);
    }

    /// Each row of the disc is a difference of two running sums.
    template <class Generator>
    void blurRow(const Input<Generator>& input, const QPoint& start, int count,
                 typename Generator::Sample* row) const
    {
        using Sample = typename Generator::Sample;
        const int radius = m_radius;
        if (!input || radius < 1) return input.row(start, count, row);
        const QSize image = imageSize();
        if (!image.isEmpty() && filterGraph()->hasMask()) {
            for (int i = 0; i < count; ++i) row[i] = blurred(input, {start.x() + i, start.y()});
            return;
        }
        // Loops of a fixed length are much faster; what lies past the end is not used.
        Sums sums[ROW_LENGTH] = {};
        unsigned int counts[ROW_LENGTH] = {};
        Sums running[ROW_LENGTH + 2 * MAXIMUM_RADIUS + 1] = {};
        const int first = start.x() - radius;
        const int left = std::max(0, first);
        const int right = std::min(image.width(), start.x() + count + radius);
        const bool isWhole = left == first && right == start.x() + count + radius;
        unsigned int whole = 0;
        const int bottom = std::min(image.height() - 1, start.y() + radius);
        for (int y = std::max(0, start.y() - radius); y <= bottom; ++y) {
            Sums sum = 0;
            for (int x = left; x < right; x += ROW_LENGTH) {
                Sample samples[ROW_LENGTH];
                const int length = std::min(ROW_LENGTH, right - x);
                input.row({x, y}, length, samples);
                for (int i = 0; i < length; ++i)
                    running[x - first + i + 1] = sum += spread(samples[i]);
            }
            std::fill(running + std::max(0, right - first + 1), std::end(running), sum);
            const int reach = reachOf(radius, y - start.y());
            const Sums* before = running + radius - reach;
            const Sums* after = running + radius + reach + 1;
            for (int i = 0; i < ROW_LENGTH; ++i) sums[i] += after[i] - before[i];
            if (isWhole) {
                whole += 2 * reach + 1;
                continue;
            }
            for (int i = 0; i < count; ++i) {
                const int end = std::min(start.x() + i + reach + 1, right);
                counts[i] += std::max(0, end - std::max(start.x() + i - reach, 0));
            }
        }
        if (isWhole) std::fill_n(counts, count, whole);
        for (int i = 0; i < count; ++i) row[i] = average<Sample>(sums[i], counts[i]);
    }

    int m_radius = 0;
};

} // namespace HVKYXNodes
