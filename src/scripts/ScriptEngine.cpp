#include "scripts/ScriptEngine.h"

#include "scripts/KYXScriptInstance.h"
#include "scripts/ScriptArrays.h"
#include "scripts/ScriptBounds.h"
#include "scripts/ScriptTask.h"

#include <angelscript/scriptarray.h>
#include <angelscript/scriptmath.h>
#include <angelscript/scriptstdstring.h>
#include <string_view>
#include <utility>

using namespace AngelScript;

namespace HVKYXNodes {

/// What the script library keeps for each thread has to go with it.
static void prepareThread()
{
    struct Thread
    {
        ~Thread() { asThreadCleanup(); }
    };
    static const int prepared = asPrepareMultithread();
    static thread_local const Thread thread;
    Q_UNUSED(prepared);
    Q_UNUSED(thread);
}

ScriptEngine::ScriptEngine(const ScriptTask& task)
    : m_task(task)
{
    prepareThread();
    m_engine = asCreateScriptEngine();
    m_engine->SetUserData(this);
    m_engine->SetEngineProperty(asEP_BUILD_WITHOUT_LINE_CUES, 1);
    // Older scripts write get_x() and set_x() without a further word.
    m_engine->SetEngineProperty(asEP_PROPERTY_ACCESSOR_MODE, 2);
    m_engine->SetEngineProperty(asEP_MAX_CALL_STACK_SIZE, 10'000);
    m_engine->SetEngineProperty(asEP_MAX_STACK_SIZE, 16 << 20);
    m_engine->SetMessageCallback(asFUNCTION(onMessage), this, asCALL_CDECL);
    m_engine->SetContextCallbacks(makeContext, dropContext, this);
    m_engine->SetDefaultAccessMask(SCRIPT_ACCESS);
    RegisterStdString(m_engine);
    RegisterScriptMath(m_engine);
    registerArrays(m_engine);
    registerBoundedFunctions(m_engine);
    KYXScriptInstance::registerScriptFunctions(m_engine);
}

ScriptEngine::~ScriptEngine()
{
    prepareThread();
    m_isOver = true; // nobody waits for the destructors of the script's objects
    if (m_object) m_object->Release();
    if (m_context) m_context->Release();
    // While it shuts down, the engine makes contexts that know nothing of us: leave it no objects.
    separateObjects();
    m_engine->DiscardModule("Module");
    m_engine->GarbageCollect();
    m_engine->ShutDownAndRelease();
}

/// Empties what objects and arrays refer to. The collector takes an object only when no other
/// refers to it, and would go through all of them for each one of a long chain.
void ScriptEngine::separateObjects()
{
    asUINT count = 0;
    m_engine->GetGCStatistics(&count);
    for (asUINT i = 0; i < count; ++i) {
        void* found = nullptr;
        asITypeInfo* type = nullptr;
        if (m_engine->GetObjectInGC(i, nullptr, &found, &type) < 0 || !found || !type) continue;
        if (std::string_view(type->GetName()) == "array") {
            static_cast<CScriptArray*>(found)->Resize(0);
        } else if (type->GetFlags() & asOBJ_SCRIPT_OBJECT) {
            auto* object = static_cast<asIScriptObject*>(found);
            for (asUINT property = 0; property < object->GetPropertyCount(); ++property) {
                const int typeId = object->GetPropertyTypeId(property);
                if (!(typeId & asTYPEID_OBJHANDLE)) continue;
                auto* handle = static_cast<void**>(object->GetAddressOfProperty(property));
                if (void* other = std::exchange(*handle, nullptr))
                    m_engine->ReleaseScriptObject(other, m_engine->GetTypeInfoById(typeId));
            }
        }
    }
}

ScriptEngine* ScriptEngine::active()
{
    const asIScriptContext* context = asGetActiveContext();
    return context ? static_cast<ScriptEngine*>(context->GetEngine()->GetUserData()) : nullptr;
}

/// The engine asks for contexts too: for global variables and for destructors.
asIScriptContext* ScriptEngine::makeContext(asIScriptEngine* engine, void* self)
{
    if (static_cast<ScriptEngine*>(self)->m_isOver) return nullptr;
    asIScriptContext* context = engine->CreateContext();
    context->SetLineCallback(asFUNCTION(onLine), self, asCALL_CDECL);
    return context;
}

void ScriptEngine::dropContext(asIScriptEngine*, asIScriptContext* context, void*)
{
    context->Release();
}

/// Comes in every loop and at every call.
void ScriptEngine::onLine(asIScriptContext* context, void* self)
{
    if (static_cast<ScriptEngine*>(self)->mustEnd()) context->Abort();
}

bool ScriptEngine::mustEnd()
{
    return m_isOver = m_isOver || m_task.isCancelled();
}

void ScriptEngine::onMessage(const asSMessageInfo* message, void* self)
{
    if (message->type != asMSGTYPE_ERROR) return;
    static_cast<ScriptEngine*>(self)->reportError(
        message->row, withOriginalNames(QString::fromUtf8(message->message)));
}

void ScriptEngine::reportError(int line, const QString& message)
{
    m_hasErrors = true;
    m_task.say(ScriptNews::Error, message, line);
}

bool ScriptEngine::load()
{
    std::string code = m_task.job.code.toStdString();
    const ScriptRefusal refusal = checkScript(m_engine, &code);
    if (!refusal.reason.isEmpty()) {
        reportError(refusal.line, refusal.reason);
        return false;
    }
    asIScriptModule* module = m_engine->GetModule("Module", asGM_ALWAYS_CREATE);
    module->SetAccessMask(SCRIPT_ACCESS);
    module->AddScriptSection("script", code.data(), code.size());
    module->Build(); // its errors come as messages
    if (m_hasErrors) return false;
    m_task.tell(ScriptNews::Compiled);
    const asITypeInfo* type = module->GetTypeInfoByDecl("KYXScript");
    if (type && type->GetFactoryByDecl("KYXScript @KYXScript()"))
        m_object = static_cast<asIScriptObject*>(m_engine->CreateScriptObject(type));
    return !m_isOver;
}

asIScriptFunction* ScriptEngine::method(const char* declaration) const
{
    return m_object ? m_object->GetObjectType()->GetMethodByDecl(declaration) : nullptr;
}

void* ScriptEngine::call(asIScriptFunction* method, void* argument, int x, int y)
{
    if (!method || m_isOver) return nullptr;
    if (!m_context) m_context = makeContext(m_engine, this);
    if (m_context->Prepare(method) < 0) return nullptr;
    m_context->SetObject(m_object);
    m_context->SetArgObject(0, argument);
    if (method->GetParamCount() == 3) {
        m_context->SetArgDWord(1, asDWORD(x));
        m_context->SetArgDWord(2, asDWORD(y));
    }
    m_context->Execute();
    return m_context->GetReturnObject();
}

} // namespace HVKYXNodes
