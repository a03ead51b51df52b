/*
 * Averages the pixels of a disc around a point, for greys and colours through the same templates.
 * Single samples go through blurred, which visits the disc pixel by pixel. Rows go through
 * blurRow, which takes each row of the disc from running sums kept in memory of the filter thread,
 * and turns to blurred where that memory, the image bounds or a mask rule it out. Both ways add
 * packed sums and end in average, so they have to count the same pixels to agree.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_filterthread.h"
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
    // Besides the editor's limit this sets the margins of the running sums and the number of rows
    // kept, 41. A larger radius would read outside a row of sums.
    static constexpr int MAXIMUM_RADIUS = 20;

    /// Three sums of up to 1257 bytes in one word, 21 bits each.
    using Sums = std::uint64_t;
    static constexpr int BITS = 21;

    static Sums spread(unsigned char sample) { return sample; }
    static Sums spread(unsigned int sample)
    {
        // Red starts at bit 42, green at bit 21, blue at bit 0. Red is not masked, so the top byte
        // of a colour has to be 0.
        return Sums(sample >> 16) << 2 * BITS | Sums(sample >> 8 & 0xFF) << BITS | (sample & 0xFF);
    }
    /// 0 where there is no pixel at all.
    template <class Sample>
    static Sample average(Sums sums, unsigned int count)
    {
        if (count == 0) return 0;
        const auto channel = [=](int shift) {
            const auto sum = static_cast<unsigned int>(sums >> shift) & ((1u << BITS) - 1);
            // Half the count rounds to the nearest: a sum of 10 over 4 pixels gives (2 + 10) / 4 =
            // 3.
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
        // With radius 4 and dy 3 the reaches 4 and 3 give 25 and 18, more than 16, and 2 fits with
        // 13. `dy` has to lie within the radius: then 0 fits at the latest and the loop ends.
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
                // The bounds are tested first, so the mask is asked for pixels of the image only.
                // What is skipped is not counted either, so edges do not turn darker.
                if (!image.contains(place) || filterGraph()->maskAt(place) == 0) continue;
                sums += spread(input.at(place));
                ++count;
            }
        }
        return average<typename Generator::Sample>(sums, count);
    }

    /// Running sums of the rows around the last one that was blurred, with room at both ends. The
    /// next row needs one more.
    struct RunningSums
    {
        std::vector<Sums> sums;
        std::array<int, 2 * MAXIMUM_RADIUS + 1> rows;
    };
    // The margins cover the reach beyond both edges, ROW_LENGTH the loop of fixed length in
    // blurRow. With start.x() = width - 1 and reach 20 that loop ends at index width + 39 +
    // ROW_LENGTH, the last one here.
    static std::size_t lengthFor(int width) { return width + 2 * MAXIMUM_RADIUS + ROW_LENGTH; }
    /// At i the sum of all pixels before i - MAXIMUM_RADIUS.
    template <class Generator>
    static const Sums* runningSums(const Input<Generator>& input, int y, int width,
                                   RunningSums* memory)
    {
        const std::size_t length = lengthFor(width);
        // The rows form a ring. One disc spans at most 41 successive rows, so they never push each
        // other out while a row is blurred. `y` must not be negative.
        const std::size_t place = y % memory->rows.size();
        if (memory->sums.empty()) {
            memory->sums.resize(length * memory->rows.size());
            // No row has the number -1, so each place counts as unfilled until its row is summed.
            memory->rows.fill(-1);
        }
        Sums* const row = &memory->sums[length * place];
        if (memory->rows[place] == y) return row;
        memory->rows[place] = y;
        Sums sum = 0;
        // The entries before this one stay 0 from the resize, also when the place is reused. They
        // stand for the pixels left of the image and for the empty sum before pixel 0.
        Sums* next = row + MAXIMUM_RADIUS + 1;
        for (int x = 0; x < width; x += ROW_LENGTH) {
            typename Generator::Sample samples[ROW_LENGTH];
            const int count = std::min(ROW_LENGTH, width - x);
            input.row({x, y}, count, samples);
            for (int i = 0; i < count; ++i) *next++ = sum += spread(samples[i]);
        }
        // Right of the image the sum stays as it is, so pixels out there add nothing to a
        // difference.
        std::fill(next, row + length, sum);
        return row;
    }

    /// Each row of the disc is a difference of two running sums.
    template <class Generator>
    void blurRow(const Input<Generator>& input, const QPoint& start, int count,
                 typename Generator::Sample* row) const
    {
        const int radius = m_radius;
        if (!input || radius < 1) return input.row(start, count, row);
        const QRect image({}, imageSize());
        FilterThread* thread = FilterThread::current();
        RunningSums* memory = nullptr;
        // Running sums cannot leave out single masked pixels, and their margins suffice only for a
        // start inside the image. The arrays below also need a count of at most ROW_LENGTH.
        if (thread && image.contains(QRect(start, QSize(count, 1))) && !filterGraph()->hasMask())
            memory = thread->memoryOf<RunningSums>(this, lengthFor(image.width()) * sizeof(Sums) *
                                                             (2 * MAXIMUM_RADIUS + 1));
        if (!memory) {
            for (int i = 0; i < count; ++i) row[i] = blurred(input, {start.x() + i, start.y()});
            return;
        }
        Sums sums[ROW_LENGTH] = {};
        unsigned int counts[ROW_LENGTH] = {};
        unsigned int whole = 0;
        // If no disc of this row passes the left or right edge, all have the same number of pixels
        // and `whole` serves for each. Rows cut off above or below are missing from `whole` too,
        // since the loop skips them.
        const bool isInside = start.x() >= radius && start.x() + count + radius <= image.width();
        const int bottom = std::min(image.bottom(), start.y() + radius);
        for (int y = std::max(0, start.y() - radius); y <= bottom; ++y) {
            const int reach = reachOf(radius, y - start.y());
            const Sums* middle =
                runningSums(input, y, image.width(), memory) + MAXIMUM_RADIUS + start.x();
            const Sums* before = middle - reach;
            const Sums* after = middle + reach + 1;
            // A loop of a fixed length is much faster; what lies past the end is not used.
            for (int i = 0; i < ROW_LENGTH; ++i) sums[i] += after[i] - before[i];
            whole += 2 * reach + 1;
            if (isInside) continue;
            for (int i = 0; i < count; ++i) {
                const int x = start.x() + i;
                // Counts the pixels between the edges: at x = 0 with reach 2 in a wide image, 2 -
                // 0 + 1 = 3 instead of 5.
                counts[i] += std::min(x + reach, image.right()) - std::max(x - reach, 0) + 1;
            }
        }
        if (isInside) std::fill_n(counts, count, whole);
        for (int i = 0; i < count; ++i)
            row[i] = average<typename Generator::Sample>(sums[i], counts[i]);
    }

    int m_radius = 0;
};

} // namespace HVKYXNodes
