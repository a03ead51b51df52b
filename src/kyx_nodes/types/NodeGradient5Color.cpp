/*
 * Gives GradientNode five default colours, a descriptor and a help text, and adds no behaviour of
 * its own.
 */
#include "kyx_nodes/types/GradientNode.h"

namespace HVKYXNodes {

/// A gradient of five colours, across the image.
class NodeGradient5Color : public GradientNode<5>
{
public:
    static inline const NodeType m_descriptor{35, "operator.gradient5color",
                                              "04dbb59f-2862-427c-b9de-4c76c298c84b",
                                              "Gradient5Color", make<NodeGradient5Color>};

    // The defaults are red, green, blue, white and black. The closing false goes with the run
    // across the image; the three-colour gradient, which runs down, passes true.
    explicit NodeGradient5Color(int uid)
        : GradientNode(
              m_descriptor, uid,
              {{255, 0, 0, 1}, {0, 255, 0, 1}, {0, 0, 255, 1}, {255, 255, 255, 1}, {0, 0, 0, 1}},
              false)
    {
        setHelp("The 5-Color Gradient component produces a gradient defined by five colors and "
                "their positions.");
    }
};

} // namespace HVKYXNodes
