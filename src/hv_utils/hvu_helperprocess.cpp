#include "hv_utils/hvu_helperprocess.h"

#include "hv_utils/hvu_limits.h"

#include <QCoreApplication>
#include <QFile>
#include <QMutex>
#include <QThread>
#include <QTimer>

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <vector>

namespace HVUtils {

namespace {

/// In milliseconds.
constexpr int KEPT_IDLE = 30'000;

/// Processes that wait for work.
struct Pool
{
    QMutex mutex;                                     ///< for all that follows
    std::vector<std::unique_ptr<HelperProcess>> idle; ///< the last one came last
    bool isWatched = false;                           ///< endIdle() will come
};

Pool& pool()
{
    static Pool pool;
    return pool;
}

} // namespace

HelperProcess::HelperProcess(const QString& name)
    : m_name(name)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0) return;
    m_socket = sockets[0];
    m_memory = memfd_create(qPrintable(m_name), MFD_CLOEXEC | MFD_ALLOW_SEALING);
    // The user's limit for the size of files counts for it, too.
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const auto size = off_t(std::min(limit.rlim_cur, rlim_t(largestImageMemory())));
    // It must not shrink, or the process could take it away from under us.
    if (ftruncate(m_memory, size) == 0 &&
        fcntl(m_memory, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) == 0)
        start(sockets[1]);
    close(sockets[1]);
}

HelperProcess::~HelperProcess()
{
    close(m_socket);
    close(m_memory);
    if (m_id <= 0) return;
    kill(m_id, SIGKILL);
    const auto clear = [id = m_id] { waitpid(id, nullptr, 0); };
    try {
        // The system takes a moment to clear gigabytes.
        std::thread(clear).detach();
    } catch (const std::system_error&) {
        // No memory for a thread, maybe until these are cleared.
        clear();
    }
}

void HelperProcess::start(int socket)
{
    // Programs, tests and benchmarks have their own folders, all beside that of the modules.
    QByteArray path =
        QFile::encodeName(QCoreApplication::applicationDirPath() + "/../plugins/tessaro_" + m_name);
    QByteArray socketNumber = QByteArray::number(socket);
    QByteArray memoryNumber = QByteArray::number(m_memory);
    char* arguments[] = {path.data(), socketNumber.data(), memoryNumber.data(), nullptr};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int file : {socket, m_memory}) // stays open under its number
        posix_spawn_file_actions_adddup2(&files, file, file);
    const int error = posix_spawn(&m_id, path.data(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    if (error == 0) return;
    m_id = 0;
    qWarning("%s can't start: %s", path.data(), std::strerror(error));
}

std::unique_ptr<HelperProcess> HelperProcess::take(const QString& name)
{
    {
        const QMutexLocker lock(&pool().mutex);
        auto& idle = pool().idle;
        std::erase_if(idle, [](const auto& process) { return !process->isAlive(); });
        const auto found = std::find_if(idle.rbegin(), idle.rend(), [&](const auto& process) {
            return process->m_name == name;
        });
        if (found != idle.rend()) {
            std::unique_ptr<HelperProcess> process = std::move(*found);
            idle.erase(std::next(found).base());
            return process;
        }
    }
    return std::unique_ptr<HelperProcess>(new HelperProcess(name));
}

void HelperProcess::giveBack(std::unique_ptr<HelperProcess> process)
{
    constexpr int MOST_IDLE = 4;
    process->m_keptUntil.setRemainingTime(KEPT_IDLE);
    const QMutexLocker lock(&pool().mutex);
    auto& idle = pool().idle;
    const auto alike = std::count_if(idle.begin(), idle.end(), [&](const auto& other) {
        return other->m_name == process->m_name;
    });
    if (alike < MOST_IDLE) idle.push_back(std::move(process));
    if (!qApp || std::exchange(pool().isWatched, true)) return;
    QMetaObject::invokeMethod(qApp, [] { QTimer::singleShot(KEPT_IDLE, qApp, endIdle); });
}

/// Ends those that nobody has needed for long.
void HelperProcess::endIdle()
{
    const QMutexLocker lock(&pool().mutex);
    auto& idle = pool().idle;
    std::erase_if(idle, [](const auto& process) { return process->m_keptUntil.hasExpired(); });
    pool().isWatched = !idle.empty();
    if (pool().isWatched) QTimer::singleShot(KEPT_IDLE, qApp, endIdle);
}

bool HelperProcess::isAlive()
{
    if (m_id > 0 && waitpid(m_id, nullptr, WNOHANG) != 0) m_id = 0;
    return m_id > 0;
}

bool HelperProcess::isKilled()
{
    // It takes a moment from its last word to its end.
    constexpr int LONGEST = 500;
    const QDeadlineTimer patience(LONGEST);
    int end = 0;
    while (m_id > 0 && waitpid(m_id, &end, WNOHANG) == 0) {
        if (patience.hasExpired()) return false;
        QThread::msleep(1);
    }
    m_id = 0;
    return WIFSIGNALED(end) && (WTERMSIG(end) == SIGKILL || WTERMSIG(end) == SIGTERM);
}

qint64 HelperProcess::workDone() const
{
    clockid_t clock;
    timespec time{};
    if (clock_getcpuclockid(m_id, &clock) == 0) clock_gettime(clock, &time);
    return qint64(time.tv_sec) * 1000 + time.tv_nsec / 1'000'000;
}

} // namespace HVUtils
