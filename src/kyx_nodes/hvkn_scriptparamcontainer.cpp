#include "kyx_nodes/hvkn_scriptparamcontainer.h"

#include "kyx_nodes/hvkn_algorithms.h"

namespace HVKYXNodes {

KYXScriptParamContainer::KYXScriptParamContainer()
    : m_own(std::make_unique<HVUtils::ParameterContainer>("Script Handler", QString()))
    , m_container(m_own.get())
{
    m_container->paramLists().append({"customContainer", true, {}});
}

static QList<HVUtils::ListItem> readItems(QDataStream& stream)
{
    QList<HVUtils::ListItem> items;
    quint32 count = 0;
    stream >> count;
    for (int i = 0; i < int(std::min<quint32>(count, MOST_LIST_ITEMS)); ++i) {
        QString name;
        stream >> name;
        if (stream.status() != QDataStream::Ok) break;
        items.append({i, name});
    }
    return items;
}

/// Null for an unknown kind.
static HVUtils::Parameter* readParameter(QDataStream& stream, HVUtils::IParameterContainer* owner)
{
    using namespace HVUtils;
    constexpr int IMPORTANT = ParamEnabled | ParamImportant;
    ScriptParameter kind{};
    QString name;
    QString title;
    stream >> kind >> name >> title;
    const auto readNumber = [&](auto value) {
        auto least = value;
        auto most = value;
        stream >> value >> least >> most;
        return new NumGroupParameter<decltype(value)>(name, title, owner, nullptr, 1, least, most,
                                                      value, true, IMPORTANT);
    };
    switch (kind) {
    case ScriptParameter::GroupBox:
        return new GroupBoxParameter(name, title, owner, ParamEnabled);
    case ScriptParameter::Int:
        return readNumber(0);
    case ScriptParameter::Float:
        return readNumber(0.0f);
    case ScriptParameter::CheckBox: {
        int value = 0;
        stream >> value;
        return new NumGroupParameter<int>(name, title, owner, nullptr, 1, 0, 1, value, true,
                                          ParamEnabled);
    }
    case ScriptParameter::List: {
        const QList<ListItem> items = readItems(stream);
        return new ListParameter(name, title, owner, nullptr, items.constData(), int(items.size()),
                                 0, IMPORTANT);
    }
    case ScriptParameter::Color: {
        unsigned int rgb = 0;
        stream >> rgb;
        auto* color = new ColorParameter(name, title, owner, nullptr, IMPORTANT);
        color->setValue(linearColor(rgb));
        return color;
    }
    }
    return nullptr;
}

void KYXScriptParamContainer::add(QDataStream& message)
{
    QList<HVUtils::Parameter*>& all = m_container->paramLists().last().parameters;
    if (all.size() >= MOST_SCRIPT_PARAMETERS) return;
    if (HVUtils::Parameter* parameter = readParameter(message, m_container)) all.append(parameter);
}

static ScriptValue valueOf(const HVUtils::Parameter* parameter)
{
    ScriptValue value;
    if (const HVUtils::NumGroupParameter<int>* number = *parameter) {
        value.number = number->value(0);
    } else if (const HVUtils::NumGroupParameter<float>* real = *parameter) {
        value.real = real->value(0);
    } else if (const HVUtils::ListParameter* list = *parameter) {
        if (const HVUtils::ListItem* item = list->currentItem()) value.choice = item->id;
    } else if (const HVUtils::ColorParameter* color = *parameter) {
        value.color = encodeColor(color->value());
    }
    return value;
}

QMap<QByteArray, ScriptValue> KYXScriptParamContainer::values() const
{
    QMap<QByteArray, ScriptValue> values;
    for (const HVUtils::Parameter* parameter : m_container->paramLists().last().parameters) {
        const QByteArray name = parameter->name().toUtf8();
        if (!values.contains(name)) values.insert(name, valueOf(parameter)); // the first counts
    }
    return values;
}

} // namespace HVKYXNodes
