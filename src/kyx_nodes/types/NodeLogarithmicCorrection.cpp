/*
 * Recolours an image by converting each pixel to hue, saturation and lightness, replacing the
 * lightness with a scaled logarithm and converting back. Single pixels and whole rows go through
 * the same helper, so both give the same colours.
 */
#include "hv_utils/hvu_colormath.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Bends the lightness along a logarithm.
class NodeLogarithmicCorrection : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        50, "operator.logarithmicCorrection", "00ac9fc2-78dd-457a-8d1a-00d1b77c43fa",
        "Logarithmic Correction", make<NodeLogarithmicCorrection>};

    explicit NodeLogarithmicCorrection(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgbOut", Colour);
        addGroupBox();
        addInt("Filter Value", "Value:", &m_value, {1, 100, 10});
        setHelp("The node performs logarithmic image correction.");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return m_in ? corrected(m_in.at(point)) : 0x808080;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in) return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return corrected(c); }, m_in);
    }

private:
    unsigned int corrected(unsigned int colour) const
    {
        HVUtils::Hsl hsl = HVUtils::toHsl(HVUtils::fromQRgb(colour));
        // Adding one keeps the logarithm at 0 or above, so a lightness of 0 stays 0. At a value of
        // 10 the factor is 1 and full lightness drops to about 0.301; at 100 the factor is 10, and
        // lightness from about 0.26 up is cut off at 1.
        hsl.lightness = std::clamp(log(hsl.lightness + 1, 10) * (m_value / 10.0), 0.0, 1.0);
        return HVUtils::toQRgb(HVUtils::toRgb(hsl)) & 0xFFFFFF;
    }

    Input3D m_in{this, "rgbIn"};
    int m_value = 0;
};

} // namespace HVKYXNodes
