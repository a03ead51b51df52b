/*
 * Chains curves into paths by the points they share, going from the end of one to the start of the
 * next. m_starts and m_ends record the path numbers under their outer points, and they must be
 * kept in step with m_pathes while paths grow. With A-B, C-D and B-C, the first two open paths 0
 * and 1, the third goes to path 0, and joinPathes() then adds path 1 to it.
 */
#include "vector/Graph.h"

namespace te_vector {

namespace {

/// The lower of two path numbers, -1 standing for none.
int lower(int a, int b)
{
    if (a < 0) return b;
    return b < 0 ? a : std::min(a, b);
}

} // namespace

void Graph::Ends::remove(const Point* point, int path)
{
    const auto found = m_paths.find(point);
    if (found == m_paths.end()) return;
    found->erase(path);
    if (found->empty()) m_paths.erase(found);
}

int Graph::Ends::next(const Point* point, int first, int except) const
{
    const auto found = m_paths.constFind(point);
    if (found == m_paths.constEnd()) return -1;
    auto path = found->lower_bound(first);
    // One step is enough, as a set holds each number once: from {2, 5, 7} with first 5 and except
    // 5 comes 7.
    if (path != found->end() && *path == except) ++path;
    return path == found->end() ? -1 : *path;
}

void Graph::enter(int path)
{
    m_starts.add(m_pathes.at(path).start(), path);
    m_ends.add(m_pathes.at(path).end(), path);
}

void Graph::leave(int path)
{
    m_starts.remove(m_pathes.at(path).start(), path);
    m_ends.remove(m_pathes.at(path).end(), path);
}

void Graph::makePathes(const QList<Curve>& curves)
{
    if (curves.isEmpty()) return;
    createPathes(curves);
    joinPathes();
}

void Graph::createPathes(const QList<Curve>& curves)
{
    for (const Curve& curve : curves) {
        const int path =
            lower(m_ends.next(curve.start().data(), 0), m_starts.next(curve.end().data(), 0));
        if (path < 0) {
            addNewPath(curve);
            continue;
        }
        // leave() finds the entries by the path's present ends, so it has to run before tryAdd()
        // changes them.
        leave(path);
        m_pathes[path].tryAdd(curve);
        enter(path);
    }
}

void Graph::addNewPath(const Curve& curve)
{
    Path path;
    path.addAtEnd(curve);
    m_pathes.append(path);
    enter(int(m_pathes.size()) - 1);
}

void Graph::joinPathes()
{
    std::vector<bool> merged(m_pathes.size());
    for (int i = 0; i < m_pathes.size(); ++i) {
        if (merged[i]) continue;
        for (int j = 0;;) {
            // Leaving out i keeps a closed path from being joined to itself. The search only moves
            // upwards from the last path taken.
            j = lower(m_starts.next(m_pathes.at(i).end(), j, i),
                      m_ends.next(m_pathes.at(i).start(), j, i));
            if (j < 0) break;
            leave(i);
            leave(j);
            m_pathes[i].tryAdd(m_pathes.at(j));
            enter(i);
            merged[j] = true;
            ++j;
        }
    }

    QList<Path> rest;
    for (int i = 0; i < m_pathes.size(); ++i)
        if (!merged[i]) rest.append(m_pathes.at(i));
    // Dropping merged paths shifts the numbers of those behind them, while m_starts and m_ends
    // keep the old ones, so this has to be the last step.
    m_pathes = rest;
}

} // namespace te_vector
