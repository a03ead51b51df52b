/*
 * Splits a colour into hue, saturation and value. The three outputs share the input m_rgb, and
 * each has its own conversion function as a template argument.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

// An output takes a single function, so finding the hue and scaling it are joined here.
// saturationOf() and valueOf() are passed directly.
static int scaledHueOf(unsigned int colour)
{
    return hueToSample(hueOf(colour));
}

/// Hue, saturation and value as three greys. Asked itself it gives the value.
class NodeSplitRGBtoHSV : public Base1DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{22, "operator.splitRGBtoHSV",
                                              "c72eab13-df9e-4ce2-b6ef-590db646136d",
                                              "Split RGB to HSV", make<NodeSplitRGBtoHSV>};

    explicit NodeSplitRGBtoHSV(int uid)
        : Base1DGeneratorNode(m_descriptor, uid)
    {
        addTerminal(new ChannelOutput<scaledHueOf>(this, "h", m_rgb));
        addTerminal(new ChannelOutput<saturationOf>(this, "s", m_rgb));
        addTerminal(new ChannelOutput<valueOf>(this, "v", m_rgb));
        setHelp("The node splits 3D input (RGB) into three 1D outputs (H,S,V).");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // The same function as for the "v" output, so the two agree.
        return static_cast<unsigned char>(valueOf(m_rgb.at(point)));
    }

private:
    Input3D m_rgb{this, "rgb", 0};
};

} // namespace HVKYXNodes
