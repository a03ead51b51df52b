/*
 * Feeds a truncating integer division into PosterizeNode as its template argument; the class
 * itself adds only a descriptor and a help text.
 */
#include "kyx_nodes/types/PosterizeNode.h"

namespace HVKYXNodes {

// Integer division drops the remainder: 199 with a step of 50 gives 3. A step of 0 must not get
// here.
static int stepsDown(int value, int step)
{
    return value / step;
}

/// Posterizes downwards.
class NodeFloor : public PosterizeNode<stepsDown>
{
public:
    static inline const NodeType m_descriptor{43, "operator.Maths.floor",
                                              "c335508b-6f5b-43dd-ae03-dd0e37017e0a", "Floor",
                                              make<NodeFloor>};

    explicit NodeFloor(int uid)
        : PosterizeNode(m_descriptor, uid,
                        "The node performs image posterization using down-rounding. "
                        "<b>Granularity</b> defines the tone step - the brighter color you "
                        "specify, the coarser posterization will be.")
    {
    }
};

} // namespace HVKYXNodes
