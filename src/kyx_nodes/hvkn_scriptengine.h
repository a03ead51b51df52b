#pragma once

#include <QString>

#include <angelscript.h>

#include <functional>
#include <memory>

namespace HVUtils {
class StatusObserver;
}

namespace HVKYXNodes {

/// Runs one script in an engine of its own. Scripts come from outside: they can compute, and
/// nothing else. Code that would hang the compiler is refused, what runs ends when nobody waits for
/// it any longer or when it takes too much memory, and there is nothing in the engine to reach
/// files or the system with.
///
/// The script's class is "KYXScript". One thread at a time may use the engine.
class ScriptEngine
{
public:
    using Report = std::function<void(const QString& text)>;

    /// `reportError` gets each error of the compiler, ready to be shown.
    explicit ScriptEngine(Report reportError);
    ~ScriptEngine();
    ScriptEngine(const ScriptEngine&) = delete;
    ScriptEngine& operator=(const ScriptEngine&) = delete;

    /// Compiles the code and makes an object of the script's class, if there is one. The observer
    /// may cancel that. False when the code has errors or was ended.
    bool load(const QString& code, HVUtils::StatusObserver* observer = nullptr);

    /// A method of the script's object; null without it.
    AngelScript::asIScriptFunction* method(const char* declaration) const;
    /// Calls it with an object and two numbers, as far as it takes them. The result is what it
    /// returned, which the script keeps until the next call; null after an exception.
    void* call(AngelScript::asIScriptFunction* method, void* argument, int x = 0, int y = 0,
               HVUtils::StatusObserver* observer = nullptr);

    /// Whether the script was ended. Nothing runs after that.
    bool isOver() const { return m_isOver; }
    /// For whatever computes for long on the script's behalf: whether it is time to stop.
    bool mustEnd();
    /// The one whose script runs in this thread.
    static ScriptEngine* active();

    AngelScript::asIScriptEngine* engine() const { return m_engine; }

    /// By how much the program may grow while a script runs.
    static void setLargestMemory(qint64 bytes);

private:
    static AngelScript::asIScriptContext* makeContext(AngelScript::asIScriptEngine* engine,
                                                      void* self);
    static void dropContext(AngelScript::asIScriptEngine*, AngelScript::asIScriptContext* context,
                            void*);
    static void onLine(AngelScript::asIScriptContext* context, void* self);
    static void onMessage(const AngelScript::asSMessageInfo* message, void* self);
    void separateObjects();
    void reportError(int line, const QString& message);
    void beginCall(HVUtils::StatusObserver* observer);

    Report m_report;
    AngelScript::asIScriptEngine* m_engine;
    AngelScript::asIScriptContext* m_context = nullptr;
    AngelScript::asIScriptObject* m_object = nullptr;
    HVUtils::StatusObserver* m_observer = nullptr;
    bool m_hasErrors = false;
    bool m_isOver = false;
    qint64 m_memoryBefore;
    qint64 m_callStart = -1;
    qint64 m_lastLook = 0;
};

} // namespace HVKYXNodes
