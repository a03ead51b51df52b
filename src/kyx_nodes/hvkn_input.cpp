#include "kyx_nodes/hvkn_input.h"

#include "kyx_nodes/hvkn_algorithms.h"

namespace HVKYXNodes {

NodeInput::NodeInput(KYXNode* node, KYXTerminal* terminal)
    : m_node(node)
    , m_terminal(terminal)
{
    node->m_inputs.append(this);
}

NodeInput::~NodeInput()
{
    m_node->m_inputs.removeOne(this);
}

void NodeInput::enableEditor(bool enable) const
{
    if (!m_editor) return;
    if (enable)
        m_editor->setDisplayFlagOne(HVUtils::ParamEnabled);
    else
        m_editor->setDisplayFlagZero(HVUtils::ParamEnabled);
}

void standInOf(const HVUtils::Parameter* parameter, unsigned int* sample)
{
    const HVUtils::ColorParameter* color = *parameter;
    if (color) *sample = encodeColor(color->value());
}

void standInOf(const HVUtils::Parameter* parameter, unsigned char* sample)
{
    const HVUtils::NumGroupParameter<int>* number = *parameter;
    if (number) *sample = static_cast<unsigned char>(number->value(0));
}

/// A generator is a node or one of a node's outputs.
template <class Generator>
const KYXNode* Input<Generator>::feeder() const
{
    if (const auto* node = dynamic_cast<const KYXNode*>(m_generator)) return node;
    const auto* output = dynamic_cast<const KYXTerminal*>(m_generator);
    return output ? dynamic_cast<const KYXNode*>(output->hostNode()) : nullptr;
}

template class Input<Base1DGenerator>;
template class Input<Base3DGenerator>;

} // namespace HVKYXNodes
