#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// An input and the parameter whose colour stands in for it.
struct ColourInput
{
    const char* name;
    const char* parameter;
    const char* text;
    HVUtils::Color initial;
    bool keepsEditor = false; ///< enabled also while something is connected
};

/// Combines two colours channel by channel.
template <int (*COMBINE)(int, int)>
class ColourPairNode : public Base3DGeneratorNode
{
public:
    unsigned int getSample3(const QPoint& point) const override
    {
        return combined(m_first.at(point), m_second.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        mapRow(start, count, row, combined, m_first, m_second);
    }

protected:
    ColourPairNode(const NodeType& type, int uid, const ColourInput& first,
                   const ColourInput& second)
        : Base3DGeneratorNode(type, uid)
        , m_first(this, first.name)
        , m_second(this, second.name)
    {
        addGroupBox();
        addStandIn(&m_first, first);
        addStandIn(&m_second, second);
    }

    void addStandIn(Input3D* input, const ColourInput& about)
    {
        input->setStandIn(addColor(about.parameter, about.text, about.initial), about.keepsEditor);
    }
    static unsigned int combined(unsigned int first, unsigned int second)
    {
        return mapChannels(COMBINE, first, second);
    }

    Input3D m_first;
    Input3D m_second;
};

} // namespace HVKYXNodes
