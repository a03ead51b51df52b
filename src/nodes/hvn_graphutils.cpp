#include "nodes/hvn_graphutils.h"

#include "nodes/hvn_nodegraph.h"

namespace HVNodes {

namespace GraphUtils {

int connectNodes(Node* from, Node* to, bool force)
{
    const auto isFree = [force](const Terminal* terminal, unsigned int kinds) {
        return kinds && (force || terminal->numPeers() == 0 || (kinds & Terminal::MANY));
    };
    for (Terminal* output : from->terminals()) {
        if (!isFree(output, output->outputKinds())) continue;
        for (Terminal* input : to->terminals()) {
            if (isFree(input, input->inputKinds()) && (output->outputKinds() & input->inputKinds()))
                return output->connect(input);
        }
    }
    return -1;
}

int deleteNodeInFrontOf(Node* node, bool all)
{
    for (Node* feeder : node->getSubTree()) {
        if ((all || node->isConnectedTo(feeder)) && feeder->parentGraph())
            feeder->parentGraph()->removeNode(feeder);
    }
    return 0;
}

} // namespace GraphUtils

} // namespace HVNodes
