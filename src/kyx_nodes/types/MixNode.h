#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Two colours to make one of, and two greys beside them.
class MixNode : public Base1D3DGeneratorNode
{
protected:
    /// `weightName` is that of an input between the colours and the greys, if any.
    MixNode(const NodeType& type, int uid, const char* weightName)
        : Base1D3DGeneratorNode(type, uid)
        , m_weightInput(this, weightName ? addTerminal(weightName, Grey, 0) : nullptr)
    {
        addOutput("out", Colour);
        addOutput("out 1d", Grey);
    }

    /// Adds what stands in for inputs that nothing feeds.
    void addDefaults()
    {
        addGroupBox("defaultsBox", "Defaults");
        m_rgb1.setStandIn(addColor("defColor1", "Color1:", linearGrey(128), ENABLED));
        m_rgb2.setStandIn(addColor("defColor2", "Color2:", linearGrey(128), ENABLED));
        m_grey1.setStandIn(addInt("defValue1", "Value1:", &m_value1, {0, 255, 128}, ENABLED));
        m_grey2.setStandIn(addInt("defValue2", "Value2:", &m_value2, {0, 255, 128}, ENABLED));
    }

    Input3D m_rgb1{this, "in1"};
    Input3D m_rgb2{this, "in2"};
    Input1D m_weightInput;
    Input1D m_grey1{this, "in1 1d"};
    Input1D m_grey2{this, "in2 1d"};

private:
    int m_value1 = 0;
    int m_value2 = 0;
};

} // namespace HVKYXNodes
