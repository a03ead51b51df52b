/*
 * Adds constant amounts to the hue, saturation and luma of a colour input, and to a separate grey
 * alpha input. Colours are handled as fractions from 0 to 1 in shifted, which serves single
 * samples and rows alike; alpha stays in whole steps from 0 to 255.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Adds to hue, saturation and luma. The hue stops at red on both ends.
class NodeHSY : public Base1D3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        31, "operator.hsy", "4fec0da3-06f4-428f-96ca-60c0dc9620eb", "HSY", make<NodeHSY>};

    explicit NodeHSY(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addTerminal("out rgb", 0, Colour);
        addTerminal("out alpha", 0, Grey);
        addGroupBox();
        // Either end of this range amounts to a whole turn, 360 / 360 = 1, which is enough to push
        // any hue to one of its ends.
        addInt("Hue", "Hue:", &m_hue, {-360, 360, 0});
        addFloat("Saturation", "Saturation:", &m_saturation, {-1, 1, 0});
        addFloat("Brightness", "Brightness:", &m_luma, {-1, 1, 0});
        addInt("Alpha", "Alpha:", &m_alpha, {-255, 255, 255});
        setHelp("Allows to adjust colors in image in HSY color model. Each value of settings will "
                "be added to corresponding value of channel in HSY color model");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // The sum can reach from -255 to 510, so it has to be clamped before the cast, which would
        // otherwise wrap it.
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
        const HSYColor hsy(colour);
        // Holds a sum at the ends and does not wrap it: a hue of 0.9 plus 60 / 360 is about 1.07
        // and becomes 1, not 0.07.
        const auto sum = [](double a, double b) { return std::clamp(a + b, 0.0, 1.0); };
        // The hue setting is in degrees and has to be divided by 360.0; an integer division would
        // give 0 for all but the two extreme settings. The mask at the end removes the top eight
        // bits, so that only the three colour channels remain in the sample.
        return HSYColor::fromHSYNormalizedToOne(sum(hsy.hueF(), m_hue / 360.0),
                                                sum(hsy.saturationF(), double(m_saturation)),
                                                sum(hsy.brightnessF(), double(m_luma))) &
               0xFFFFFF;
    }

    Input3D m_inRgb{this, "rgb"};
    Input1D m_inAlpha{this, "alpha"};
    int m_hue = 0;
    float m_saturation = 0;
    float m_luma = 0;
    int m_alpha = 0;
};

} // namespace HVKYXNodes
