/*
 * Packs up to three grey inputs into one colour and fills each missing channel from a fourth grey
 * input or from the colour setting. The setting is kept ready as a sample in m_color, so that it
 * need not be encoded for every pixel; paramChanged has to refresh it whenever the setting
 * changes.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// A colour of three greys. One more grey, or else a colour, fills in for those that are missing.
class NodeJoin : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        11, "operator.join", "01686572-6520-7769-6c6c-206265207469", "Join", make<NodeJoin>};

    explicit NodeJoin(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgb", Colour);
        addGroupBox();
        m_colorEditor = addColor("defColor", "Default Color:", linearGrey(128), ENABLED);
        setHelp("The node combines up to three 1D inputs to 3D output (RGB color).");
        // Fills m_color for the first time. It reads the colour editor, so it must come after
        // addColor.
        paramChanged(nullptr);
    }

    void paramChanged(HVUtils::Parameter*) override
    {
        m_color = encodeColor(m_colorEditor->value());
        announceChange();
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return joined(m_red.at(point), m_green.at(point), m_blue.at(point), m_grey.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        const auto join = [this](int red, int green, int blue, int grey) {
            return joined(red, green, blue, grey);
        };
        mapRow(start, count, row, join, m_red, m_green, m_blue, m_grey);
    }

protected:
    void connectionsChanged() override
    {
        // The colour matters only if a channel is missing and no grey input is there to fill it.
        enableEditor(m_colorEditor, !m_grey && !(m_red && m_green && m_blue));
    }

private:
    unsigned int joined(int red, int green, int blue, int grey) const
    {
        // A connected grey input takes precedence over the colour setting.
        const unsigned int others = m_grey ? greySample(static_cast<unsigned char>(grey)) : m_color;
        // With red at 200, grey at 50 and the other two missing, the result is (200, 50, 50). What
        // an unconnected input delivers is never used, because the connection is tested here.
        return toSample(m_red ? red : qRed(others), m_green ? green : qGreen(others),
                        m_blue ? blue : qBlue(others));
    }

    Input1D m_red{this, "r"};
    Input1D m_green{this, "g"};
    Input1D m_blue{this, "b"};
    Input1D m_grey{this, "gray"};
    HVUtils::ColorParameter* m_colorEditor = nullptr;
    unsigned int m_color = 0;
};

} // namespace HVKYXNodes
