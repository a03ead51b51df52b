#pragma once

#include "scripts/ScriptTask.h"
#include "scripts/ScriptTypes.h"

namespace HVKYXNodes {

/// The scripts' "ParameterContainer": passes what a script declares on to the program. Names are
/// those by which it asks for the values later.
class ScriptParameters
{
public:
    explicit ScriptParameters(const ScriptTask& task)
        : m_task(task)
    {
    }

    void addGroupBox(std::string id, std::string title)
    {
        add(ScriptParameter::GroupBox, id, title);
    }
    void addIntParameter(std::string id, std::string title, int value, int min, int max)
    {
        add(ScriptParameter::Int, id, title, value, min, max);
    }
    void addFloatParameter(std::string id, std::string title, float value, float min, float max)
    {
        add(ScriptParameter::Float, id, title, value, min, max);
    }
    void addCheckBoxParameter(std::string id, std::string title, int defaultValue)
    {
        add(ScriptParameter::CheckBox, id, title, defaultValue);
    }
    void addListParameter(std::string id, std::string title, KYXListParameter* list)
    {
        const ScriptHandle<KYXListParameter> handle(list);
        if (!list || list->items.empty()) return;
        QStringList items;
        for (const std::string& item : list->items) {
            if (items.size() == MOST_LIST_ITEMS) break;
            items.append(shortened(item));
        }
        add(ScriptParameter::List, id, title, items);
    }
    void addColorParameter(std::string id, std::string title, KYXScriptRgb* color)
    {
        const ScriptHandle<KYXScriptRgb> handle(color);
        if (color) add(ScriptParameter::Color, id, title, color->sample());
    }

private:
    /// Everything has to fit into one message.
    static QString shortened(const std::string& text)
    {
        constexpr size_t LONGEST = 200;
        return QString::fromStdString(text.substr(0, LONGEST));
    }
    template <class... Parts>
    void add(ScriptParameter kind, const std::string& id, const std::string& title,
             const Parts&... parts)
    {
        if (++m_count <= MOST_SCRIPT_PARAMETERS)
            m_task.tell(ScriptNews::Parameter, kind, shortened(id), shortened(title), parts...);
    }

    const ScriptTask& m_task;
    int m_count = 0;
};

} // namespace HVKYXNodes
