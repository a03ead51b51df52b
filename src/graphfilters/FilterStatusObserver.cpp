#include "graphfilters/FilterStatusObserver.h"

void FilterStatusObserver::started()
{
    const QMutexLocker locker(&m_mutex);
    m_isCancelled = false;
    m_lastDone = 0;
    m_lastTime = 0;
    m_timer.start();
}

void FilterStatusObserver::completePercentChanged(double, double total)
{
    constexpr double LEAST_STEP = 0.01;
    constexpr qint64 LEAST_TIME = 500;
    const QMutexLocker locker(&m_mutex);
    const qint64 time = m_timer.elapsed();
    if (total - m_lastDone < LEAST_STEP || time - m_lastTime <= LEAST_TIME) return;
    m_lastDone = total;
    m_lastTime = time;
    emit percentCompleted(int(total * 100));
}

void FilterStatusObserver::completed()
{
    const QMutexLocker locker(&m_mutex);
    m_lastTime = m_timer.elapsed();
}

bool FilterStatusObserver::cancelationRequested()
{
    const QMutexLocker locker(&m_mutex);
    return m_isCancelled;
}

qint64 FilterStatusObserver::milliseconds() const
{
    const QMutexLocker locker(&m_mutex);
    return m_lastTime;
}

void FilterStatusObserver::cancel()
{
    const QMutexLocker locker(&m_mutex);
    m_isCancelled = true;
}
