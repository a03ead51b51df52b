#include "nodes/hvn_cyclesearch.h"

#include "nodes/hvn_nodegraph.h"

#include <atomic>

namespace HVNodes {

/// What one direction of the search has yet to look at. Places that it has seen bear its mark.
class CycleSearch::Side
{
public:
    using Neighbours = void (*)(const Place&, Places*);

    Side(const Place& start, quint64 mark, Neighbours neighbours)
        : m_mark(mark)
        , m_neighbours(neighbours)
    {
        start.node->m_marks[start.entry] = mark;
        m_open.push_back(start);
    }

    bool hasEnded() const { return m_open.empty(); }
    std::size_t work() const { return m_work; }

    /// Returns whether this step reached a place that the other side has seen.
    bool step(quint64 otherMark)
    {
        const Place place = m_open.back();
        m_open.pop_back();
        m_next.clear();
        m_neighbours(place, &m_next);
        m_work += m_next.size() + 1;
        for (const Place& next : m_next) {
            quint64& mark = next.node->m_marks[next.entry];
            if (mark == otherMark) return true;
            if (mark == m_mark) continue;
            mark = m_mark;
            m_open.push_back(next);
        }
        return false;
    }

private:
    quint64 m_mark;
    Neighbours m_neighbours;
    Places m_open;
    Places m_next;
    std::size_t m_work = 0;
};

bool CycleSearch::closesCycle(const Node* output, const Node* input)
{
    if (output == input) return true;
    static std::atomic<quint64> lastMark{0};
    const quint64 up = lastMark += 2;
    const quint64 down = up - 1;
    Side upstream({output, false}, up, appendFeeders);
    Side downstream(entryOf(input), down, appendReaders);
    while (!upstream.hasEnded() && !downstream.hasEnded()) {
        const bool goesUp = upstream.work() <= downstream.work();
        if (goesUp ? upstream.step(down) : downstream.step(up)) return true;
    }
    return false;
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
