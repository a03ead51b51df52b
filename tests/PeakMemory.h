#pragma once

#include <QFile>

/// The most memory that this process had since the last call, in bytes; 0 where the system doesn't
/// tell.
inline qint64 peakMemory()
{
    qint64 kilobytes = 0;
    QFile status("/proc/self/status");
    if (status.open(QIODevice::ReadOnly))
        for (const QByteArray& line : status.readAll().split('\n'))
            if (line.startsWith("VmHWM:")) kilobytes = line.simplified().split(' ')[1].toLongLong();
    QFile reset("/proc/self/clear_refs");
    if (reset.open(QIODevice::WriteOnly)) reset.write("5");
    return kilobytes * 1024;
}
