/*
 * Builds a colour from three grey inputs through HSYColor, with joined as the common path for
 * single samples and rows. Only the hue is rescaled; saturation and luma stay bytes.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// A colour of hue, saturation and luma. What is missing counts as 0.
class NodeJoinHSY : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{32, "operator.joinHSYtoRGB",
                                              "e642e7d2-0185-4c06-b29f-bac0d7e9852e", "Join HSY",
                                              make<NodeJoinHSY>};

    explicit NodeJoinHSY(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addTerminal("rgb", 0, Colour);
        setHelp("The node combines up to three 1D inputs (H,S,Y) to 3D output (RGB color)");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return joined(m_hue.at(point), m_saturation.at(point), m_luma.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        mapRow(start, count, row, joined, m_hue, m_saturation, m_luma);
    }

private:
    static unsigned int joined(unsigned char hue, unsigned char saturation, unsigned char luma)
    {
        // Degrees go beyond 255, so a hue such as 300 would not fit the byte type that the other
        // two use.
        const auto degrees = static_cast<unsigned short>(hueFromSample(hue));
        // The mask clears the top eight bits and leaves the three colour channels, as in the
        // samples of the other nodes.
        return HSYColor::fromHSYint(degrees, saturation, luma) & 0xFFFFFF;
    }

    Input1D m_hue{this, "h", 0};
    Input1D m_saturation{this, "s", 0};
    Input1D m_luma{this, "y", 0};
};

} // namespace HVKYXNodes
