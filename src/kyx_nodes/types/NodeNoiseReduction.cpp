/*
 * Reduces noise by replacing each pixel with the average or the median of the similar pixels in a
 * square around it. The strength is turned into a colour threshold and a radius when the filter
 * starts, and both modes read these along with the stored image size. Rows and single pixels share
 * one template, whose lengths set the size of the buffers on the stack.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/types/Neighbours.h"

#include <cstdint>

namespace HVKYXNodes {

/// Smooths each pixel with those around it that have nearly its colour, so that edges stay.
class NodeNoiseReduction : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{49, "operator.noiseReduction",
                                              "9fac9fc2-78b4-457a-8d1a-32d0b77c537f",
                                              "Noise Reduction", make<NodeNoiseReduction>};

    explicit NodeNoiseReduction(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        m_in.keepSamples();
        addTerminal("out", 0, Colour);
        addGroupBox();
        addList("mode", "Denoise Mode:", &m_mode,
                {{SMOOTHING, "Bilateral Smoothing"}, {MEDIAN, "Median Filter"}});
        addInt("strength", "Strength:", &m_strength, {0, 10, 3});
        setHelp("The node can be used for reducing image noise / film grain or removing high "
                "frequency image details in order to get \"plasticine\" look.",
                {articleLink("Image noise", "Image_noise"),
                 articleLink("Bilateral smoothing", "Bilateral_filter"),
                 articleLink("Median filter", "Median_filter")});
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        // Strength 1 gives a threshold of 12, 3 gives 38 and 10 gives 127. The radius is 1 for
        // strengths 1 to 3, 2 up to 6, 3 up to 9 and 4 for 10. Strength 0 gives radius 0, which
        // makes reduce() pass the image through.
        m_threshold = m_strength * 255 / 20;
        m_radius = m_strength < 1 ? 0 : std::min((m_strength + 2) / 3, MAXIMUM_RADIUS);
        return 0;
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        unsigned int sample = 0;
        reduce<1, 1>(point, 1, &sample);
        return sample;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // The median mode works in pieces of an eighth of a row, since it keeps up to nine rows of
        // samples at once.
        reduce<ROW_LENGTH, ROW_LENGTH / 8>(start, count, row);
    }

private:
    enum Mode { SMOOTHING, MEDIAN };
    static constexpr int MAXIMUM_RADIUS = 4;
    static constexpr int MAXIMUM_SIDE = 2 * MAXIMUM_RADIUS + 1;

    /// The lengths are the most pixels that either mode takes at a time.
    template <int SMOOTH_LENGTH, int MEDIAN_LENGTH>
    void reduce(const QPoint& start, int count, unsigned int* row) const
    {
        if (!m_in || m_radius < 1) return m_in.row(start, count, row);
        if (m_mode == SMOOTHING) return smooth<SMOOTH_LENGTH>(start, count, row);
        // The last piece may be shorter, hence the smaller of the two lengths.
        for (int i = 0; i < count; i += MEDIAN_LENGTH)
            findMedians<MEDIAN_LENGTH>({start.x() + i, start.y()},
                                       std::min(MEDIAN_LENGTH, count - i), row + i);
    }

    /// Averages the accepted neighbours. Numbers of 16 bits let the processor take eight pixels at
    /// once; 81 bytes add up to less than that.
    template <int LENGTH>
    void smooth(const QPoint& start, int count, unsigned int* row) const
    {
        using Short = std::int16_t;
        // Room for the widest border on both sides; a smaller radius leaves the end unused.
        constexpr int WIDTH = LENGTH + 2 * MAXIMUM_RADIUS;
        // Further from any colour than the threshold can be.
        constexpr Short FAR = 1000;
        // Cleared because the loops below run over the full fixed length even when count is less,
        // and would otherwise read values that were never set.
        unsigned int samples[WIDTH] = {};
        Short values[3][WIDTH];
        Short centres[3][LENGTH] = {};
        Short sums[3][LENGTH] = {};
        Short counts[LENGTH] = {};
        const auto threshold = Short(m_threshold);

        // The centres are read first, as samples is reused for every row of the square. Index 0
        // holds blue, 1 green and 2 red, following the shifts by 8 bits.
        m_in.row(start, count, samples);
        for (int c = 0; c < 3; ++c)
            for (int i = 0; i < LENGTH; ++i) centres[c][i] = Short(samples[i] >> 8 * c & 0xFF);
        for (int dy = -m_radius; dy <= m_radius; ++dy) {
            // Reading starts m_radius to the left, so values[c][i + dx] belongs to the neighbour
            // dx - m_radius away from pixel i.
            readAround(m_in, m_size, {start.x() - m_radius, start.y() + dy}, count + 2 * m_radius,
                       samples);
            // Pixels outside the image become 1000, which is at least 745 from any channel value
            // while the threshold is at most 127. They are thus rejected without a branch in the
            // inner loop.
            for (int c = 0; c < 3; ++c)
                for (int i = 0; i < WIDTH; ++i)
                    values[c][i] = samples[i] == OUTSIDE ? FAR : Short(samples[i] >> 8 * c & 0xFF);
            for (int dx = 0; dx <= 2 * m_radius; ++dx) {
                for (int i = 0; i < LENGTH; ++i) {
                    const Short red = values[2][i + dx];
                    const Short green = values[1][i + dx];
                    const Short blue = values[0][i + dx];
                    // Gives -1, which has all bits set, if the values differ by less than the
                    // threshold, else 0. With a threshold of 12 a difference of 11 is accepted and
                    // 12 is not.
                    const auto near = [threshold](Short a, Short b) {
                        const auto difference = Short(a - b);
                        return Short(-(difference < threshold) & -(difference > -threshold));
                    };
                    // All three channels must be near. The mask then keeps a value or turns it
                    // into 0, and subtracting it from the count adds one. The largest sum is 81
                    // times 255, or 20655, which fits into 16 bits.
                    const auto mask = Short(near(red, centres[2][i]) & near(green, centres[1][i]) &
                                            near(blue, centres[0][i]));
                    sums[2][i] = Short(sums[2][i] + (red & mask));
                    sums[1][i] = Short(sums[1][i] + (green & mask));
                    sums[0][i] = Short(sums[0][i] + (blue & mask));
                    counts[i] = Short(counts[i] - mask);
                }
            }
        }
        // The pixel itself differs by 0 and is accepted, so no count is 0 here. Entries from count
        // on are padding and are left out. Adding half the count rounds to nearest: a sum of 11
        // over 4 gives 13 / 4 = 3.
        for (int i = 0; i < count; ++i) {
            const int half = counts[i] / 2;
            row[i] = toSample((sums[2][i] + half) / counts[i], (sums[1][i] + half) / counts[i],
                              (sums[0][i] + half) / counts[i]);
        }
    }

    /// Takes the middle one of the accepted neighbours by brightness. Of equally bright ones the
    /// pixel itself comes first, then the others row by row.
    template <int LENGTH>
    void findMedians(const QPoint& start, int count, unsigned int* row) const
    {
        const int side = 2 * m_radius + 1;
        unsigned int samples[MAXIMUM_SIDE][LENGTH + 2 * MAXIMUM_RADIUS];
        for (int dy = 0; dy < side; ++dy)
            readAround(m_in, m_size, {start.x() - m_radius, start.y() + dy - m_radius},
                       count + 2 * m_radius, samples[dy]);
        for (int i = 0; i < count; ++i) {
            const unsigned int centre = samples[m_radius][i + m_radius];
            std::array<std::uint64_t, MAXIMUM_SIDE * MAXIMUM_SIDE> entries;
            int accepted = 0;
            // The centre goes in first with order 0 and is skipped in the loops, so it is counted
            // once and there is at least one entry.
            entries[accepted++] = entryOf(centre, 0);
            for (int dy = 0; dy < side; ++dy) {
                for (int dx = 0; dx < side; ++dx) {
                    const unsigned int colour = samples[dy][i + dx];
                    if ((dy != m_radius || dx != m_radius) && isNear(colour, centre)) {
                        entries[accepted] = entryOf(colour, accepted);
                        ++accepted;
                    }
                }
            }
            // With an even number of entries this is the upper of the two middle ones: index 2 of
            // 4. Order numbers make all entries distinct, so the partial sort has just one
            // possible result.
            const auto middle = entries.begin() + accepted / 2;
            std::nth_element(entries.begin(), middle, entries.begin() + accepted);
            row[i] = static_cast<unsigned int>(*middle & 0xFFFFFF);
        }
    }
    bool isNear(unsigned int colour, unsigned int centre) const
    {
        return colour != OUTSIDE && std::abs(qRed(colour) - qRed(centre)) < m_threshold &&
               std::abs(qGreen(colour) - qGreen(centre)) < m_threshold &&
               std::abs(qBlue(colour) - qBlue(centre)) < m_threshold;
    }
    /// Sorts by brightness, then by order.
    static std::uint64_t entryOf(unsigned int colour, int order)
    {
        // Multiplying by 341 / 1024 nearly divides by three; white gives 254. Brightness sits from
        // bit 32 up, the order of at most 80 in bits 24 to 31 and the colour below, so comparing
        // the numbers compares them in that sequence. The colour must have nothing above bit 23.
        const int brightness = (qRed(colour) + qGreen(colour) + qBlue(colour)) * 341 / 1024;
        return std::uint64_t(brightness) << 32 | std::uint64_t(order) << 24 | colour;
    }

    Input3D m_in{this, "in"};
    int m_mode = 0;
    int m_strength = 0;
    int m_threshold = 0;
    int m_radius = 0;
    QSize m_size;
};

} // namespace HVKYXNodes
