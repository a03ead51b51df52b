/*
 * Holds the parameters of nodes and graphs and writes their sections. For a graph it also keeps
 * the list of key frames, sorted and without duplicates. A frame operation checks the frame,
 * changes the graph's own state and calls the graph, which passes it to the containers of its
 * nodes; a sub-graph's container repeats this one level down.
 */
#include "nodes/hvn_nodeparams.h"

#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_xml.h"
#include "nodes/hvn_nodegraph.h"

#include <QDomElement>

namespace HVNodes {

NodeParameterContainer::NodeParameterContainer(Node* node, const QString& name, const QString& text)
    : ParameterContainer(name, text)
    , m_node(node)
{
}

QDomElement NodeParameterContainer::createXmlSection(QDomDocument& document, bool callbacks,
                                                     bool embed) const
{
    QDomElement section = ParameterContainer::createXmlSection(document, callbacks, embed);
    section.setAttribute("name", HVUtils::toBase64(m_node->displayName()));
    section.setAttribute("uid", m_node->uid());
    // The node must have a descriptor by now, since it is used unchecked.
    section.setAttribute("uuid", m_node->descriptor()->uuid.toString());
    return section;
}

NodeGraphParameterContainer::NodeGraphParameterContainer(NodeGraph* graph, const QString& name,
                                                         const QString& text)
    : NodeParameterContainer(graph, name, text)
    , m_graph(graph)
{
}

/// A root element carries no keys of its own: the first ones inside it count then, which every
/// graph below shares.
int NodeGraphParameterContainer::loadState(const QDomElement& section)
{
    m_keyframes.clear();
    const QDomElement element = HVUtils::firstDescendant(section, "keyframes");
    const QString current = element.attribute("curr_frame");
    if (!current.isEmpty()) m_currentFrame = current.toInt();
    // Keys are numbered without gaps, so the first missing one ends the list: with f0, f1 and f3,
    // only two are read.
    for (int i = 0; i < numFrames(); ++i) {
        const QString frame = element.attribute("f" + QString::number(i));
        if (frame.isEmpty()) break;
        // Not setKeyframeAt(), which would also set keys in the nodes.
        insertKeyframe(frame.toInt());
    }
    return ParameterContainer::loadState(section);
}

void NodeGraphParameterContainer::insertKeyframe(int frame)
{
    if (!isFrame(frame) || isKeyframe(frame)) return;
    // Inserts at the sorted place: 5 goes into 2, 9 as 2, 5, 9.
    m_keyframes.insert(std::lower_bound(m_keyframes.begin(), m_keyframes.end(), frame), frame);
}

int NodeGraphParameterContainer::setKeyframeAt(int frame)
{
    if (!isFrame(frame) || isKeyframe(frame)) return -1;
    insertKeyframe(frame);
    return m_graph->setKeyframeAt(frame);
}

int NodeGraphParameterContainer::deleteKeyframe(int frame)
{
    // removeOne() both tests for the key and removes it, so the nodes are reached only if there
    // was one.
    if (!isFrame(frame) || !m_keyframes.removeOne(frame)) return -1;
    return m_graph->deleteKeyframe(frame);
}

int NodeGraphParameterContainer::moveKeyframe(int from, int to)
{
    // Also refuses equal frames, because the target is then already a key.
    if (!isFrame(from) || !isKeyframe(from) || !isFrame(to) || isKeyframe(to)) return -1;
    m_graph->moveKeyframe(from, to);
    // Removed and inserted anew to keep the order: moving 10 to 30 turns 0, 10, 20 into 0, 20, 30.
    m_keyframes.removeOne(from);
    insertKeyframe(to);
    return 0;
}

int NodeGraphParameterContainer::setCurrentFrame(int frame)
{
    if (ParameterContainer::setCurrentFrame(frame) < 0) return -1;
    return m_graph->setCurrentFrame(frame);
}

QDomElement NodeGraphParameterContainer::createXmlSection(QDomDocument& document, bool callbacks,
                                                          bool embed) const
{
    // Without uuid: graphs are known by their tag.
    QDomElement section = ParameterContainer::createXmlSection(document, callbacks, embed);
    section.setAttribute("name", HVUtils::toBase64(m_graph->displayName()));
    section.setAttribute("uid", m_graph->uid());
    // Without keys the current frame is not written either.
    if (!m_keyframes.isEmpty()) {
        QDomElement element = document.createElement("keyframes");
        element.setAttribute("curr_frame", currentFrame());
        for (int i = 0; i < m_keyframes.size(); ++i)
            element.setAttribute("f" + QString::number(i), m_keyframes[i]);
        section.appendChild(element);
    }
    m_graph->store(m_graph->nodes(), document, section, StoreNoConnections, callbacks, embed);
    return section;
}

} // namespace HVNodes
