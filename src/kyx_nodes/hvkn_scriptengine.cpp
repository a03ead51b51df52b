#include "kyx_nodes/hvkn_scriptengine.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_status.h"
#include "kyx_nodes/hvkn_filterthread.h"
#include "kyx_nodes/hvkn_scriptarrays.h"
#include "kyx_nodes/hvkn_scriptbounds.h"
#include "kyx_nodes/hvkn_scriptinstance.h"

#include <QObject>
#include <QThread>

#include <angelscript/scriptarray.h>
#include <angelscript/scriptmath.h>
#include <angelscript/scriptstdstring.h>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <string_view>
#include <utility>

using namespace AngelScript;

namespace HVKYXNodes {

static std::atomic<qint64> largestMemory = HVUtils::largestImageMemory();

void ScriptEngine::setLargestMemory(qint64 bytes)
{
    largestMemory = bytes;
}

/// Every worker may have arrays of its own.
static void* allocateArray(size_t size)
{
    const bool isFitting = qint64(size) <= largestMemory / QThread::idealThreadCount();
    return isFitting ? std::malloc(size) : nullptr;
}

/// What the script library keeps for each thread has to go with it.
static void prepareThread()
{
    struct Thread
    {
        ~Thread() { asThreadCleanup(); }
    };
    static const int prepared = [] {
        CScriptArray::SetMemoryFunctions(allocateArray, std::free);
        return asPrepareMultithread();
    }();
    static thread_local const Thread thread;
    Q_UNUSED(prepared);
    Q_UNUSED(thread);
}

ScriptEngine::ScriptEngine(Report reportError)
    : m_report(std::move(reportError))
    , m_memoryBefore(HVUtils::residentMemory())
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
    constexpr int LONGEST_CALL = 1000; // in milliseconds, when nobody can cancel
    constexpr int BETWEEN_LOOKS = 10;
    const FilterThread* thread = FilterThread::current();
    if (m_isOver || (thread && thread->isCancelled())) return m_isOver = true;

    using namespace std::chrono;
    const qint64 now =
        thread ? thread->elapsed()
               : duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    if (std::abs(now - m_lastLook) < BETWEEN_LOOKS) return false;
    m_lastLook = now;
    if (m_callStart < 0) m_callStart = now;
    const bool isCancellable = thread ? thread->isCancellable() : m_observer != nullptr;
    const bool isTooLong = !isCancellable && now - m_callStart > LONGEST_CALL;
    const bool isTooLarge = HVUtils::residentMemory() - m_memoryBefore > largestMemory;
    m_isOver = isTooLong || isTooLarge || (m_observer && m_observer->cancelationRequested());
    return m_isOver;
}

void ScriptEngine::beginCall(HVUtils::StatusObserver* observer)
{
    m_observer = observer;
    m_callStart = -1;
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
    m_report(QObject::tr("<font color='#ff0000'>Script Error</font>: Line %1, %2")
                 .arg(QString::number(line), message));
}

bool ScriptEngine::load(const QString& text, HVUtils::StatusObserver* observer)
{
    std::string code = text.toStdString();
    const ScriptRefusal refusal = checkScript(m_engine, &code);
    if (!refusal.reason.isEmpty()) {
        reportError(refusal.line, refusal.reason);
        return false;
    }
    beginCall(observer);
    asIScriptModule* module = m_engine->GetModule("Module", asGM_ALWAYS_CREATE);
    module->SetAccessMask(SCRIPT_ACCESS);
    module->AddScriptSection("script", code.data(), code.size());
    module->Build(); // its errors come as messages
    const asITypeInfo* type = m_hasErrors ? nullptr : module->GetTypeInfoByDecl("KYXScript");
    if (type && type->GetFactoryByDecl("KYXScript @KYXScript()"))
        m_object = static_cast<asIScriptObject*>(m_engine->CreateScriptObject(type));
    m_observer = nullptr;
    return !m_hasErrors && !m_isOver;
}

asIScriptFunction* ScriptEngine::method(const char* declaration) const
{
    return m_object ? m_object->GetObjectType()->GetMethodByDecl(declaration) : nullptr;
}

void* ScriptEngine::call(asIScriptFunction* method, void* argument, int x, int y,
                         HVUtils::StatusObserver* observer)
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
    beginCall(observer);
    m_context->Execute();
    m_observer = nullptr;
    return m_context->GetReturnObject();
}

} // namespace HVKYXNodes
