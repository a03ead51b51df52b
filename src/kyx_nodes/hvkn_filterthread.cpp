#include "kyx_nodes/hvkn_filterthread.h"

#include "hv_utils/hvu_status.h"

#include <QSemaphore>
#include <QThread>
#include <QThreadPool>

#include <atomic>

namespace HVKYXNodes {

struct FilterThread::Rows
{
    const std::function<void(int)>& work;
    const int count;
    std::atomic<int> next = 0;
    std::atomic<bool> cancelled = false;
    QSemaphore finished{0};
};

static thread_local FilterThread* currentThread = nullptr;

FilterThread::FilterThread(Rows* rows)
    : m_rows(rows)
{
}

FilterThread* FilterThread::current()
{
    return currentThread;
}

bool FilterThread::isCancelled() const
{
    return m_rows->cancelled.load(std::memory_order_relaxed);
}

void FilterThread::run()
{
    currentThread = this;
    while (!isCancelled()) {
        const int row = m_rows->next.fetch_add(1, std::memory_order_relaxed);
        if (row >= m_rows->count) break;
        m_rows->work(row);
    }
    currentThread = nullptr;
    m_memories = {};
    m_rows->finished.release(); // the rows may be gone from here on
}

bool isSamplingCancelled()
{
    const FilterThread* thread = FilterThread::current();
    return thread && thread->isCancelled();
}

/// Threads of our own: those of the global pool may be busy with other work for long, and their
/// stack may be too small for deep graphs. There is no limit to their number, so that a preview
/// does not wait for a long run.
static QThreadPool& threadPool()
{
    static QThreadPool pool;
    static const bool isSetUp = [] {
        pool.setStackSize(8 * 1024 * 1024);
        pool.setMaxThreadCount(1000);
        return true;
    }();
    Q_UNUSED(isSetUp);
    return pool;
}

int forEachRow(int rows, HVUtils::StatusObserver* observer, const std::function<void(int)>& work,
               int threads)
{
    constexpr int MILLISECONDS_BETWEEN_QUESTIONS = 20;
    FilterThread::Rows state{work, rows};
    const int count = std::min(rows, threads < 1 ? QThread::idealThreadCount() : threads);
    for (int i = 0; i < count; ++i) threadPool().start(new FilterThread(&state));
    while (!state.finished.tryAcquire(count, MILLISECONDS_BETWEEN_QUESTIONS))
        if (observer && observer->cancelationRequested()) state.cancelled = true;
    return state.cancelled ? -1 : 0;
}

} // namespace HVKYXNodes
