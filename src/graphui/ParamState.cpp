/*
 * Writes the parameters of a container to an XML document in memory and reads them back; both
 * directions rely on the same "nodes" root element.
 */
#include "graphui/ParamState.h"

#include "hv_utils/hvu_paramcontainer.h"

#include <QBuffer>
#include <QDomDocument>

QBuffer* ParamState::store(const HVUtils::IParameterContainer* container)
{
    QDomDocument document("HalvornGraphNode");
    QDomElement nodes = document.createElement("nodes");
    document.appendChild(nodes);
    container->storeState(document, nodes, false, false);
    auto* buffer = new QBuffer;
    buffer->setData(document.toByteArray(4));
    return buffer;
}

void ParamState::load(HVUtils::IParameterContainer* container, const QBuffer* state)
{
    QDomDocument document;
    document.setContent(state->data());
    // The container receives the first element inside the root, not the root itself.
    container->loadState(document.firstChildElement("nodes").firstChildElement());
}
