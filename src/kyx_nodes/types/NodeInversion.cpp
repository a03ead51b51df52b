/*
 * Inverts a colour and a grey input that are independent of each other, except that getSample3
 * falls back on getSample when no colours are connected.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Inverts a colour and a grey input. Without colours it shows the inverted grey.
class NodeInversion : public Base1D3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{20, "operator.inversion",
                                              "21051af5-3c09-487b-ab7b-e4a35fdff084", "Inversion",
                                              make<NodeInversion>};

    explicit NodeInversion(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("outRgb", Colour);
        addOutput("out", Grey);
        setHelp("The node inverts image colors.");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return static_cast<unsigned char>(m_grey ? 255 - m_grey.at(point) : 128);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        // Flipping all 24 bits equals 255 minus the value in each channel, with no borrowing
        // between them: 0x40 becomes 0xBF. With neither input connected, the 128 from getSample is
        // shown.
        return m_rgb ? m_rgb.at(point) ^ 0xFFFFFF : greySample(getSample(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // The flip below knows nothing of the grey fallback, so a row without colours goes to the
        // base class.
        if (!m_rgb) return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [](unsigned int colour) { return colour ^ 0xFFFFFF; }, m_rgb);
    }

private:
    Input3D m_rgb{this, "inRgb"};
    Input1D m_grey{this, "in"};
};

} // namespace HVKYXNodes
