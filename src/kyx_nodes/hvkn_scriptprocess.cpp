#include "kyx_nodes/hvkn_scriptprocess.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_status.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QMutex>

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace HVKYXNodes {

/// What a process takes beside its pictures while its script needs little.
static constexpr qint64 PROCESS_BYTES = 16 << 20;

static std::atomic<qint64> largestMemory = HVUtils::largestImageMemory();

void ScriptProcess::setLargestMemory(qint64 bytes)
{
    largestMemory = bytes;
}

/// The process itself and what connects it to us. It ends with this object.
class ScriptProcess::Child
{
public:
    Child()
    {
        int sockets[2];
        if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0) return;
        m_socket = sockets[0];
        m_memory = memfd_create("scripts", MFD_CLOEXEC | MFD_ALLOW_SEALING);
        // As large as pictures may get: only what is written takes memory. It must not shrink, or
        // the process could take it away from under us.
        if (ftruncate(m_memory, HVUtils::largestImageMemory()) == 0 &&
            fcntl(m_memory, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) == 0)
            start(sockets[1]);
        close(sockets[1]);
    }
    ~Child()
    {
        close(m_socket);
        close(m_memory);
        if (m_id <= 0) return;
        kill(m_id, SIGKILL);
        // The system takes a moment to clear gigabytes.
        std::thread([id = m_id] { waitpid(id, nullptr, 0); }).detach();
    }
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    bool isAlive()
    {
        if (m_id > 0 && waitpid(m_id, nullptr, WNOHANG) != 0) m_id = 0;
        return m_id > 0;
    }
    /// The time that all its threads have worked, in milliseconds.
    qint64 workDone() const
    {
        clockid_t clock;
        timespec time{};
        if (clock_getcpuclockid(m_id, &clock) == 0) clock_gettime(clock, &time);
        return qint64(time.tv_sec) * 1000 + time.tv_nsec / 1'000'000;
    }
    int socket() const { return m_socket; }
    int memory() const { return m_memory; }

private:
    void start(int socket)
    {
        // Programs, tests and benchmarks have their own folders, all beside that of the modules.
        QByteArray path = QFile::encodeName(QCoreApplication::applicationDirPath() +
                                            "/../plugins/tessaro_scripts");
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
        qWarning("Scripts can't run: %s: %s", path.data(), strerror(error));
    }

    pid_t m_id = 0;
    int m_socket = -1;
    int m_memory = -1;
};

/// What all objects share.
struct ScriptProcess::Pool
{
    QMutex mutex; ///< for all that follows
    std::vector<std::unique_ptr<Child>> idle;
    qint64 bytes = 0; ///< that processes at work take
};

ScriptProcess::Pool& ScriptProcess::pool()
{
    static Pool pool;
    return pool;
}

ScriptProcess::ScriptProcess(const QSize& size)
    : m_bytes(ScriptPictures::bytes(size) + PROCESS_BYTES)
{
    {
        const QMutexLocker lock(&pool().mutex);
        pool().bytes += m_bytes;
        if (pool().bytes > HVUtils::largestImageMemory()) return;
        if (!pool().idle.empty()) {
            m_child = std::move(pool().idle.back());
            pool().idle.pop_back();
        }
    }
    if (!m_child || !m_child->isAlive()) m_child = std::make_unique<Child>();
    if (m_child->isAlive()) m_pictures = std::make_unique<ScriptPictures>(m_child->memory(), size);
}

ScriptProcess::~ScriptProcess()
{
    constexpr size_t MOST_IDLE = 4;
    if (m_child && *this) {
        // Gives the memory back, unless the next preview will need it.
        constexpr qint64 PREVIEW_BYTES = 1 << 20;
        const qint64 rest = ScriptPictures::bytes(m_pictures->size()) - PREVIEW_BYTES;
        if (rest > 0)
            fallocate(m_child->memory(), FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE, PREVIEW_BYTES,
                      rest);
    }
    const QMutexLocker lock(&pool().mutex);
    pool().bytes -= m_bytes;
    if (m_child && *this && pool().idle.size() < MOST_IDLE)
        pool().idle.push_back(std::move(m_child));
}

ScriptProcess::Result ScriptProcess::run(ScriptJob job, HVUtils::StatusObserver* observer,
                                         const Listener& listener)
{
    // In milliseconds.
    constexpr int BETWEEN_LOOKS = 20;
    constexpr int LONGEST_ROW = 1000;
    constexpr int LONGEST_WAIT = 5000; // for a busy machine that doesn't let it work
    constexpr int GRACE = 200;

    const int height = m_pictures->size().height();
    job.size = m_pictures->size();
    job.memory = largestMemory;
    m_pictures->isCancelled() = false;
    m_pictures->rowsDone() = 0;
    Result result = Done;
    int rows = 0;
    QElapsedTimer timer; // since the last row or, once it has to end, since then
    timer.start();
    qint64 workBefore = m_child->workDone();
    const auto isEndless = [&] {
        return timer.elapsed() > LONGEST_WAIT ||
               (timer.elapsed() > LONGEST_ROW && m_child->workDone() - workBefore > LONGEST_ROW);
    };
    bool isAtWork = sendMessage(m_child->socket(), job);
    while (isAtWork) {
        pollfd news{m_child->socket(), POLLIN, 0};
        if (poll(&news, 1, BETWEEN_LOOKS) > 0) {
            const std::optional<QByteArray> message = receiveMessage(m_child->socket());
            if (!message) break;
            QDataStream stream(*message);
            ScriptNews kind{};
            stream >> kind;
            if (kind != ScriptNews::End) {
                listener(kind, stream);
            } else {
                bool isDone = false;
                stream >> isDone;
                return result != Done ? result : isDone ? Done : Failed;
            }
        }
        if (result != Done) {
            isAtWork = timer.elapsed() < GRACE;
            continue;
        }
        const int rowsNow = std::clamp(int(m_pictures->rowsDone()), 0, height);
        if (std::exchange(rows, rowsNow) != rowsNow) {
            timer.restart();
            workBefore = m_child->workDone();
            const double part = double(rows) / height;
            if (observer) observer->completePercentChanged(part, part);
        }
        if (observer ? observer->cancelationRequested() : isEndless()) {
            result = observer ? Cancelled : TooSlow;
            m_pictures->isCancelled() = true;
            timer.restart();
        }
    }
    m_child.reset();
    return result != Done ? result : Failed;
}

} // namespace HVKYXNodes
