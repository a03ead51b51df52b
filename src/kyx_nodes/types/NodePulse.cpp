/*
 * Generates a wave that jumps between two levels. WaveNode supplies the axis, frequency, phase and
 * levels, and valueAt() picks the level by comparing the position within a period with the duty
 * cycle.
 */
#include "kyx_nodes/types/WaveNode.h"

namespace HVKYXNodes {

/// Stripes with hard edges.
class NodePulse : public WaveNode
{
public:
    static inline const NodeType m_descriptor{7, "generator.pulse",
                                              "01e18908-537d-4f5f-95a2-d6ef649def8c", "Pulse Wave",
                                              make<NodePulse>};

    explicit NodePulse(int uid)
        : WaveNode(m_descriptor, uid, 1)
    {
        addGroupBox("generalBox", "General");
        addAxisAndFrequency();
        addFloat("duty", "Duty Cycle:", &m_duty, {0.01f, 1, 0.5f}, ENABLED);
        addPhase();
        addLevels();
        setHelp("The node generates a 1D or 3D pulse wave along the specified axis. The wave "
                "switches between <b>Zero</b> and <b>One</b> levels with pulse duration defined by "
                "<b>Duty Cycle</b>. Pulse positions maybe adjusted using <b>Phase</b> parameter.",
                {articleLink("Pulse wave", "Pulse_wave")});
        // Comes last, when the parameters above have been added; the null pointer names no single
        // one as changed.
        paramChanged(nullptr);
    }

protected:
    unsigned char valueAt(float argument) const override
    {
        // The limit itself still belongs to the first part: at a duty of 0.5 a position of 0.5
        // gives m_one and 0.51 gives m_zero.
        return toByte(partOfPeriod(argument) <= m_duty ? m_one : m_zero);
    }

private:
    float m_duty = 0;
};

} // namespace HVKYXNodes
