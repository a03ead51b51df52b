/*
 * Generates a cosine wave from an offset and an amplitude. The constructor passes 2 pi to
 * WaveNode, and valueAt() uses its argument directly as an angle in radians.
 */
#include "kyx_nodes/types/WaveNode.h"

namespace HVKYXNodes {

/// A sine wave that starts at its peak.
class NodeSine : public WaveNode
{
public:
    static inline const NodeType m_descriptor{
        6, "generator.sine", "015edfcd-90f5-4da2-8622-6be6071b41e0", "Sine Wave", make<NodeSine>};

    explicit NodeSine(int uid)
        : WaveNode(m_descriptor, uid, 6.2831855f)
    {
        addGroupBox("generalBox", "General");
        addFloat("amplitude", "Amplitude:", &m_amplitude, {0.01f, 3, 0.5f}, ENABLED);
        addFloat("offset", "Offset:", &m_offset, {-3, 3, 0.5f}, ENABLED);
        addAxisAndFrequency();
        addPhase();
        setHelp("The node generates a 1D or 3D sine wave along the specified axis.<br>"
                "<b>Frequency</b> parameter specifies the spatial scale and <b>Phase</b> is "
                "utilized to shift the wave.",
                {articleLink("Sine wave", "Sine_wave")});
        paramChanged(nullptr);
    }

protected:
    unsigned char valueAt(float argument) const override
    {
        // The defaults of 0.5 give 1 at angle 0 and 0 at pi. Larger amplitudes overshoot: 3 with
        // an offset of 0.5 runs from 3.5 down to -2.5, and toByte() gets such values as they are.
        return toByte(double(m_offset) + double(m_amplitude) * std::cos(double(argument)));
    }

private:
    float m_amplitude = 0;
    float m_offset = 0;
};

} // namespace HVKYXNodes
