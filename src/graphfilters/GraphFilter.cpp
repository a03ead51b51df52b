#include "graphfilters/GraphFilter.h"

#include "graphui/HVNGObject.h"
#include "hv_utils/AutoCrop.h"

#include <QDomElement>
#include <QFileInfo>

using namespace HVNodes;

/// Keeps the notes of graph editors with the node, or with the graph that begins.
static void xmlLoadCallback(NodeGraph* graph, Node* node, const QDomElement& element, void*)
{
    static constexpr const char* NOTES[] = {"posX",
                                            "objectEditor_posX",
                                            "posY",
                                            "objectEditor_posY",
                                            "hasCustomNodeColor",
                                            "customNodeColor",
                                            "basedOnTemplateUuid",
                                            "previewIsExpanded",
                                            "terminalsAreExpanded",
                                            "KYXScriptNodeUuid"};
    QMap<QString, QVariant>& data = (node ? node : graph)->paramContainer()->auxData();
    for (const char* note : NOTES)
        if (element.hasAttribute(note)) data.insert(note, element.attribute(note));
}

GraphFilter::GraphFilter(const QString& path)
    : m_info(path)
{
}

GraphFilter::~GraphFilter() = default;

std::shared_ptr<GraphFilter> GraphFilter::fromTemplate(const QString& path)
{
    std::shared_ptr<GraphFilter> filter(new GraphFilter(path));
    filter->m_info.loadNodeGraphFromFile(&filter->m_graph, true, false, true);
    if (!filter->m_info.isGraphLoaded) return nullptr;
    NodeGraph* inner = filter->m_graph.sortNodes()->toNodeGraph();
    filter->m_object = std::make_unique<HVNGObject>(inner ? inner : &filter->m_graph);
    filter->m_object->setTemplate(&filter->m_info, true);
    filter->m_info.objectInstance = filter->m_object.get();
    return filter;
}

std::shared_ptr<GraphFilter> GraphFilter::fromProject(const QString& path)
{
    std::shared_ptr<GraphFilter> filter(new GraphFilter(path));
    const NodeGraphLoadCallback notes(&filter->m_graph, xmlLoadCallback, nullptr);
    filter->m_info.loadNodeGraphFromFile(&filter->m_graph, false, false, true);
    if (filter->m_graph.nodes().isEmpty()) return nullptr;
    filter->m_info.name = QFileInfo(path).completeBaseName();
    filter->m_object = std::make_unique<HVNGObject>(&filter->m_graph);
    return filter;
}

HVKYXNodes::KYXNodeGraph* GraphFilter::graph() const
{
    return dynamic_cast<HVKYXNodes::KYXNodeGraph*>(m_object->graph());
}

QRect GraphFilter::areaOf(const QImage& layer) const
{
    const QRect picture = graph()->keepsAlpha() ? AutoCrop::boxOfPixels(layer, 0) : QRect();
    return picture.isNull() ? layer.rect() : picture;
}
