#include "kyx_nodes/types/WaveNode.h"

namespace HVKYXNodes {

/// A wave that rises in a straight line to its peak and falls back. With the peak at the start
/// there is one black pixel where each wave begins.
class NodeTriangle : public WaveNode
{
public:
    static inline const NodeType m_descriptor{8, "generator.triangle",
                                              "01944473-ad13-4fbc-9ff0-26d539cdf93e",
                                              "Triangle Wave", make<NodeTriangle>};

    explicit NodeTriangle(int uid)
        : WaveNode(m_descriptor, uid, 1)
    {
        addGroupBox("generalBox", "General");
        addAxisAndFrequency();
        addFloat("peak", "Peak At:", &m_peak, {0, 1, 0.5f}, ENABLED);
        addPhase();
        addLevels();
        setHelp("The node generates 1D and 3D triangle/sawtooth waves along the specified axis.<br>"
                "<b>Frequency</b> parameter specifies the spatial scale and <b>Peak At</b> defines "
                "the position of the wave peak within a period of oscillation. Setting <b>Peak "
                "At</b> to 1 will yield &quot;classical&quot; sawtooth wave and 0.5 will produce a "
                "symmetrical triangle wave.",
                {articleLink("Triangle wave", "Triangle_wave"),
                 articleLink("Sawtooth wave", "Sawtooth_wave")});
        paramChanged(nullptr);
    }

    void paramChanged(HVUtils::Parameter* parameter) override
    {
        // Endless at the ends of the range; toByte() takes what comes of it.
        m_rise = (m_one - m_zero) / m_peak;
        m_fall = (m_zero - m_one) / (1 - m_peak);
        WaveNode::paramChanged(parameter);
    }

protected:
    unsigned char valueAt(float argument) const override
    {
        const float part = partOfPeriod(argument);
        return toByte(part > m_peak ? (part - m_peak) * m_fall + m_one : part * m_rise + m_zero);
    }

private:
    float m_peak = 0;
    float m_rise = 0;
    float m_fall = 0;
};

} // namespace HVKYXNodes
