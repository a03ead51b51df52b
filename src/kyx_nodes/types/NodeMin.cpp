/*
 * Keeps the smaller value in each channel of two colours, with the comparison passed to the base
 * class as a template argument.
 */
#include "kyx_nodes/types/ColourPairNode.h"

namespace HVKYXNodes {

// Sees one channel at a time, so 0xFF8000 and 0x0080FF give 0x008000, a colour that neither input
// has.
static int smaller(int a, int b)
{
    return std::min(a, b);
}

/// The smaller of two values in each channel.
class NodeMin : public ColourPairNode<smaller>
{
public:
    static inline const NodeType m_descriptor{
        41, "operator.Maths.min", "ffee4e43-3908-4312-8820-bdec1513b14a", "Min", make<NodeMin>};

    explicit NodeMin(int uid)
        : ColourPairNode(m_descriptor, uid, {"rgbIn1", "color1", "Color 1:", linearGrey(128)},
                         {"rgbIn2", "color2", "Color 2:", linearGrey(128)})
    {
        addOutput("rgbOut", Colour);
        setHelp("The node outputs minimum value of R,G,B channels from <b>rgbIn1</b> and "
                "<b>rgbIn2</b> inputs.");
    }
};

} // namespace HVKYXNodes
