#include "nodes/hvn_cyclesearch.h"

#include "nodes/hvn_nodegraph.h"

#include <unordered_set>

namespace HVNodes {

/// What one direction of the search has found.
class CycleSearch::Side
{
public:
    using Neighbours = void (*)(const Place&, Places*);

    Side(const Place& start, const Place& goal, Neighbours neighbours)
        : m_goal(goal)
        , m_neighbours(neighbours)
    {
        add(start);
    }

    bool hasEnded() const { return m_open.empty(); }
    bool hasFound() const { return m_found; }
    std::size_t work() const { return m_work; }

    void step()
    {
        const Place place = m_open.back();
        m_open.pop_back();
        m_next.clear();
        m_neighbours(place, &m_next);
        m_work += m_next.size() + 1;
        for (const Place& next : m_next) add(next);
    }

private:
    void add(const Place& place)
    {
        if (place == m_goal) m_found = true;
        if (m_seen.insert(place).second) m_open.push_back(place);
    }

    Place m_goal;
    Neighbours m_neighbours;
    std::unordered_set<Place, PlaceHash> m_seen;
    Places m_open;
    Places m_next;
    std::size_t m_work = 0;
    bool m_found = false;
};

std::size_t CycleSearch::PlaceHash::operator()(const Place& place) const
{
    return std::hash<const Node*>()(place.node) * 2 + place.entry;
}

bool CycleSearch::closesCycle(const Node* output, const Node* input)
{
    const Place from{output, false};
    const Place to = entryOf(input);
    Side upstream(from, to, appendFeeders);
    Side downstream(to, from, appendReaders);
    while (!upstream.hasFound() && !downstream.hasFound()) {
        if (upstream.hasEnded() || downstream.hasEnded()) return false;
        (upstream.work() <= downstream.work() ? upstream : downstream).step();
    }
    return true;
}

CycleSearch::Place CycleSearch::entryOf(const Node* node)
{
    return {node, node->toNodeGraph() != nullptr};
}

void CycleSearch::appendFeeders(const Place& place, Places* places)
{
    const NodeGraph* graph = place.node->toNodeGraph();
    if (graph && !place.entry) {
        places->push_back({graph, true});
        for (const Node* node : graph->nodes()) places->push_back({node, false});
        return;
    }
    for (const Terminal* terminal : place.node->ownTerminals()) {
        if (!terminal->isInput()) continue;
        for (const Terminal* peer : terminal->peers()) places->push_back({peer->hostNode(), false});
    }
    if (place.node->parentGraph()) places->push_back({place.node->parentGraph(), true});
}

void CycleSearch::appendReaders(const Place& place, Places* places)
{
    if (place.entry) {
        places->push_back({place.node, false});
        for (const Node* node : place.node->toNodeGraph()->nodes())
            places->push_back(entryOf(node));
        return;
    }
    for (const Terminal* terminal : place.node->ownTerminals()) {
        if (!terminal->isOutput()) continue;
        for (const Terminal* peer : terminal->peers()) places->push_back(entryOf(peer->hostNode()));
    }
    if (place.node->parentGraph()) places->push_back({place.node->parentGraph(), false});
}

} // namespace HVNodes
