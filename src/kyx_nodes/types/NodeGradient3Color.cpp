#include "kyx_nodes/types/GradientNode.h"

namespace HVKYXNodes {

/// A gradient of three colours. It runs down the image, but is as long as that is wide.
class NodeGradient3Color : public GradientNode<3>
{
public:
    static inline const NodeType m_descriptor{29, "operator.gradient3color",
                                              "86c10fcd-620c-4b99-9f53-24176c915569",
                                              "Gradient3Color", make<NodeGradient3Color>};

    explicit NodeGradient3Color(int uid)
        : GradientNode(m_descriptor, uid, {{255, 0, 0, 1}, {0, 255, 0, 1}, {0, 0, 255, 1}}, true)
    {
        setHelp("The 3-Color Gradient component produces a gradient defined by three colors and "
                "their positions.");
    }
};

} // namespace HVKYXNodes
