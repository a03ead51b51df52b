/*
 * Gives ConvolutionNode a kernel that compares two opposite corners, so slopes between them stand
 * out against the main tone.
 */
#include "kyx_nodes/types/ConvolutionNode.h"

namespace HVKYXNodes {

/// A relief in one tone, lit from one corner.
class NodeEmboss : public ConvolutionNode
{
public:
    static inline const NodeType m_descriptor{
        16, "operator.emboss", "de658df6-3845-454c-8f00-5dfa3cf0d264", "Emboss", make<NodeEmboss>};

    explicit NodeEmboss(int uid)
        : ConvolutionNode(m_descriptor, uid)
    {
        addFloat("factor", "Relief:", &m_factor, {0, 1, 1});
        addFloat("bias", "Main Tone:", &m_bias, {0, 255, 128});
        setHelp("The node extracts relief features from the input image and creates an image "
                "vaguely resembling a steel sheet with hammered relief.",
                {articleLink("Embossing", "Image_embossing")});
    }

protected:
    // Opposite weights differ in sign and the sum is 0, so flat areas cancel out. The three zeros
    // lie on the other diagonal, along which a change has no effect.
    Kernel kernel() const override { return kernelOf({-1, -1, 0, -1, 0, 1, 0, 1, 1}); }
};

} // namespace HVKYXNodes
