#pragma once

#include "kyx_nodes/types/ColourPairNode.h"

namespace HVKYXNodes {

/// A value as a multiple of a step. `ROUND` tells how many steps it is.
template <int (*ROUND)(int, int)>
int posterizedChannel(int value, int granularity)
{
    const int step = std::max(1, granularity);
    return std::min(255, ROUND(value, step) * step);
}

/// Moves each channel to a multiple of a step, which a second colour gives.
template <int (*ROUND)(int, int)>
class PosterizeNode : public ColourPairNode<posterizedChannel<ROUND>>
{
protected:
    PosterizeNode(const NodeType& type, int uid, const char* help)
        : ColourPairNode<posterizedChannel<ROUND>>(
              type, uid, {"source", "Source", "Source:", linearGrey(128), true},
              {"granularity", "Granularity", "Granularity:", linearGrey(64), true})
    {
        this->addOutput("rgb", Colour);
        this->setHelp(help, {articleLink("Posterization", "Posterization"),
                             articleLink("Rounding", "Rounding#Rounding_to_integer")});
    }
};

} // namespace HVKYXNodes
