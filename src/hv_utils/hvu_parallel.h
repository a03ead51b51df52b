#pragma once

#include <QSemaphore>

#include <functional>

namespace HVUtils {

/// Of threads that graph filters run in: a graph may be a thousand nodes deep.
constexpr unsigned DEEP_STACK = 8 << 20;

/// Starts all threads of the pool, which then stay. Without memory the system may refuse further
/// ones, and Qt would wait for them without end.
void startThreads();

/// Has `work(0)` to `work(count - 1)` done on all cores, in any order, and returns when all of it
/// is done. This thread takes part and waits only for work that another one has begun, not for
/// threads that a busy machine has yet to wake up. Throws what the work has thrown first.
void inParallel(int count, const std::function<void(int)>& work);

/// Work that other threads do while this one goes on with its own. The end waits for all of it.
class SideWork
{
public:
    SideWork() = default;
    ~SideWork();
    SideWork(const SideWork&) = delete;
    SideWork& operator=(const SideWork&) = delete;

    /// Done by this thread, before it returns, when all others are busy.
    void start(const std::function<void()>& work);

private:
    QSemaphore m_done;
    int m_started = 0;
};

} // namespace HVUtils
