#include "TestCase.h"

#include "hv_utils/hvu_rights.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// What `work` returns in a process that has given up its rights.
template <class Work>
bool withoutRights(Work work)
{
    const pid_t id = fork();
    if (id == 0) {
        HVUtils::giveUpRights();
        _exit(work() ? 1 : 0);
    }
    int status = 0;
    waitpid(id, &status, 0);
    return WIFEXITED(status) && WEXITSTATUS(status) == 1;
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

    void startsNothingAndReachesNobody()
    {
        QVERIFY(!withoutRights([] { return socket(AF_INET, SOCK_STREAM, 0) >= 0; }));
        QVERIFY(!withoutRights([] { return kill(getppid(), 0) == 0; }));
        QVERIFY(!withoutRights([] {
            // Would end with 1.
            execl("/bin/sh", "sh", "-c", "exit 1", nullptr);
            return false;
        }));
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
