#pragma once

#include "vector/Path.h"

#include <QHash>

#include <set>

namespace te_vector {

/// Sorts a list of curves into paths. Each curve goes to the first path that takes it; one pass
/// then joins paths with each other. Made once from one list, then read.
class Graph
{
public:
    void makePathes(const QList<Curve>& curves);
    void createPathes(const QList<Curve>& curves);
    void addNewPath(const Curve& curve);
    void joinPathes();
    const QList<Path>& pathes() const { return m_pathes; }

private:
    /// Which paths begin or end at a point, so that no curve is offered to every path.
    class Ends
    {
    public:
        void add(const Point* point, int path) { m_paths[point].insert(path); }
        void remove(const Point* point, int path);
        /// The lowest path at the point from `first` on, leaving out `except`; -1 for none.
        int next(const Point* point, int first, int except = -1) const;

    private:
        QHash<const Point*, std::set<int>> m_paths;
    };

    void enter(int path);
    void leave(int path);

    QList<Path> m_pathes;
    Ends m_starts;
    Ends m_ends;
};

} // namespace te_vector
