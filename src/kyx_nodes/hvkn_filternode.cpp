/*
 * Keeps the ordered list of node types and gives nodes their parameters and their typed
 * connections. Each NodeType enters itself in the list when constructed. FilterNode collects
 * parameters in a container whose callback leads back to the node, which refreshes its inputs and
 * then reacts. BaseGeneratorNode starts with terminals open to grey and colour, narrows them as
 * connections are made, and opens them again once nothing holds them to one kind.
 */
#include "kyx_nodes/hvkn_filternode.h"

#include <QDebug>
#include <QDomElement>

namespace HVKYXNodes {

/// Made by the first type that registers, whatever file that is in.
static QList<const NodeType*>& registeredTypes()
{
    static QList<const NodeType*> types;
    return types;
}

// Inserts itself before the first type of a higher place, so types of equal place stay in the
// order of their registration. The list keeps the bare pointer, so a type has to live as long as
// the list is used. The name is translated here, once.
NodeType::NodeType(int place, const char* typeId, const char* uuid, const char* displayName,
                   HVNodes::Node* (*create)(int))
    : NodeDescriptor{typeId, QUuid(QLatin1String(uuid)), QObject::tr(displayName), QString(),
                     create}
    , m_place(place)
{
    QList<const NodeType*>& types = registeredTypes();
    const auto after = [place](const NodeType* type) { return type->place() > place; };
    types.insert(std::find_if(types.begin(), types.end(), after), this);
}

QList<const HVNodes::NodeDescriptor*> NodeType::all()
{
    const QList<const NodeType*>& types = registeredTypes();
    return {types.begin(), types.end()};
}

HVUtils::HelpLink articleLink(const char* caption, const char* article)
{
    return {QObject::tr(caption), QUrl("https://en.wikipedia.org/wiki/" + QString(article))};
}

FilterNode::FilterNode(const NodeType& type, int uid)
    : KYXNode(uid, QString(), nullptr)
    , m_type(type)
    , m_params(this, type.typeId, QString())
{
    m_params.helpItem()->title = type.displayName;
    m_params.paramCallbacks().append({onParameterChange, this});
}

// The callbacks hold a bare pointer to this node and so go first. Derived parts are already gone
// here, so virtual calls made while the terminals are removed no longer reach overrides in derived
// classes.
FilterNode::~FilterNode()
{
    m_params.paramCallbacks().clear();
    removeAllTerminals();
}

void FilterNode::onParameterChange(HVUtils::IParameterContainer*, HVUtils::Parameter* parameter,
                                   void* data)
{
    auto* node = static_cast<FilterNode*>(data);
    noteParameterChange();
    for (NodeInput* input : node->inputs()) input->renewStandIn(parameter);
    node->paramChanged(parameter);
}

// Parameters join the last list in the order of the calls; the first call makes a list if there is
// none.
void FilterNode::addParameter(HVUtils::Parameter* parameter)
{
    QList<HVUtils::ParameterList>& lists = m_params.paramLists();
    if (lists.isEmpty()) lists.append({"basic", true, {}});
    lists.last().parameters.append(parameter);
}

void FilterNode::addGroupBox(const char* name, const char* text)
{
    addParameter(new HVUtils::GroupBoxParameter(name, QObject::tr(text), &m_params, ENABLED));
}

template <class T>
HVUtils::NumGroupParameter<T>* FilterNode::addNumber(const char* name, const char* text, T* values,
                                                     const Range<T>& range, int flags)
{
    auto* parameter = new HVUtils::NumGroupParameter<T>(name, QObject::tr(text), &m_params, values,
                                                        range.count, range.minimum, range.maximum,
                                                        range.initial, range.hasSlider, flags);
    addParameter(parameter);
    return parameter;
}

HVUtils::NumGroupParameter<int>* FilterNode::addInt(const char* name, const char* text, int* value,
                                                    const Range<int>& range, int flags)
{
    return addNumber(name, text, value, range, flags);
}

HVUtils::NumGroupParameter<float>* FilterNode::addFloat(const char* name, const char* text,
                                                        float* value, const Range<float>& range,
                                                        int flags)
{
    return addNumber(name, text, value, range, flags);
}

HVUtils::NumGroupParameter<int>* FilterNode::addCheckBox(const char* name, const char* text,
                                                         int* value, bool initial, int flags)
{
    return addNumber(name, text, value, {0, 1, initial, 1, false}, flags);
}

HVUtils::ListParameter* FilterNode::addList(const char* name, const char* text, int* value,
                                            const QList<HVUtils::ListItem>& items, int initial,
                                            int flags)
{
    auto* parameter =
        new HVUtils::ListParameter(name, QObject::tr(text), &m_params, value, items.constData(),
                                   int(items.size()), initial, flags);
    addParameter(parameter);
    return parameter;
}

// Takes no variable to fill, unlike the functions for numbers and lists, so the caller needs the
// returned parameter to get at the colour.
HVUtils::ColorParameter* FilterNode::addColor(const char* name, const char* text,
                                              const HVUtils::Color& initial, int flags)
{
    auto* parameter = new HVUtils::ColorParameter(name, QObject::tr(text), nullptr, nullptr, flags);
    parameter->setValue(initial); // nobody hears of it while the node is being built
    parameter->setContainer(&m_params);
    addParameter(parameter);
    return parameter;
}

void FilterNode::setHelp(const char* text, const QList<HVUtils::HelpLink>& links)
{
    m_params.helpItem()->text = QObject::tr(text);
    m_params.helpItem()->links = links;
}

void FilterNode::enableEditor(HVUtils::Parameter* parameter, bool enable)
{
    if (enable)
        parameter->setDisplayFlagOne(ENABLED);
    else
        parameter->setDisplayFlagZero(ENABLED);
}

void FilterNode::announceChange()
{
    sendNotification(HVNodes::NodeSubscriber::ParametersChanged);
}

// A null name leaves that terminal out, and its pointer stays null. m_input has to be declared
// before m_in1D and m_in3D, which are given it, because members are initialised in the order of
// declaration.
BaseGeneratorNode::BaseGeneratorNode(const NodeType& type, int uid, const char* inputName,
                                     const char* outputName)
    : FilterNode(type, uid)
    , m_input(inputName ? addTerminal(inputName, Either, 0) : nullptr)
    , m_output(outputName ? addTerminal(outputName, 0, Either | Many) : nullptr)
    , m_in1D(this, m_input)
    , m_in3D(this, m_input)
{
}

// What both terminals allow; a missing one sets no limit. With the input narrowed to Grey and the
// output still at Either, Grey remains and toBase3DGenerator() returns null. The last mask removes
// Many.
unsigned int BaseGeneratorNode::offeredKinds() const
{
    return (m_input ? m_input->inputKinds() : Either) &
           (m_output ? m_output->outputKinds() : Either) & Either;
}

const Base1DGenerator* BaseGeneratorNode::toBase1DGenerator() const
{
    return offeredKinds() & Grey ? this : nullptr;
}

const Base3DGenerator* BaseGeneratorNode::toBase3DGenerator() const
{
    return offeredKinds() & Colour ? this : nullptr;
}

// Callers pass plain kinds, so Many is added again here to let the output keep several peers.
void BaseGeneratorNode::settleKinds(unsigned int accepted, unsigned int offered)
{
    if (m_input) m_input->setInputKinds(accepted);
    if (m_output) m_output->setOutputKinds(offered | Many);
}

int BaseGeneratorNode::onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer)
{
    if (own != m_input && own != m_output) return FilterNode::onConnect(own, peer);
    if (Node::onConnect(own, peer) < 0) return -1;
    if (own == m_input) {
        const Base1DGenerator* grey = nullptr;
        const Base3DGenerator* colour = nullptr;
        // The other node may still be able to give both.
        const bool isFound = m_input->inputKinds() & Colour
                                 ? getGeneratorInterfaces(peer, &grey, &colour)
                                 : getGeneratorInterface(&grey, peer) != nullptr;
        if (!isFound) {
            qDebug() << "BaseGeneratorNode error: input node cannot provide any generation "
                        "interface";
            return -1;
        }
        m_in1D.setGenerator(grey);
        m_in3D.setGenerator(colour);
        // The output follows what the source can give, colour before grey; the input keeps what it
        // accepted.
        settleKinds(m_input->inputKinds(), colour ? Colour : Grey);
    } else {
        // Colour wins if both the peer and this node can handle it. Without a source the input is
        // narrowed to the same kind, so that a later source has to suit the peers already served;
        // with one, the input stays as it is.
        const unsigned int kind = peer->inputKinds() & offeredKinds() & Colour ? Colour : Grey;
        const bool isFed = m_input && m_input->numPeers() > 0;
        settleKinds(isFed ? m_input->inputKinds() : kind, kind);
    }
    connectionsChanged();
    return 0;
}

