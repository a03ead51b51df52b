#pragma once

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_parallel.h"

#include <QFile>
#include <QThread>
#include <QThreadPool>

#include <malloc.h>
#include <sys/resource.h>

/// While it lives, the program, started as its users start it, gets no more than `bytes` of memory
/// beyond what it has. Not under the sanitizers, which need memory of their own all the time.
class FullMemory
{
public:
    static bool isPossible() { return !qEnvironmentVariableIsSet("ASAN_OPTIONS"); }

    explicit FullMemory(qint64 bytes)
    {
        HVUtils::startThreads();
        // Until they rest, they may still need memory to begin with, or hold some of the last work.
        while (QThreadPool::globalInstance()->activeThreadCount() > 0) QThread::msleep(1);
        HVUtils::returnFreedMemory();
        malloc_trim(0);
        getrlimit(RLIMIT_DATA, &m_before);
        const rlimit small = {rlim_t(used() + bytes), m_before.rlim_max};
        setrlimit(RLIMIT_DATA, &small);
    }
    ~FullMemory() { setrlimit(RLIMIT_DATA, &m_before); }
    Q_DISABLE_COPY_MOVE(FullMemory)

private:
    static qint64 used()
    {
        QFile status("/proc/self/status");
        if (status.open(QIODevice::ReadOnly))
            for (const QByteArray& line : status.readAll().split('\n'))
                if (line.startsWith("VmData:"))
                    return line.simplified().split(' ')[1].toLongLong() * 1024;
        return 0;
    }

    rlimit m_before;
};
