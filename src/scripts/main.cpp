// Compiles and runs the scripts of graph filters for Tessaro, which starts it (ScriptProcess): a
// script may crash it, hang it or fill its memory.
#include "hv_utils/hvu_helper.h"
#include "scripts/KYXScriptInstance.h"
#include "scripts/ScriptParameters.h"

#include <QSemaphore>
#include <QThreadPool>

#include <angelscript/scriptarray.h>
#include <cstdlib>
#include <latch>
#include <new>
#include <unistd.h>

using namespace HVKYXNodes;

/// Scripts could go on for long without the memory that they need.
static void endWithoutMemory()
{
    _exit(EXIT_FAILURE);
}

static void* allocate(size_t size)
{
    void* memory = std::malloc(size);
    if (!memory) endWithoutMemory();
    return memory;
}

static bool computePicture(const ScriptTask& task)
{
    const QSize size = task.pictures.size();
    KYXScriptInstance* first = nullptr; // null if the script has errors
    std::latch firstIsReady(1);
    std::atomic<int> nextRow = 0;
    const auto work = [&] {
        KYXScriptInstance own(task);
        firstIsReady.wait();
        if (!first || !own.start(first)) return;
        for (int y; !task.isCancelled() && (y = nextRow++) < size.height();) {
            unsigned int* row = task.pictures.result(y);
            for (int x = 0; x < size.width(); ++x) row[x] = own.getSample3(x, y);
            ++task.pictures.rowsDone();
        }
    };
    // The pool keeps its threads for the next job: new ones would take half the time of a preview.
    const int threads = std::min(size.height(), QThread::idealThreadCount());
    QSemaphore finished;
    for (int i = 0; i < threads; ++i)
        QThreadPool::globalInstance()->start([&] {
            work();
            finished.release();
        });
    KYXScriptInstance instance(task);
    if (instance.start()) first = &instance;
    firstIsReady.count_down();
    finished.acquire(threads);
    return first && !task.isCancelled();
}

static bool declareParameters(const ScriptTask& task)
{
    ScriptParameters parameters(task);
    ScriptEngine script(task);
    if (!script.load()) return false;
    script.call(script.method("void onParameterContainer( ParameterContainer &container )"),
                &parameters);
    return true;
}

static bool work(const QByteArray& message, int program, int memory)
{
    ScriptJob job;
    QDataStream stream(message);
    stream >> job;
    const ScriptPictures pictures(memory, job.size);
    if (!pictures) return false;
    HVUtils::limitMemory(job.memory);
    const ScriptTask task(job, pictures, program);
    return job.size.isEmpty() ? declareParameters(task) : computePicture(task);
}

int main(int argc, char** argv)
{
    const auto [program, memory] = HVUtils::beginHelper(argc, argv);
    std::set_new_handler(endWithoutMemory);
    AngelScript::asSetGlobalMemoryFunctions(allocate, std::free);
    AngelScript::CScriptArray::SetMemoryFunctions(allocate, std::free);
    while (const std::optional<QByteArray> job = HVUtils::nextJob(program))
        sendMessage(program, ScriptNews::End, work(*job, program, memory));
}
