#include "kyx_nodes/types/MixNode.h"

namespace HVKYXNodes {

/// Calculates with two inputs.
class NodeArithmeticMix : public MixNode
{
public:
    static inline const NodeType m_descriptor{10, "operator.arithmix",
                                              "01935383-fb71-48e3-94e5-33277f71d160",
                                              "Arithmetic Mix", make<NodeArithmeticMix>};

    explicit NodeArithmeticMix(int uid)
        : MixNode(m_descriptor, uid, nullptr)
    {
        addGroupBox();
        addList("mode", "Mode:", &m_mode,
                {{0, "Addition"},
                 {1, "Subtraction"},
                 {2, "Difference"},
                 {3, "Multiplication"},
                 {4, "Division"},
                 {5, "Average"},
                 {6, "Min"},
                 {7, "Max"}},
                0, ENABLED);
        addDefaults();
        setHelp(
            "The node combines two 1D or 3D inputs using one of elementary arithmetic "
            "operations or average or picking maximum or minimum values. If an input terminal "
            "is not connected, corresponding <b>Defaults</b>' <b>ValueX</b> or <b>ColorX</b> is "
            "taken depending on whether the node is in 1D or 3D mode.");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return static_cast<unsigned char>(combined(m_mode, m_grey1.at(point), m_grey2.at(point)));
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        const auto combine = [mode = m_mode](int a, int b) {
            return static_cast<unsigned char>(combined(mode, a, b));
        };
        mapRow(start, count, row, combine, m_grey1, m_grey2);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        return combined3(m_mode, m_rgb1.at(point), m_rgb2.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        const auto combine = [mode = m_mode](unsigned int a, unsigned int b) {
            return combined3(mode, a, b);
        };
        mapRow(start, count, row, combine, m_rgb1, m_rgb2);
    }

private:
    static int combined(int mode, int a, int b)
    {
        switch (mode) {
        case 1:
            return std::max(0, a - b);
        case 2:
            return std::abs(a - b);
        case 3:
            return std::min(255, a * b / 128);
        case 4:
            return std::min(255, a * 128 / (b + 1));
        case 5:
            return (a + b + 1) / 2;
        case 6:
            return std::min(a, b);
        case 7:
            return std::max(a, b);
        default:
            return std::min(255, a + b);
        }
    }
    static unsigned int combined3(int mode, unsigned int a, unsigned int b)
    {
        return mapChannels([mode](int c1, int c2) { return combined(mode, c1, c2); }, a, b);
    }

    int m_mode = 0;
};

} // namespace HVKYXNodes
