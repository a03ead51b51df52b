#pragma once

#include "graphui/HVTemplate.h"
#include "kyx_nodes/hvkn_nodegraph.h"

class HVNGObject;

/// A graph filter from a file: what the file says about it, and its graph. The settings that the
/// user makes stay in the graph.
class GraphFilter
{
public:
    /// From an installed file, which names the filter; its graph lies inside another one. Null when
    /// it can't be run.
    static std::shared_ptr<GraphFilter> fromTemplate(const QString& path);
    /// From a project file, whose own graph runs. It keeps what graph editors noted in it. Null
    /// when it can't be run.
    static std::shared_ptr<GraphFilter> fromProject(const QString& path);
    ~GraphFilter();
    Q_DISABLE_COPY_MOVE(GraphFilter)

    const HVTemplate& info() const { return m_info; }
    /// The graph that runs.
    HVKYXNodes::KYXNodeGraph* graph() const;
    /// The part of a layer that the filter is for: the picture on it, so that what lies along edges
    /// or in corners follows the picture's. All of it when the filter changes what is clear.
    QRect areaOf(const QImage& layer) const;
    /// Stands for the graph in the interface.
    HVNGObject* object() const { return m_object.get(); }

private:
    explicit GraphFilter(const QString& path);

    HVTemplate m_info;
    HVKYXNodes::KYXNodeGraph m_graph;
    std::unique_ptr<HVNGObject> m_object;
};
