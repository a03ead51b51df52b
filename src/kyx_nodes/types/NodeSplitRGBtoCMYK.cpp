/*
 * Splits a colour into cyan, magenta, yellow and black. The four outputs share the input m_rgb and
 * differ only in the instance of inkOf() they are given.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

// A pointer to a CmykColor member picks the ink at compile time, which gives each output a plain
// function to use as its template argument. toCmyk() converts the whole colour on each call, and
// one member is kept.
template <int CmykColor::*INK>
static int inkOf(unsigned int colour)
{
    return toCmyk(colour).*INK;
}

/// The four printing inks as greys. Asked itself it gives red.
class NodeSplitRGBtoCMYK : public Base1DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{24, "operator.splitRGBtoCMYK",
                                              "1f13f82c-92c1-4ede-9082-1295b52a09f1",
                                              "Split RGB to CMYK", make<NodeSplitRGBtoCMYK>};

    explicit NodeSplitRGBtoCMYK(int uid)
        : Base1DGeneratorNode(m_descriptor, uid)
    {
        addTerminal(new ChannelOutput<inkOf<&CmykColor::cyan>>(this, "c", m_rgb));
        addTerminal(new ChannelOutput<inkOf<&CmykColor::magenta>>(this, "m", m_rgb));
        addTerminal(new ChannelOutput<inkOf<&CmykColor::yellow>>(this, "y", m_rgb));
        addTerminal(new ChannelOutput<inkOf<&CmykColor::black>>(this, "k", m_rgb));
        setHelp("The node splits 3D input (RGB) into four 1D outputs (C,M,Y,K).");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // Not one of the four inks: the red channel is passed on unconverted.
        return static_cast<unsigned char>(qRed(m_rgb.at(point)));
    }

private:
    Input3D m_rgb{this, "rgb", 0};
};

} // namespace HVKYXNodes
