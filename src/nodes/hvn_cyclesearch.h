#pragma once

#include <vector>

namespace HVNodes {

class Node;

/// Tells whether a connection would close a cycle. It looks upstream from the output and downstream
/// from the input by turns and ends when one side does or both meet, so that long chains cost
/// nothing at their ends.
///
/// A graph with terminals of its own counts as two places: what enters it may reach every node
/// inside, and each of these may reach what leaves it.
class CycleSearch
{
public:
    static bool closesCycle(const Node* output, const Node* input);

private:
    struct Place
    {
        const Node* node;
        bool entry; ///< only for graphs
    };
    using Places = std::vector<Place>;
    class Side;

    static Place entryOf(const Node* node);
    static void appendFeeders(const Place& place, Places* places);
    static void appendReaders(const Place& place, Places* places);
};

} // namespace HVNodes
