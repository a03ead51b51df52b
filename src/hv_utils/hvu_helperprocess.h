#pragma once

#include <QDeadlineTimer>
#include <QString>

#include <memory>
#include <sys/types.h>

namespace HVUtils {

/// A program of our own that does what may crash, hang or fill the memory (plugins/tessaro_NAME),
/// and what connects it to us. It does one thing at a time and ends with this object.
class HelperProcess
{
public:
    /// One that waits for work, or a new one.
    static std::unique_ptr<HelperProcess> take(const QString& name);
    /// Keeps it for half a minute for whoever needs the next one.
    static void giveBack(std::unique_ptr<HelperProcess> process);

    ~HelperProcess();
    HelperProcess(const HelperProcess&) = delete;
    HelperProcess& operator=(const HelperProcess&) = delete;

    bool isAlive();
    /// For one that says no more: whether the system has ended it, as it does first where memory
    /// runs out.
    bool isKilled();
    /// The time that all its threads have worked, in milliseconds.
    qint64 workDone() const;
    /// For messages (hvu_messages.h).
    int socket() const { return m_socket; }
    /// A file in memory that both see, as large as pictures may get unless the user may have no
    /// files of that size: see sharedBytes(). Only what is written takes room.
    int memory() const { return m_memory; }

private:
    explicit HelperProcess(const QString& name);
    void start(int socket);
    static void endIdle();

    QString m_name;
    pid_t m_id = 0;
    int m_socket = -1;
    int m_memory = -1;
    /// Once it was given back.
    QDeadlineTimer m_keptUntil;
};

} // namespace HVUtils