int BaseGeneratorNode::onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer)
{
    if (own != m_input && own != m_output) return FilterNode::onDisconnect(own, peer);
    // The connection is still listed.
    if (own == m_input) {
        m_in1D.disconnect();
        m_in3D.disconnect();
        // Peers on the output still depend on its kind, so the input accepts only that from the
        // next source. Otherwise both terminals open again.
        if (m_output && m_output->numPeers() > 0)
            m_input->setInputKinds(m_output->outputKinds() & Either);
        else
            settleKinds(Either, Either);
    } else if (m_output->numPeers() == 1) {
        // A count of 1 means that the last peer is leaving. The kinds open again only if no source
        // is connected, since a source goes on deciding what the output gives.
        if (!m_input || m_input->numPeers() == 0) settleKinds(Either, Either);
    }
    connectionsChanged();
    return Node::onDisconnect(own, peer);
}

// Writes the kinds as bare numbers, so the values of the flags are part of the file format and
// must not change.
int BaseGeneratorNode::storeStateSpecific(QDomDocument& document, QDomElement& element, bool) const
{
    if (!m_input && !m_output) return 0;
    QDomElement flags = document.createElement("termflags");
    if (m_input) flags.setAttribute("in", m_input->inputKinds());
    if (m_output) flags.setAttribute("out", m_output->outputKinds());
    element.appendChild(flags);
    return 0;
}

int BaseGeneratorNode::loadStateSpecific(const QDomElement& element)
{
    // If the element or an attribute is missing, the string is empty and the terminal keeps the
    // kinds it has.
    const QDomElement flags = element.firstChildElement("termflags");
    const QString in = flags.attribute("in");
    const QString out = flags.attribute("out");
    if (m_input && !in.isEmpty()) m_input->setInputKinds(in.toUInt());
    if (m_output && !out.isEmpty()) m_output->setOutputKinds(out.toUInt());
    return 0;
}

} // namespace HVKYXNodes
