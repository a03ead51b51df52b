/*
 * Posterizes by rounding to the nearest multiple of a step. nearestSteps() counts the steps, and
 * PosterizeNode receives it as a template argument.
 */
#include "kyx_nodes/types/PosterizeNode.h"

namespace HVKYXNodes {

static int nearestSteps(int value, int step)
{
    // Adds half a step before the integer division, so halves go up: with step 30, 105 gives 240 /
    // 60 = 4 and 104 gives 238 / 60 = 3. The step must not be 0.
    return (2 * value + step) / (2 * step);
}

/// Posterizes to the nearest tone.
class NodeRound : public PosterizeNode<nearestSteps>
{
public:
    static inline const NodeType m_descriptor{44, "operator.Maths.round",
                                              "46ca812e-8fe7-422c-a6a0-81a00d24749c", "Round",
                                              make<NodeRound>};

    explicit NodeRound(int uid)
        : PosterizeNode(m_descriptor, uid,
                        "The node performs image posterization using rounding to the nearest tone. "
                        "<b>Granularity</b> defines the tone step - the brighter color you "
                        "specify, the coarser posterization will be.")
    {
    }
};

} // namespace HVKYXNodes
