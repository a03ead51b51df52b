/*
 * Turns five whole-number settings into a gamma curve that can be drawn as a path or evaluated at
 * a position. Both calls build a new Gamma from the current settings, so there is no stored curve
 * to refresh when a setting changes.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_curves.h"

namespace HVKYXNodes {

/// A gamma curve. No other type takes curves yet, so it shows in the node's preview alone; what
/// feeds its inputs disables their settings and is not read.
class NodeGammaCurve : public KYXCurveNode, public BaseCurveGenerator
{
public:
    static inline const NodeType m_descriptor{38, "operator.gammacurve",
                                              "e8cd6000-5ae1-4588-bef5-b5be009a6db8", "GammaCurve",
                                              make<NodeGammaCurve>};

    explicit NodeGammaCurve(int uid)
        : KYXCurveNode(m_descriptor, uid)
    {
        // Stands where other nodes pass Grey or Colour, which gives the curve output a kind of its
        // own.
        constexpr unsigned int CURVE = 8;
        addTerminal("rgb", 0, CURVE | Many);
        addGroupBox();
        m_inGamma.setEditor(addInt("Gamma", "Gamma:", &m_gamma, {-100, 100, 0}));
        m_inStart.setEditor(addInt("Start", "Start:", &m_start, {0, 100, 0}));
        m_inEnd.setEditor(addInt("End", "End:", &m_end, {0, 100, 100}));
        m_inMinimum.setEditor(addInt("Minimum", "Minimum:", &m_minimum, {0, 100, 0}));
        m_inMaximum.setEditor(addInt("Maximum", "Maximum:", &m_maximum, {0, 100, 100}));
        setHelp("The node generates a curve for gamma correction.",
                {articleLink("Gamma Correction", "Gamma_correction")});
    }

    QPainterPath pathCurve() const override { return curve().path(); }
    double valueAt(double position) const override { return curve().valueAt(position); }
    // The node is its own generator, so the pointer is good only as long as the node lives.
    const BaseCurveGenerator* toBaseCurveGenerator() const override { return this; }

private:
    Gamma curve() const
    {
        // Four settings are percentages: a start of 25 becomes 0.25. Dividing by 100.0 and not by
        // 100 keeps the fraction, which integer division would cut to 0. Gamma has its own scale
        // and goes through gammaExpFrom.
        return {gammaExpFrom(m_gamma), m_start / 100.0, m_end / 100.0, m_minimum / 100.0,
                m_maximum / 100.0};
    }

    Input1D m_inGamma{this, "Gamma"};
    Input1D m_inStart{this, "Start"};
    Input1D m_inEnd{this, "End"};
    Input1D m_inMinimum{this, "Minimum"};
    Input1D m_inMaximum{this, "Maximum"};
    int m_gamma = 0;
    int m_start = 0;
    int m_end = 0;
    int m_minimum = 0;
    int m_maximum = 0;
};

} // namespace HVKYXNodes
