/*
 * Raises one byte to the power of another through a lookup table. The node hands that function to
 * ColourPairNode as a template argument and itself adds just the descriptor, two inputs, an output
 * and the help text.
 */
#include "kyx_nodes/hvkn_bytetable.h"
#include "kyx_nodes/types/ColourPairNode.h"

namespace HVKYXNodes {

static int powChannel(int base, int exponent)
{
    // Static, so the table is built once, on the first call, and shared by all nodes. Base 128
    // with exponent 128 is 0.502 to the power 0.502, about 0.708 of the range; 0 to the power 0
    // counts as 1.
    static const ByteTable powers(
        [](int a, int b) { return transformFromRealOne(std::pow(a / 255.0, b / 255.0), 0, 255); });
    return powers.at(base, exponent);
}

/// Raises a colour to the power of another, both read as 0 to 1, which can only brighten it.
class NodePower : public ColourPairNode<powChannel>
{
public:
    static inline const NodeType m_descriptor{47, "operator.Maths.power",
                                              "8916f89d-d81a-4091-9eaf-de13323e5e25", "Power",
                                              make<NodePower>};

    explicit NodePower(int uid)
        : ColourPairNode(m_descriptor, uid, {"rgbInBase", "base", "Base:", {0, 0, 1, 1}},
                         {"rgbInExponent", "exponent", "Exponent:", {0, 1, 0, 1}})
    {
        addOutput("rgbOut", Colour);
        setHelp("The node raises the color from <b>rgbInBase</b> input to the power from "
                "<b>rgbInExponent</b> input.");
    }
};

} // namespace HVKYXNodes
