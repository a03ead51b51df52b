/*
 * Shifts red, green, blue and alpha by constants from -255 to 255. Colour and alpha travel
 * separately: getSample3() and getRow3() read the rgb input and share shifted(), while getSample()
 * reads the alpha input alone.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Adds to each channel.
class NodeRGBA : public Base1D3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        18, "operator.rgba", "054b2fdc-02c0-42ed-abf7-9a782d18dfd7", "RGBA", make<NodeRGBA>};

    explicit NodeRGBA(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addTerminal("out rgb", 0, Colour);
        addTerminal("out alpha", 0, Grey);
        addGroupBox();
        addInt("Red", "Red:", &m_red, {-255, 255, 0});
        addInt("Green", "Green:", &m_green, {-255, 255, 0});
        addInt("Blue", "Blue:", &m_blue, {-255, 255, 0});
        addInt("Alpha", "Alpha:", &m_alpha, {-255, 255, 255});
        setHelp("Allows to adjust each channel in RGB color model");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // Without an alpha input the result is 255 whatever m_alpha holds. With one, the default
        // shift of 255 lifts every sample to 255, so the input shows only once the parameter is
        // lowered: 200 shifted by -50 gives 150.
        return static_cast<unsigned char>(m_inAlpha ? clampByte(m_inAlpha.at(point) + m_alpha)
                                                    : 255);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        return shifted(m_inRgb.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        mapRow(
            start, count, row, [this](unsigned int c) { return shifted(c); }, m_inRgb);
    }

private:
    unsigned int shifted(unsigned int colour) const
    {
        // The sums can lie anywhere from -255 to 510 and are passed on unclamped, unlike alpha in
        // getSample().
        return toSample(qRed(colour) + m_red, qGreen(colour) + m_green, qBlue(colour) + m_blue);
    }

    Input3D m_inRgb{this, "rgb", 0x000000};
    Input1D m_inAlpha{this, "alpha"};
    int m_red = 0;
    int m_green = 0;
    int m_blue = 0;
    int m_alpha = 0;
};

} // namespace HVKYXNodes
