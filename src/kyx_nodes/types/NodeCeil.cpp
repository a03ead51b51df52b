/*
 * Supplies PosterizeNode with a division that rounds up, so a value between two steps counts as
 * the higher one.
 */
#include "kyx_nodes/types/PosterizeNode.h"

namespace HVKYXNodes {

// Value 10 with step 4 gives 13 / 4 = 3, while 8 gives 11 / 4 = 2. The step has to be positive.
static int stepsUp(int value, int step)
{
    return (value + step - 1) / step;
}

/// Posterizes upwards.
class NodeCeil : public PosterizeNode<stepsUp>
{
public:
    static inline const NodeType m_descriptor{
        42, "operator.Maths.ceil", "938d038c-a0d1-45d4-8871-8cdb9380a530", "Ceil", make<NodeCeil>};

    explicit NodeCeil(int uid)
        : PosterizeNode(m_descriptor, uid,
                        "The node performs image posterization using up-rounding. "
                        "<b>Granularity</b> defines the tone step - the brighter color you "
                        "specify, the coarser posterization will be.")
    {
    }
};

} // namespace HVKYXNodes
