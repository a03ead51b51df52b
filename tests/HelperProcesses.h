#pragma once

#include "hv_utils/hvu_helperprocess.h"

#include <QDir>
#include <QFile>

#include <ctime>
#include <unistd.h>
#include <vector>

/// The processes plugins/tessaro_NAME that this one has started (HVUtils::HelperProcess) and that
/// still run.
inline QList<pid_t> helperProcesses(const QByteArray& name)
{
    // The system cuts names after 15 letters.
    const QByteArray shown = '(' + ("tessaro_" + name).left(15) + ')';
    QList<pid_t> result;
    for (const QString& id : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        QFile file("/proc/" + id + "/stat");
        if (!file.open(QIODevice::ReadOnly)) continue;
        const QByteArrayList fields = file.readAll().split(' '); // id, name, state, parent
        if (fields.value(1) == shown && fields.value(2) != "Z" &&
            fields.value(3).toInt() == getpid())
            result.append(id.toInt());
    }
    return result;
}

/// Ends those that wait for work: the next job has a new one.
inline void endWaitingProcesses(const QString& name)
{
    constexpr size_t MOST = 5; // more than ever wait
    std::vector<std::unique_ptr<HVUtils::HelperProcess>> taken;
    while (taken.size() < MOST) taken.push_back(HVUtils::HelperProcess::take(name));
}

/// What a process takes of the processor and of memory.
struct ProcessUse
{
    explicit ProcessUse(pid_t id)
    {
        clockid_t clock;
        timespec time{};
        if (clock_getcpuclockid(id, &clock) == 0) clock_gettime(clock, &time);
        seconds = double(time.tv_sec) + double(time.tv_nsec) / 1e9;
        QFile file("/proc/" + QString::number(id) + "/statm");
        constexpr int RESIDENT = 1;
        if (file.open(QIODevice::ReadOnly))
            bytes = file.readAll().split(' ').value(RESIDENT).toLongLong() * getpagesize();
    }

    double seconds = 0;
    qint64 bytes = 0;
};
