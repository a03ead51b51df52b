/*
 * Converts four grey inputs into one RGB colour by way of fromCmyk. The single-sample and the row
 * function each ask isFed first, so the case without inputs never reaches the conversion.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// A colour of the four printing inks. What is missing counts as 0, but without any input the node
/// gives black like other joins.
class NodeJoinCMYKtoRGB : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{25, "operator.joinCMYKtoRGB",
                                              "eb98f359-9b00-4f32-a3f1-bbbfd9bdd9db",
                                              "Join CMYK to RGB", make<NodeJoinCMYKtoRGB>};

    explicit NodeJoinCMYKtoRGB(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addTerminal("rgb", 0, Colour);
        setHelp("The node combines up to four 1D inputs (C,M,Y,K) to 3D output (RGB color)");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        // Four inks at 0 mean blank paper, which is white in CMYK, so black has to be returned
        // before the conversion.
        if (!isFed()) return 0;
        return joined(m_cyan.at(point), m_magenta.at(point), m_yellow.at(point), m_black.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // Needed for the same reason: mapRow would run the conversion on four zeros.
        if (!isFed()) return Base3DGenerator::getRow3(start, count, row);
        mapRow(start, count, row, joined, m_cyan, m_magenta, m_yellow, m_black);
    }

private:
    // One connected ink is enough; black alone, for instance, gives a grey picture.
    bool isFed() const { return m_cyan || m_magenta || m_yellow || m_black; }
    static unsigned int joined(int cyan, int magenta, int yellow, int black)
    {
        return fromCmyk({cyan, magenta, yellow, black});
    }

    Input1D m_cyan{this, "c", 0};
    Input1D m_magenta{this, "m", 0};
    Input1D m_yellow{this, "y", 0};
    Input1D m_black{this, "k", 0};
};

} // namespace HVKYXNodes
