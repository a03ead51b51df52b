#include "hv_utils/hvu_helper.h"

#include "hv_utils/hvu_rights.h"

#include <QFile>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace HVUtils {

namespace {

/// HelperFiles::memory, once there is one.
int sharedMemory = -1;

/// The process's memory that counts for its limit. Allocates none.
qint64 limitedMemory()
{
    char numbers[200] = {};
    const int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
    (void)!read(file, numbers, sizeof(numbers) - 1);
    close(file);
    long pages = 0;
    std::sscanf(numbers, "%*s %*s %*s %*s %*s %ld", &pages);
    return pages * sysconf(_SC_PAGE_SIZE);
}

} // namespace

HelperFiles beginHelper(int count, char** arguments)
{
    if (count != 3) _exit(EXIT_FAILURE);
    const HelperFiles files{std::atoi(arguments[1]), std::atoi(arguments[2])};
    sharedMemory = files.memory;
    // Where the machine's memory runs out, the system ends this process first.
    QFile score("/proc/self/oom_score_adj");
    if (score.open(QFile::WriteOnly | QFile::Unbuffered)) score.write("1000");
    prctl(PR_SET_DUMPABLE, 0); // nobody wants to hear of a crash
    giveUpRights();
    std::thread([program = files.program] {
        pollfd end{program, 0, 0};
        while (poll(&end, 1, -1) < 1) {
        }
        _exit(EXIT_SUCCESS);
    }).detach();
    return files;
}

std::optional<QByteArray> nextJob(int program)
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
    const std::optional<QByteArray> message = receiveMessage(program);
    noteLack(sharedMemory, 0);
    return message;
}

void tellOfRefusal(double bytes)
{
    constexpr double MOST = 1e18;
    const int error = errno;
    if (sharedMemory >= 0) noteLack(sharedMemory, limitedMemory() + qint64(std::min(bytes, MOST)));
    errno = error;
}

void limitMemory(qint64 bytes)
{
    rlimit limit{};
    getrlimit(RLIMIT_DATA, &limit);
    limit.rlim_cur = std::min(limit.rlim_max, rlim_t(bytes + limitedMemory()));
    setrlimit(RLIMIT_DATA, &limit);
}

} // namespace HVUtils
