/*
 * Chooses the weights with which ConvolutionNode finds edges, either a line of five pixels in one
 * direction or a square of nine. In both kernels the weights add up to 0, so evenly coloured areas
 * cancel out and differences remain.
 */
#include "kyx_nodes/types/ConvolutionNode.h"

namespace HVKYXNodes {

/// Keeps edges that lie across one direction, or all of them.
class NodeEdgeDetection : public ConvolutionNode
{
public:
    static inline const NodeType m_descriptor{17, "operator.edgedetection",
                                              "b4bc225d-5bfc-4283-a815-0bada95eff01",
                                              "Edge Detection", make<NodeEdgeDetection>};

    explicit NodeEdgeDetection(int uid)
        : ConvolutionNode(m_descriptor, uid)
    {
        addFloat("factor", "Relief:", &m_factor, {0, 1, 1});
        addFloat("bias", "Main Tone:", &m_bias, {0, 255, 0});
        addList("direction", "Direction:", &m_direction,
                {{HORIZONTAL, "Horizontal"},
                 {VERTICAL, "Vertical"},
                 {DIAGONAL, "Diagonal"},
                 {ALL, "All Directions"}});
        setHelp("The node detects edges in the image and removes all other datails.");
    }

    // The taps serve one run only; kernel builds a new list at each call.
    void onFilterStop(HVUtils::StatusObserver*) override { m_taps.clear(); }

protected:
    Kernel kernel() const override
    {
        if (m_direction == ALL) return kernelOf({-1, -1, -1, -1, 8, -1, -1, -1, -1});
        // The sum is -1 - 2 + 6 - 2 - 1 = 0. A change to one weight has to be balanced by the
        // others, or flat areas no longer cancel out.
        constexpr std::array<float, 5> LINE{-1, -2, 6, -2, -1};
        Kernel taps;
        // A horizontal line varies the first offset, a vertical one the second and a diagonal one
        // both, from (-2, -2) to (2, 2).
        for (int i = -2; i <= 2; ++i)
            taps.push_back(
                {m_direction == VERTICAL ? 0 : i, m_direction == HORIZONTAL ? 0 : i, LINE[i + 2]});
        return taps;
    }

private:
    // The list stores these values in m_direction, whose initial 0 means HORIZONTAL.
    enum Direction { HORIZONTAL, VERTICAL, DIAGONAL, ALL };

    int m_direction = 0;
};

} // namespace HVKYXNodes
