#include "kyx_nodes/hvkn_scriptparamcontainer.h"

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_scriptengine.h"

namespace HVKYXNodes {

static constexpr int ENABLED = HVUtils::ParamEnabled;
static constexpr int IMPORTANT = HVUtils::ParamEnabled | HVUtils::ParamImportant;

KYXScriptParamContainer::KYXScriptParamContainer()
    : m_own(std::make_unique<HVUtils::ParameterContainer>("Script Handler", QString()))
    , m_container(m_own.get())
{
    m_container->paramLists().append({"customContainer", true, {}});
}

void KYXScriptParamContainer::createUIFromScript(const QString& code)
{
    ScriptEngine engine([this](const QString& text) { emit scriptErrorText(text); });
    if (engine.load(code))
        engine.call(engine.method("void onParameterContainer( ParameterContainer &container )"),
                    this);
}

void KYXScriptParamContainer::add(HVUtils::Parameter* parameter)
{
    m_container->paramLists().last().parameters.append(parameter);
}

void KYXScriptParamContainer::addGroupBox(std::string id, std::string title)
{
    add(new HVUtils::GroupBoxParameter(QString::fromStdString(id), QString::fromStdString(title),
                                       m_container, ENABLED));
}

void KYXScriptParamContainer::addIntParameter(std::string id, std::string title, int value, int min,
                                              int max)
{
    add(new HVUtils::NumGroupParameter<int>(QString::fromStdString(id),
                                            QString::fromStdString(title), m_container, nullptr, 1,
                                            min, max, value, true, IMPORTANT));
}

void KYXScriptParamContainer::addFloatParameter(std::string id, std::string title, float value,
                                                float min, float max)
{
    add(new HVUtils::NumGroupParameter<float>(QString::fromStdString(id),
                                              QString::fromStdString(title), m_container, nullptr,
                                              1, min, max, value, true, IMPORTANT));
}

void KYXScriptParamContainer::addCheckBoxParameter(std::string id, std::string title,
                                                   int defaultValue)
{
    add(new HVUtils::NumGroupParameter<int>(QString::fromStdString(id),
                                            QString::fromStdString(title), m_container, nullptr, 1,
                                            0, 1, defaultValue, true, ENABLED));
}

void KYXScriptParamContainer::addListParameter(std::string id, std::string title,
                                               KYXListParameter* list)
{
    const ScriptHandle<KYXListParameter> handle(list);
    if (!list || list->items.isEmpty()) return;
    QList<HVUtils::ListItem> items;
    for (const QString& name : std::as_const(list->items)) items.append({int(items.size()), name});
    add(new HVUtils::ListParameter(QString::fromStdString(id), QString::fromStdString(title),
                                   m_container, nullptr, items.constData(), int(items.size()), 0,
                                   IMPORTANT));
}

void KYXScriptParamContainer::addColorParameter(std::string id, std::string title,
                                                KYXScriptRgb* color)
{
    const ScriptHandle<KYXScriptRgb> handle(color);
    if (!color) return;
    auto* parameter = new HVUtils::ColorParameter(
        QString::fromStdString(id), QString::fromStdString(title), m_container, nullptr, IMPORTANT);
    parameter->setValue(linearColor(color->sample()));
    add(parameter);
}

} // namespace HVKYXNodes
