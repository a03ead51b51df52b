/*
 * Offers two ways to the same curve: a table for constant settings, and a direct calculation for
 * each pixel once black, white or gamma comes from an input. getSample3 chooses between them,
 * while getRow3 handles only the table case itself. The table reflects the settings as they were
 * at the last onFilterStart, so that has to run after a change and before samples are taken.
 */
#include "hv_utils/hvu_colormath.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Stretches every channel from a black and a white point and bends it by a gamma. Each of the
/// three may come from an input, for every pixel.
class NodeLevels : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        21, "operator.levels", "262aed10-f3a4-4e4a-b535-de2ed9d10c3d", "Levels", make<NodeLevels>};

    explicit NodeLevels(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out", Either);
        addGroupBox();
        // Black stops at 254 and white starts at 1, so paramChanged can always move the other one
        // by a step: black at 254 leads to white at 255, and white at 1 to black at 0.
        m_blackEditor = addInt("Black point", "Black Level:", &m_black, {0, 254, 0});
        m_whiteEditor = addInt("White point", "White Level:", &m_white, {1, 255, 255});
        m_inBlack.setEditor(m_blackEditor);
        m_inWhite.setEditor(m_whiteEditor);
        m_inGamma.setEditor(addInt("Gamma", "Gamma:", &m_gamma, {-100, 100, 0}));
        setHelp("The node performs image color curve correction by means of dynamic range "
                "compression and gamma adjustment.<br>Pixels darker than <b>Black Level</b> become "
                "black, and pixels brighter than <b>White Level</b> become white. Pixels having "
                "brightness between those two are scaled to fit the new range and then gamma "
                "corrected.");
        // Fills the table for the full range and a gamma of 0, so that lookups find defined values
        // even before the first onFilterStart.
        initGammaLUT(255, 0, 0, m_lut);
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        initGammaLUT(std::max(m_black, m_white), std::min(m_black, m_white), m_gamma, m_lut);
        return 0;
    }

    /// Keeps black below white.
    void paramChanged(HVUtils::Parameter* parameter) override
    {
        // Equal points count as out of order too, because they would leave no range to stretch.
        if (!parameter || m_black < m_white) return;
        // The point that was just changed stays and the other gives way: raising black to 120
        // while white is at 100 sets white to 121.
        if (parameter == m_blackEditor)
            m_whiteEditor->setValue(m_black + 1, 0);
        else if (parameter == m_whiteEditor)
            m_blackEditor->setValue(m_white - 1, 0);
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        if (!m_source) return 0x808080;
        const unsigned int colour = m_source.at(point);
        // The table is built from one set of values, so it serves only while none of the three
        // varies from pixel to pixel.
        if (!m_inBlack && !m_inWhite && !m_inGamma) return looked(colour);
        // Inputs and settings can be mixed; each missing input is replaced by its own setting.
        const int white = m_inWhite ? m_inWhite.at(point) : m_white;
        const int black = m_inBlack ? m_inBlack.at(point) : m_black;
        return computed(colour, white, black, m_inGamma ? m_inGamma.at(point) : m_gamma);
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // mapRow with the table covers the constant case only; the rest, a missing source
        // included, goes to the base class.
        if (!m_source || m_inBlack || m_inWhite || m_inGamma)
            return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return looked(c); }, m_source);
    }

private:
    unsigned int looked(unsigned int colour) const
    {
        return mapChannels([this](int channel) { return m_lut.table[channel]; }, colour);
    }
    /// The same curve; a channel may differ from the table's by 1.
    static unsigned int computed(unsigned int colour, int white, int black, int gamma)
    {
        // Values from inputs bypass paramChanged and may cross at some pixels. They are then
        // swapped: black at 180 and white at 60 stretch the range from 60 to 180.
        const unsigned int stretched =
            linearCorrection(colour, std::max(white, black), std::min(white, black));
        const double power = gammaPower(gamma);
        const auto bend = [power](int channel) {
            // The channel is brought to 0 to 1 for the power and back afterwards. With a power of
            // 0.5, a channel of 64 becomes about 0.501, roughly half of full brightness, while 0
            // and 255 stay where they are.
            return HVUtils::toChannel8(std::pow(channel / 255.0, power));
        };
        return mapChannels(bend, stretched);
    }

    Input3D m_source{this, addTerminal("source", Either, 0)};
    Input1D m_inBlack{this, "black point"};
    Input1D m_inWhite{this, "white point"};
    Input1D m_inGamma{this, "gamma"};
    int m_black = 0;
    int m_white = 0;
    int m_gamma = 0;
    HVUtils::NumGroupParameter<int>* m_blackEditor = nullptr;
    HVUtils::NumGroupParameter<int>* m_whiteEditor = nullptr;
    GammaLUT m_lut;
};

} // namespace HVKYXNodes
