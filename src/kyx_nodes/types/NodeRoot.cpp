/*
 * Takes the root of one byte by another through a lookup table. CheckedPairNode gets that function
 * together with a test for degrees that have no root.
 */
#include "hv_utils/hvu_colormath.h"
#include "kyx_nodes/hvkn_bytetable.h"
#include "kyx_nodes/types/CheckedPairNode.h"

namespace HVKYXNodes {

static int root(int value, int degree)
{
    // Built once, on the first call. Value 128 with degree 128 is 0.502 to the power 1.992, about
    // 0.253; degree 255 leaves a value as it is.
    static const ByteTable roots(
        [](int a, int b) { return HVUtils::toChannel8(std::pow(a / 255.0, 1 / (b / 255.0))); });
    return roots.at(value, degree);
}

// A degree of 0 would ask for the power 1 / 0. The first colour is ignored, since the degree alone
// decides.
static bool hasNoRoot(unsigned int, unsigned int degree)
{
    return qRed(degree) == 0 || lacksGreenAndBlue(degree);
}

/// Raises a colour to the power 1 / degree, both read as 0 to 1, which can only darken it.
class NodeRoot : public CheckedPairNode<root, hasNoRoot>
{
public:
    static inline const NodeType m_descriptor{
        48, "operator.Maths.root", "55777c31-5595-4cc4-8dd9-eea5566293b5", "Root", make<NodeRoot>};

    explicit NodeRoot(int uid)
        : CheckedPairNode(m_descriptor, uid, {"source", "Source", "Source:", linearGrey(128), true},
                          {"degree", "Degree", "Degree:", {1, 1, 1, 1}, true})
    {
        setHelp("The node raises the color from <b>source</b> input to 1 / <b>degree</b> power.");
    }
};

} // namespace HVKYXNodes
