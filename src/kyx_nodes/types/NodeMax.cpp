/*
 * Keeps the larger value in each channel of two colours, with the comparison passed to the base
 * class as a template argument.
 */
#include "kyx_nodes/types/ColourPairNode.h"

namespace HVKYXNodes {

// Sees one channel at a time, so 0xFF8000 and 0x0080FF give 0xFF80FF, a colour that neither input
// has.
static int larger(int a, int b)
{
    return std::max(a, b);
}

/// The larger of two values in each channel.
class NodeMax : public ColourPairNode<larger>
{
public:
    static inline const NodeType m_descriptor{
        40, "operator.Maths.max", "0c2fd228-501e-4ac1-bf73-8c65efa7e3bc", "Max", make<NodeMax>};

    explicit NodeMax(int uid)
        : ColourPairNode(m_descriptor, uid, {"rgbIn1", "color1", "Color 1:", linearGrey(128)},
                         {"rgbIn2", "color2", "Color 2:", linearGrey(128)})
    {
        addOutput("rgbOut", Colour);
        setHelp("The node outputs maximum value of R,G,B channels from <b>rgbIn1</b> and "
                "<b>rgbIn2</b> inputs.");
    }
};

} // namespace HVKYXNodes
