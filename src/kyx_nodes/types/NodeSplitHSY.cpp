/*
 * Splits a colour into hue, saturation and luma. Each output pairs the shared input m_rgb with one
 * of the static functions, which convert the colour afresh on every call and keep one component.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

static int hsyHueOf(unsigned int colour)
{
    // Only the hue is rescaled to a sample; the other two components are returned as HSYColor
    // gives them.
    return hueToSample(HSYColor(colour).hue());
}
static int hsySaturationOf(unsigned int colour)
{
    return HSYColor(colour).saturation();
}
static int hsyLumaOf(unsigned int colour)
{
    return HSYColor(colour).brightness();
}

/// Hue, saturation and luma as three greys. Asked itself it gives the largest channel.
class NodeSplitHSY : public Base1DGeneratorNode
{
public:
    // Files call it so.
    static inline const NodeType m_descriptor{33, "operator.splitHSV",
                                              "47261635-6bb2-4cc1-a8d6-596826e73ff6", "Split HSY",
                                              make<NodeSplitHSY>};

    explicit NodeSplitHSY(int uid)
        : Base1DGeneratorNode(m_descriptor, uid)
    {
        addTerminal(new ChannelOutput<hsyHueOf>(this, "h", m_rgb));
        addTerminal(new ChannelOutput<hsySaturationOf>(this, "s", m_rgb));
        addTerminal(new ChannelOutput<hsyLumaOf>(this, "y", m_rgb));
        setHelp("The node splits 3D input (RGB) into three 1D outputs (H,S,Y).");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // Uses valueOf() and not hsyLumaOf(), so it can differ from the "y" output: for 200, 100,
        // 50 it is 200.
        return static_cast<unsigned char>(valueOf(m_rgb.at(point)));
    }

private:
    Input3D m_rgb{this, "rgb", 0};
};

} // namespace HVKYXNodes
