#pragma once

#include <QString>

#include <angelscript.h>

namespace HVKYXNodes {

class ScriptTask;

/// Runs one script in an engine of its own. Scripts come from outside: they can compute, and
/// nothing else. Code that would hang the compiler is refused, what runs ends when nobody waits for
/// it any longer, and there is nothing in the engine to reach files or the system with.
///
/// The script's class is "KYXScript". One thread at a time may use the engine.
class ScriptEngine
{
public:
    explicit ScriptEngine(const ScriptTask& task);
    ~ScriptEngine();
    ScriptEngine(const ScriptEngine&) = delete;
    ScriptEngine& operator=(const ScriptEngine&) = delete;

    /// Compiles the code and makes an object of the script's class, if there is one. The program
    /// hears of errors. False when there are some or the script was ended.
    bool load();

    /// A method of the script's object; null without it.
    AngelScript::asIScriptFunction* method(const char* declaration) const;
    /// Calls it with an object and two numbers, as far as it takes them. The result is what it
    /// returned, which the script keeps until the next call; null after an exception.
    void* call(AngelScript::asIScriptFunction* method, void* argument, int x = 0, int y = 0);

    /// For whatever computes for long on the script's behalf: whether it is time to stop. Nothing
    /// runs after that.
    bool mustEnd();
    /// The one whose script runs in this thread.
    static ScriptEngine* active();

    AngelScript::asIScriptEngine* engine() const { return m_engine; }

private:
    static AngelScript::asIScriptContext* makeContext(AngelScript::asIScriptEngine* engine,
                                                      void* self);
    static void dropContext(AngelScript::asIScriptEngine*, AngelScript::asIScriptContext* context,
                            void*);
    static void onLine(AngelScript::asIScriptContext* context, void* self);
    static void onMessage(const AngelScript::asSMessageInfo* message, void* self);
    void separateObjects();
    void reportError(int line, const QString& message);

    const ScriptTask& m_task;
    AngelScript::asIScriptEngine* m_engine;
    AngelScript::asIScriptContext* m_context = nullptr;
    AngelScript::asIScriptObject* m_object = nullptr;
    bool m_hasErrors = false;
    bool m_isOver = false;
};

} // namespace HVKYXNodes
