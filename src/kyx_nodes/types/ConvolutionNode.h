#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/types/Neighbours.h"

#include <vector>

namespace HVKYXNodes {

/// Sums up the pixels around each one, weighed by a kernel. For greys the image repeats beyond its
/// edges; for colours nothing is there, which draws a border. Before a run it changes nothing.
class ConvolutionNode : public BaseGeneratorNode
{
public:
    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        m_taps = m_size.isEmpty() ? Kernel() : kernel();
        return 0;
    }

    unsigned char getSample(const QPoint& point) const override
    {
        unsigned char sample = 0;
        convolve<1>(m_in1D, point, 1, &sample);
        return sample;
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        unsigned int sample = 0;
        convolve<1>(m_in3D, point, 1, &sample);
        return sample;
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        convolve<ROW_LENGTH>(m_in1D, start, count, row);
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        convolve<ROW_LENGTH>(m_in3D, start, count, row);
    }

protected:
    /// A neighbour and its weight.
    struct Tap
    {
        int dx;
        int dy;
        float weight;
    };
    using Kernel = std::vector<Tap>;

    ConvolutionNode(const NodeType& type, int uid)
        : BaseGeneratorNode(type, uid, "in")
    {
        m_in1D.keepSamples();
        m_in3D.keepSamples();
        addGroupBox();
    }

    /// The neighbours that count, row by row, no further away than REACH.
    virtual Kernel kernel() const = 0;
    static constexpr int REACH = 2;

    static Kernel kernelOf(const std::array<float, 9>& weights)
    {
        Kernel taps;
        for (int i = 0; i < 9; ++i)
            if (weights[i] != 0) taps.push_back({i % 3 - 1, i / 3 - 1, weights[i]});
        return taps;
    }

    Kernel m_taps;
    float m_factor = 0;
    float m_bias = 0;

private:
    static int channelOf(unsigned char sample, int) { return sample; }
    static int channelOf(unsigned int sample, int channel)
    {
        return int(sample >> 8 * channel & 0xFF);
    }

    /// LENGTH is 1 or the most that `count` can be: loops of a fixed length are much faster.
    template <int LENGTH, class Generator>
    void convolve(const Input<Generator>& input, const QPoint& start, int count,
                  typename Generator::Sample* row) const
    {
        using Sample = typename Generator::Sample;
        constexpr int CHANNELS = Input<Generator>::IS_COLOUR ? 3 : 1;
        constexpr int WIDTH = LENGTH + 2 * REACH;
        if (!input || m_taps.empty()) return input.row(start, count, row);

        Sample samples[WIDTH] = {};
        float values[CHANNELS][WIDTH];
        float sums[CHANNELS][LENGTH] = {};
        int dy = -REACH - 1;
        for (const Tap& tap : m_taps) {
            if (tap.dy != dy) {
                dy = tap.dy;
                const QPoint first(start.x() - REACH, start.y() + dy);
                readAround(input, m_size, first, count + 2 * REACH, samples);
                for (int c = 0; c < CHANNELS; ++c)
                    for (int i = 0; i < WIDTH; ++i) values[c][i] = float(channelOf(samples[i], c));
            }
            for (int c = 0; c < CHANNELS; ++c)
                for (int i = 0; i < LENGTH; ++i)
                    sums[c][i] += values[c][i + REACH + tap.dx] * tap.weight;
        }
        for (int i = 0; i < count; ++i) {
            row[i] = 0;
            for (int c = 0; c < CHANNELS; ++c) {
                const int value = clampByte(int(sums[c][i] * m_factor + m_bias));
                row[i] |= static_cast<Sample>(value << 8 * c);
            }
        }
    }

    QSize m_size;
};

} // namespace HVKYXNodes
