#include "TestCase.h"

#include "hv_utils/hvu_rights.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <linux/landlock.h>
#include <linux/sockios.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace {

/// How a process ends that has given up its rights and exits with what `work` returns.
template <class Work>
int endWithoutRights(Work work)
{
    const pid_t id = fork();
    if (id == 0) {
        HVUtils::giveUpRights();
        _exit(work() ? 1 : 0);
    }
    int status = 0;
    waitpid(id, &status, 0);
    return status;
}

template <class Work>
bool withoutRights(Work work)
{
    const int status = endWithoutRights(work);
    return WIFEXITED(status) && WEXITSTATUS(status) == 1;
}

/// By the missing right, whatever else would keep it from working here.
bool isRefused(long result)
{
    return result < 0 && errno == EPERM;
}

bool canOpen(const QByteArray& path, int flags)
{
    return open(path, flags, 0600) >= 0;
}

} // namespace

class RightsTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsWhatReadingNeeds()
    {
        QVERIFY(withoutRights([&] { return canOpen(m_file, O_RDONLY); }));
        // Libraries write into memory, by way of a link with the right suffix.
        QVERIFY(withoutRights([] {
            const QByteArray memory =
                "/proc/self/fd/" + QByteArray::number(memfd_create("picture", 0));
            QByteArray folder = QFile::encodeName(QDir::tempPath()) + "/rights-XXXXXX";
            if (!mkdtemp(folder.data())) return false;
            const QByteArray link = folder + "/picture.tif";
            return symlink(memory, link) == 0 && canOpen(link, O_RDWR | O_CREAT | O_TRUNC) &&
                   unlink(link) == 0 && rmdir(folder) == 0;
        }));
    }

    void canAbort()
    {
        const int status = endWithoutRights([]() -> bool {
            const rlimit noCore{};
            setrlimit(RLIMIT_CORE, &noCore);
            signal(SIGABRT, SIG_DFL);
            abort();
        });
        QVERIFY(WIFSIGNALED(status));
        QCOMPARE(WTERMSIG(status), SIGABRT);
    }

    void startsNothingAndReachesNobody()
    {
        QVERIFY(!withoutRights([] { return socket(AF_INET, SOCK_STREAM, 0) >= 0; }));
        QVERIFY(!withoutRights([] { return kill(getppid(), 0) == 0; }));
        QVERIFY(!withoutRights([] { return tgkill(getppid(), getppid(), 0) == 0; }));
        QVERIFY(!withoutRights([] { return syscall(SYS_tkill, getppid(), 0) == 0; }));
        QVERIFY(!withoutRights([] { return sigqueue(getppid(), 0, {}) == 0; }));
        QVERIFY(!withoutRights([] {
            const long parent = syscall(SYS_pidfd_open, getppid(), 0);
            return syscall(SYS_pidfd_send_signal, parent, 0, nullptr, 0) == 0;
        }));
        // Datagrams need no connection, and others share memory by its number.
        QVERIFY(!withoutRights([] {
            int sockets[2];
            return socketpair(AF_UNIX, SOCK_DGRAM, 0, sockets) == 0;
        }));
        QVERIFY(withoutRights([] { return isRefused(syscall(SYS_shmat, -1, nullptr, 0)); }));
        QVERIFY(!withoutRights([] {
            rlimit limit{};
            return prlimit(getppid(), RLIMIT_CORE, nullptr, &limit) == 0;
        }));
        QVERIFY(!withoutRights([] {
            // Would end with 1.
            execl("/bin/sh", "sh", "-c", "exit 1", nullptr);
            return false;
        }));
    }

    /// The system would type and signal in its place.
    void hasNobodyReached()
    {
        QVERIFY(!withoutRights(
            [] { return !fcntl(open("/dev/null", O_RDONLY), F_SETOWN, getppid()); }));
        QVERIFY(!withoutRights([&] {
            const f_owner_ex parent{F_OWNER_PID, getppid()};
            return !fcntl(open("/dev/null", O_RDONLY), F_SETOWN_EX, &parent);
        }));
        for (const long order : {TIOCSTI, TIOCLINUX, FIOSETOWN, SIOCSPGRP})
            // What the system doesn't look at must not hide it.
            for (const long hidden : {0L, long(1LL << 32)})
                QVERIFY(withoutRights(
                    [&] { return isRefused(syscall(SYS_ioctl, 0, order | hidden, "x")); }));
    }

    void changesNothingAboutFiles()
    {
        QVERIFY(!withoutRights([&] { return chmod(m_file, 0777) == 0; }));
        QVERIFY(!withoutRights([&] { return fchmodat(AT_FDCWD, m_file, 0777, 0) == 0; }));
        QVERIFY(!withoutRights([&] { return fchmod(open(m_file, O_RDONLY), 0777) == 0; }));
        QVERIFY(!withoutRights([&] { return chown(m_file, getuid(), getgid()) == 0; }));
        QVERIFY(!withoutRights([&] { return lchown(m_file, getuid(), getgid()) == 0; }));
        QVERIFY(!withoutRights([&] { return utimes(m_file, nullptr) == 0; }));
        QVERIFY(!withoutRights([&] { return utimensat(AT_FDCWD, m_file, nullptr, 0) == 0; }));
        QVERIFY(!withoutRights([&] { return setxattr(m_file, "user.a", "b", 1, 0) == 0; }));
        // Newer than the libraries.
        constexpr long FCHMODAT2 = 452;
        QVERIFY(
            !withoutRights([&] { return !syscall(FCHMODAT2, AT_FDCWD, m_file.data(), 0777, 0); }));
    }

    void changesNoFile()
    {
        if (syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) < 1)
            QSKIP("This system can't forbid it");
        QVERIFY(!withoutRights([&] { return canOpen(m_file, O_WRONLY); }));
        QVERIFY(!withoutRights([&] { return canOpen(m_file + ".new", O_WRONLY | O_CREAT); }));
        QVERIFY(!withoutRights([&] { return canOpen(m_file, O_RDONLY | O_TRUNC); }));
        QVERIFY(!withoutRights([&] { return truncate(m_file, 0) == 0; }));
        QVERIFY(!withoutRights([&] { return rename(m_file, m_file + ".moved") == 0; }));
        QCOMPARE(QFileInfo(m_file).size(), 7);
    }

private:
    const QByteArray m_file = [] {
        QFile file(QDir::home().filePath("notes.txt"));
        const bool isWritten = file.open(QIODevice::WriteOnly) && file.write("a photo") == 7;
        return isWritten ? QFile::encodeName(file.fileName()) : QByteArray();
    }();
};

static const TestCase<RightsTest> rightsTest("RightsTest");
#include "RightsTest.moc"
