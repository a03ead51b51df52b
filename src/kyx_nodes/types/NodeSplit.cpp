/*
 * Splits a colour into its channels. The three outputs share the input m_rgb, and each has its own
 * channel function as a template argument.
 */
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Red, green and blue as three greys. Asked itself it gives red.
class NodeSplit : public Base1DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        12, "operator.split", "01b8e9be-d98c-4800-a85b-c263dc5d0914", "Split", make<NodeSplit>};

    explicit NodeSplit(int uid)
        : Base1DGeneratorNode(m_descriptor, uid)
    {
        addTerminal(new ChannelOutput<qRed>(this, "r", m_rgb, 128));
        addTerminal(new ChannelOutput<qGreen>(this, "g", m_rgb, 128));
        addTerminal(new ChannelOutput<qBlue>(this, "b", m_rgb, 128));
        setHelp("The node splits 3D input into three 1D outputs.");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // The same channel as the "r" output, for callers that ask the node and not one of its
        // outputs.
        return static_cast<unsigned char>(qRed(m_rgb.at(point)));
    }

private:
    Input3D m_rgb{this, "rgb", 0};
};

} // namespace HVKYXNodes
