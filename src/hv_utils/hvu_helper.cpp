#include "hv_utils/hvu_helper.h"

#include "hv_utils/hvu_rights.h"

#include <QFile>

#include <cstdlib>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace HVUtils {

HelperFiles beginHelper(int count, char** arguments)
{
    if (count != 3) _exit(EXIT_FAILURE);
    const HelperFiles files{std::atoi(arguments[1]), std::atoi(arguments[2])};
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
    return receiveMessage(program);
}

void limitMemory(qint64 bytes)
{
    // What counts for the limit is the sixth of the numbers there, in pages.
    constexpr int DATA = 5;
    QFile sizes("/proc/self/statm");
    if (sizes.open(QFile::ReadOnly | QFile::Unbuffered))
        bytes += sizes.read(200).split(' ').value(DATA).toLongLong() * sysconf(_SC_PAGE_SIZE);
    rlimit limit{};
    getrlimit(RLIMIT_DATA, &limit);
    limit.rlim_cur = std::min(limit.rlim_max, rlim_t(bytes));
    setrlimit(RLIMIT_DATA, &limit);
}

} // namespace HVUtils
