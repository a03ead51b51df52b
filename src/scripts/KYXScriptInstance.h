#pragma once

#include "scripts/ScriptEngine.h"
#include "scripts/ScriptTask.h"
#include "scripts/ScriptTypes.h"

#include <QVariant>

#include <unordered_map>

namespace AngelScript {
class CScriptArray;
}

namespace HVKYXNodes {

/// A script at work in one thread: the "Instance" that its methods get. Instances share nothing but
/// what the script stored by name in the first one before the others started, so that it computes
/// its tables only once.
class KYXScriptInstance
{
public:
    explicit KYXScriptInstance(const ScriptTask& task);

    /// What every engine gets to know: the types and functions of all scripts.
    static void registerScriptFunctions(AngelScript::asIScriptEngine* engine);

    /// Compiles the script and lets it prepare itself. False after errors or when it was ended.
    bool start(const KYXScriptInstance* first = nullptr);
    /// Mid-grey when the script gives no colour.
    unsigned int getSample3(int x, int y);

    // What scripts call.
    KYXScriptRgb* getSourcePixel(int x, int y);
    int getSourceWidth() const;
    int getSourceHeight() const;
    int getIntParameterValue(const std::string& name) { return param(name).number; }
    float getFloatParameterValue(const std::string& name) { return param(name).real; }
    KYXScriptRgb* getColorParameterValue(const std::string& name);
    int getListParameterValue(const std::string& name) { return param(name).choice; }
    int getCheckBoxParameterValue(const std::string& name) { return param(name).number; }
    bool containsNamed(const std::string& name) const;
    int getNamedInt(const std::string& name) const { return named(name).toInt(); }
    void setNamedInt(const std::string& name, int value) { setNamed(name, value); }
    float getNamedFloat(const std::string& name) const { return named(name).toFloat(); }
    void setNamedFloat(const std::string& name, float value) { setNamed(name, value); }
    double getNamedDouble(const std::string& name) const { return named(name).toDouble(); }
    void setNamedDouble(const std::string& name, double value) { setNamed(name, value); }
    AngelScript::CScriptArray* getNamedIntArray(const std::string& name) const;
    AngelScript::CScriptArray* getNamedFloatArray(const std::string& name) const;
    AngelScript::CScriptArray* getNamedDoubleArray(const std::string& name) const;
    void setNamedArray(const std::string& name, AngelScript::CScriptArray& array);
    void debug(std::string text);

private:
    const ScriptValue& param(const std::string& name);
    QVariant named(const std::string& name) const;
    void setNamed(const std::string& name, const QVariant& value);
    AngelScript::CScriptArray* namedArray(const std::string& name, const char* type,
                                          int elementType) const;

    const ScriptTask& m_task;
    ScriptEngine m_script;
    AngelScript::asIScriptFunction* m_getSample = nullptr;
    QMap<QString, QVariant> m_namedValues;
    QMap<QString, std::shared_ptr<const KYXScriptArray>> m_namedArrays;
    std::unordered_map<std::string, ScriptValue> m_params;
};

} // namespace HVKYXNodes
