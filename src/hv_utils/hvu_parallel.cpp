#include "hv_utils/hvu_parallel.h"

#include <QThreadPool>

#include <algorithm>
#include <atomic>
#include <memory>

void HVUtils::inParallel(int count, const std::function<void(int)>& work)
{
    struct Progress
    {
        std::atomic<int> next = 0;
        QSemaphore done;
    };
    const auto progress = std::make_shared<Progress>();
    // Who comes when nothing is left touches only the progress: `work` may be gone by then.
    const auto help = [progress, count, &work] {
        for (int i; (i = progress->next.fetch_add(1)) < count;) {
            work(i);
            progress->done.release();
        }
    };
    QThreadPool* const pool = QThreadPool::globalInstance();
    int helpers = std::min(count, pool->maxThreadCount()) - 1;
    while (helpers > 0 && pool->tryStart(help)) --helpers;
    help();
    progress->done.acquire(count);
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
