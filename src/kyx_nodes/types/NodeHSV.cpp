/*
 * Shifts a colour input in HSV space and, apart from it, a grey alpha input by constant amounts.
 * getSample serves the alpha and getSample3 the colours, and neither result affects the other.
 * Sums that leave their range are held at its ends.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Adds to hue, saturation and value. The hue stops at its ends; greys count as hue -1, so they
/// turn reddish when they gain saturation.
class NodeHSV : public Base1D3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        19, "operator.hsv", "0439d18f-779c-4657-9434-6fc51db08b8d", "HSV", make<NodeHSV>};

    explicit NodeHSV(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out rgb", Colour);
        addOutput("out alpha", Grey);
        addGroupBox();
        addInt("Hue", "Hue:", &m_hue, {-359, 359, 0});
        addInt("Saturation", "Saturation:", &m_saturation, {-255, 255, 0});
        addInt("Value", "Value:", &m_value, {-255, 255, 0});
        addInt("Alpha", "Alpha:", &m_alpha, {-255, 255, 255});
        setHelp("The node adjusts image colors in terms of HSV color space.");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // An offset of 255 raises every alpha sample to 255, an offset of 0 passes the input on
        // unchanged, and an offset of -255 empties it. The 128 stands for a missing input.
        return static_cast<unsigned char>(m_inAlpha ? clampByte(m_inAlpha.at(point) + m_alpha)
                                                    : 128);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        return m_inRgb ? shifted(m_inRgb.at(point)) : 0x808080;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_inRgb) return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return shifted(c); }, m_inRgb);
    }

private:
    unsigned int shifted(unsigned int colour) const
    {
        const HsvColor hsv = toHsv(colour);
        // Nothing wraps around: a hue of 350 plus 20 stays at 359 and does not become 10, and a
        // saturation of 200 plus 100 ends at 255. The lower limit also lifts a grey's -1 to a
        // valid hue.
        return fromHsv({std::clamp(hsv.hue + m_hue, 0, 359),
                        clampByte(hsv.saturation + m_saturation), clampByte(hsv.value + m_value)});
    }

    Input3D m_inRgb{this, "rgb"};
    Input1D m_inAlpha{this, "alpha"};
    int m_hue = 0;
    int m_saturation = 0;
    int m_value = 0;
    int m_alpha = 0;
};

} // namespace HVKYXNodes
