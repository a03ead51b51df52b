#include "kyx_nodes/hvkn_filterthread.h"

#include "hv_utils/hvu_parallel.h"
#include "hv_utils/hvu_status.h"

#include <QScopedValueRollback>
#include <QThread>

#include <atomic>

namespace HVKYXNodes {

/// Each thread has a band of its own and then helps the one with most rows left. Neighbouring rows
/// read the same pixels of their inputs, and threads side by side would compute those twice.
struct FilterThread::Rows
{
    /// From the next row to the end of the band, in one word.
    struct alignas(64) Band
    {
        std::atomic<std::uint64_t> range;
    };
    static std::uint64_t range(int begin, int end) { return std::uint64_t(end) << 32 | begin; }
    static int beginOf(std::uint64_t range) { return int(range & 0xFFFFFFFF); }
    static int endOf(std::uint64_t range) { return int(range >> 32); }

    Rows(const std::function<void(int)>& work, HVUtils::StatusObserver* observer, int count,
         int threads)
        : work(work)
        , observer(observer)
        , bands(threads)
    {
        for (qint64 i = 0; i < threads; ++i)
            bands[i].range = range(int(count * i / threads), int(count * (i + 1) / threads));
    }

    /// The next row of a band; -1 when all rows are taken.
    int take(Band& own)
    {
        std::uint64_t rest = own.range;
        while (beginOf(rest) < endOf(rest))
            if (own.range.compare_exchange_weak(rest, range(beginOf(rest) + 1, endOf(rest))))
                return beginOf(rest);
        return takeHalf(own);
    }
    /// Moves the lower half of the longest rest into a band that is empty.
    int takeHalf(Band& own)
    {
        while (true) {
            Band* longest = nullptr;
            std::uint64_t rest = 0;
            for (Band& band : bands) {
                const std::uint64_t found = band.range;
                if (endOf(found) - beginOf(found) <= endOf(rest) - beginOf(rest)) continue;
                longest = &band;
                rest = found;
            }
            if (!longest) return -1;
            const int middle = beginOf(rest) + (endOf(rest) - beginOf(rest)) / 2;
            if (!longest->range.compare_exchange_strong(rest, range(beginOf(rest), middle)))
                continue;
            own.range = range(middle + 1, endOf(rest));
            return middle;
        }
    }

    bool askObserver()
    {
        if (observer && observer->cancelationRequested()) cancelled = true;
        return cancelled;
    }

    const std::function<void(int)>& work;
    HVUtils::StatusObserver* const observer;
    std::vector<Band> bands;
    std::atomic<bool> cancelled = false;
};

static thread_local FilterThread* currentThread = nullptr;

FilterThread::FilterThread(Rows* rows, int band)
    : m_rows(rows)
    , m_band(band)
{
}

FilterThread* FilterThread::current()
{
    return currentThread;
}

bool FilterThread::isCancelled()
{
    // The observer may take a lock or look at the clock.
    constexpr int BETWEEN_QUESTIONS = 64;
    if (++m_calls % BETWEEN_QUESTIONS == 0) return m_rows->askObserver();
    return m_rows->cancelled.load(std::memory_order_relaxed);
}

void FilterThread::run()
{
    // Work on a row may need other rows first.
    const QScopedValueRollback current(currentThread, this);
    try {
        while (!m_rows->askObserver()) {
            const int row = m_rows->take(m_rows->bands[m_band]);
            if (row < 0) break;
            m_rows->work(row);
        }
    } catch (...) {
        m_rows->cancelled = true;
        throw;
    }
}

bool isSamplingCancelled()
{
    FilterThread* thread = FilterThread::current();
    return thread && thread->isCancelled();
}

int forEachRow(int rows, HVUtils::StatusObserver* observer, const std::function<void(int)>& work,
               int threads)
{
    const int count = std::min(rows, threads < 1 ? QThread::idealThreadCount() : threads);
    if (count < 1) return 0;
    FilterThread::Rows state(work, observer, rows, count);
    HVUtils::inParallel(count, [&](int band) { FilterThread(&state, band).run(); });
    return state.cancelled ? -1 : 0;
}

} // namespace HVKYXNodes
