/*
 * Builds a colour from three grey inputs. Single samples and rows both go through joined, the one
 * place where the hue is brought to its own scale.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// A colour of hue, saturation and value. What is missing counts as 0.
class NodeJoinHSVtoRGB : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{23, "operator.joinHSVtoRGB",
                                              "283b1005-6df0-45eb-ba94-b31a525a3efc",
                                              "Join HSV to RGB", make<NodeJoinHSVtoRGB>};

    explicit NodeJoinHSVtoRGB(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addTerminal("rgb", 0, Colour);
        setHelp("The node combines up to three 1D inputs (H,S,V) to 3D output (RGB color)");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return joined(m_hue.at(point), m_saturation.at(point), m_value.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        mapRow(start, count, row, joined, m_hue, m_saturation, m_value);
    }

private:
    static unsigned int joined(unsigned char hue, int saturation, int value)
    {
        // A sample has only 256 steps, so the hue must be converted to the scale fromHsv works
        // with, whereas saturation and value are passed on as they are.
        return fromHsv({hueFromSample(hue), saturation, value});
    }

    Input1D m_hue{this, "h", 0};
    Input1D m_saturation{this, "s", 0};
    // In HSV a value of 0 is black, so without this input the picture is black whatever hue and
    // saturation say.
    Input1D m_value{this, "v", 0};
};

} // namespace HVKYXNodes
