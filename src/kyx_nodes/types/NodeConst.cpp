/*
 * Gives the same grey or the same colour for every point. The grey is read straight from its
 * parameter, while the colour is encoded once per parameter change and kept, so that sampling
 * merely returns it.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// One value or one colour everywhere.
class NodeConst : public BaseGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        5, "generator.const", "011dbb7e-5306-409f-931e-706c1ce64824", "Const", make<NodeConst>};

    explicit NodeConst(int uid)
        : BaseGeneratorNode(m_descriptor, uid, nullptr)
    {
        addGroupBox("generalBox", "General");
        m_valueEditor = addInt("value1d", "Value:", &m_value, {0, 255, 128}, ENABLED);
        m_colorEditor = addColor("value3d", "Color:", linearGrey(128), ENABLED);
        setHelp("The node outputs a 1D or 3D constant value.");
        // Encodes the initial colour without announcing a change. It has to follow addColor, which
        // sets the editor that paramChanged reads.
        paramChanged(nullptr);
    }

    bool isQuick() const override { return true; }
    unsigned char getSample(const QPoint&) const override
    {
        // The editor's range of 0 to 255 fits the byte.
        return static_cast<unsigned char>(m_value);
    }
    unsigned int getSample3(const QPoint&) const override { return m_color; }

    void paramChanged(HVUtils::Parameter* parameter) override
    {
        m_color = encodeColor(m_colorEditor->value());
        if (parameter) announceChange();
    }

protected:
    /// Only the value that somebody reads can be edited.
    void connectionsChanged() override
    {
        // The kinds are bit flags, so both editors can be enabled at once.
        enableEditor(m_valueEditor, offeredKinds() & Grey);
        enableEditor(m_colorEditor, offeredKinds() & Colour);
    }

private:
    int m_value = 0;
    unsigned int m_color = 0;
    HVUtils::Parameter* m_valueEditor;
    HVUtils::ColorParameter* m_colorEditor;
};

} // namespace HVKYXNodes
