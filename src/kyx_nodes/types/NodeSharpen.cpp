/*
 * Sharpens by convolution. ConvolutionNode does the work with the weights from kernel(), and this
 * class steps in only where the colour input is missing.
 */
#include "kyx_nodes/types/ConvolutionNode.h"

namespace HVKYXNodes {

/// Strengthens what differs from its neighbours.
class NodeSharpen : public ConvolutionNode
{
public:
    static inline const NodeType m_descriptor{15, "operator.sharpen",
                                              "7c519af2-b693-467e-8c0d-81641a8c0fc5", "Sharpen",
                                              make<NodeSharpen>};

    explicit NodeSharpen(int uid)
        : ConvolutionNode(m_descriptor, uid)
    {
        addFloat("base", "Base:", &m_base, {0.1f, 3, 1});
        addFloat("factor", "Factor:", &m_factor, {0, 1, 1});
        addFloat("bias", "Bias:", &m_bias, {0, 255, 0});
        setHelp("Makes image more sharpen.");
    }

    /// Unlike its relatives it is black without an input.
    unsigned int getSample3(const QPoint& point) const override
    {
        return m_in3D ? ConvolutionNode::getSample3(point) : 0;
    }
    // Has to treat a missing input as getSample3() does, or rows and single pixels would differ.
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (m_in3D)
            ConvolutionNode::getRow3(start, count, row);
        else
            std::fill_n(row, count, 0u);
    }

protected:
    Kernel kernel() const override
    {
        // The nine weights add up to 1, so an even area keeps its tone. At base 1 the centre
        // weighs 9: a 110 among neighbours of 100 gives 990 - 800 = 190, before factor and bias.
        const float side = -m_base;
        return kernelOf({side, side, side, side, 8 * m_base + 1, side, side, side, side});
    }

private:
    float m_base = 0;
};

} // namespace HVKYXNodes
