#pragma once

#include "kyx_nodes/hvkn_input.h"

#include <QHash>
#include <QSize>

namespace HVKYXNodes {

/// While it lives, nodes don't compute pixels again that somebody asked for before. What feeds
/// several inputs remembers its last samples in every thread, or a chain of nodes that split and
/// join would double its work at each of them. What is read at neighbouring pixels remembers the
/// whole image.
///
/// It covers the given nodes and all that feed them. There may be one at a time for a graph.
class SampleRoutes
{
public:
    /// Without `remembers` it only counts the levels.
    SampleRoutes(const QList<const KYXNode*>& nodes, const QSize& image, bool remembers);
    ~SampleRoutes();
    SampleRoutes(const SampleRoutes&) = delete;
    SampleRoutes& operator=(const SampleRoutes&) = delete;

    /// How many nodes the longest way through the graph has, those inside of sub-graphs too. Each
    /// takes its part of the stack.
    int levels() const { return m_levels; }

private:
    template <class Generator>
    void makeDetours();
    void collect(const KYXNode* node);

    QHash<const KYXNode*, int> m_nodes; ///< with their levels
    int m_levels = 0;
    QSize m_image;
    qint64 m_freeMemory; ///< for whole images
    std::vector<std::unique_ptr<Base1DGenerator>> m_detours1D;
    std::vector<std::unique_ptr<Base3DGenerator>> m_detours3D;
};

} // namespace HVKYXNodes
