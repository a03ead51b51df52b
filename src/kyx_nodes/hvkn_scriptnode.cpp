#include "kyx_nodes/hvkn_scriptnode.h"

#include "kyx_nodes/hvkn_nodegraph.h"

namespace HVKYXNodes {

const NodeType NodeScript::m_descriptor{
    3, "operator.script", "c1ddf186-9bb1-4894-982d-7f137306138b", "Script", make<NodeScript>};

NodeScript::NodeScript(int uid)
    : Base1D3DGeneratorNode(m_descriptor, uid)
{
    addOutput("out", Colour);
    addOutput("outAlpha", Grey);
    paramContainer()->paramLists().append({"script", false, {}});
    addGroupBox("scriptBox", "Scripts");
    // Nobody reads these texts. They are part of stored graphs.
    for (const auto& [name, text] : {std::pair("paramContainer", "Parameter Container Script:"),
                                     {"paramChanged", "paramChanged() function:"},
                                     {"onFilterStart", "onFilterStart() function:"},
                                     {"getSample3", "getSample3() function:"}})
        addParameter(new HVUtils::StringParameter(name, QObject::tr(text), paramContainer(),
                                                  nullptr, false, ENABLED));
    setHelp("The node allows to create your own filtering algorithms using script language.");
    m_in.keepSamples(); // the script reads them first, others during the run
}

NodeScript::~NodeScript()
{
    removeScriptLists();
}

void NodeScript::removeScriptLists()
{
    QList<HVUtils::ParameterList>& lists = paramContainer()->paramLists();
    lists.erase(lists.begin(), lists.end() - 1);
}

void NodeScript::setScript(std::unique_ptr<ScriptNodeSource> source,
                           std::unique_ptr<HVUtils::ParameterContainer> params)
{
    removeScriptLists();
    m_source = std::move(source);
    m_picture.forget();
    m_scriptParams = std::move(params);
    if (m_scriptParams) {
        m_scriptParams->loadState(m_saved.documentElement());
        for (const HVUtils::ParameterList& list : std::as_const(m_scriptParams->paramLists())) {
            paramContainer()->paramLists().prepend(list);
            for (HVUtils::Parameter* parameter : list.parameters)
                parameter->addRefContainer(paramContainer());
        }
    }
    paramChanged(nullptr);
}

int NodeScript::storeStateSpecific(QDomDocument& document, QDomElement& element, bool) const
{
    if (m_scriptParams) return 0;
    QDomElement list = m_saved.documentElement().firstChildElement("paramset");
    for (; !list.isNull(); list = list.nextSiblingElement("paramset"))
        if (list.attribute("name") != "script")
            element.appendChild(document.importNode(list, true));
    return 0;
}

int NodeScript::loadStateSpecific(const QDomElement& element)
{
    m_saved = QDomDocument();
    m_saved.appendChild(m_saved.importNode(element, true));
    return 0;
}

void NodeScript::paramChanged(HVUtils::Parameter* parameter)
{
    if (parameter) announceChange();
}

int NodeScript::onFilterStart(HVUtils::StatusObserver* observer)
{
    if (imageSize().isEmpty()) return -1;
    return m_source ? m_picture.prepare(observer) : 0;
}

unsigned int NodeScript::getSample3(const QPoint& point) const
{
    unsigned int sample = 0;
    getRow3(point, 1, &sample);
    return sample;
}

void NodeScript::getRow3(const QPoint& start, int count, unsigned int* row) const
{
    if (!m_source) return m_in.row(start, count, row);
    m_picture.row(start, count, row);
    // Nobody answers for the alpha that a script leaves.
    std::transform(row, row + count, row, [](unsigned int pixel) { return pixel & 0xFFFFFF; });
}

} // namespace HVKYXNodes
