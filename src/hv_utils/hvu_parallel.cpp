#include "hv_utils/hvu_parallel.h"

#include <QThreadPool>

#include <algorithm>
#include <atomic>
#include <exception>
#include <memory>
#include <mutex>
#include <new>

namespace {

/// Newer versions of Qt handle pictures in a second pool, whose threads come and go, and which
/// startThreads() can't reach. They do without it when this is set before their first picture.
const bool HAS_ONE_POOL = qputenv("QT_NO_GUI_THREADPOOL", "1");

} // namespace

void HVUtils::startThreads()
{
    QThreadPool* const pool = QThreadPool::globalInstance();
    constexpr int FOREVER = -1;
    pool->setExpiryTimeout(FOREVER);
    pool->setStackSize(DEEP_STACK);
    // Each is held until all are there, or one could do the work of two.
    const auto gate = std::make_shared<QSemaphore>();
    for (int i = pool->maxThreadCount(); i > 0; --i) pool->start([gate] { gate->acquire(); });
    gate->release(pool->maxThreadCount());
}

void HVUtils::inParallel(int count, const std::function<void(int)>& work)
{
    struct Progress
    {
        std::atomic<int> next = 0;
        QSemaphore done;
        std::once_flag failed;
        std::exception_ptr failure;
    };
    const auto progress = std::make_shared<Progress>();
    // Who comes when nothing is left touches only the progress: `work` may be gone by then.
    const auto help = [progress, count, &work] {
        for (int i; (i = progress->next.fetch_add(1)) < count;) {
            try {
                work(i);
            } catch (...) {
                std::call_once(progress->failed,
                               [&] { progress->failure = std::current_exception(); });
            }
            progress->done.release();
        }
    };
    // There is none any more when the application object goes.
    QThreadPool* const pool = QThreadPool::globalInstance();
    int helpers = pool ? std::min(count, pool->maxThreadCount()) - 1 : 0;
    try {
        while (helpers > 0 && pool->tryStart(help)) --helpers;
    } catch (const std::bad_alloc&) {
        // Those that have started use `work`, and this thread can do the rest.
    }
    help();
    progress->done.acquire(count);
    if (progress->failure) std::rethrow_exception(progress->failure);
}

HVUtils::SideWork::~SideWork()
{
    m_done.acquire(m_started);
}

void HVUtils::SideWork::start(const std::function<void()>& work)
{
    const bool isStarted = QThreadPool::globalInstance()->tryStart([this, work] {
        work();
        m_done.release();
    });
    if (isStarted) {
        ++m_started;
    } else {
        work();
    }
}
