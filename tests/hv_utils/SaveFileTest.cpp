#include "TestCase.h"

#include "hv_utils/hvu_file.h"

#include <csignal>
#include <sys/resource.h>

namespace {

/// While it lives, files end after `bytes`, as on a full disk.
class FullDisk
{
public:
    explicit FullDisk(rlim_t bytes)
    {
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit small = {bytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        m_handler = std::signal(SIGXFSZ, SIG_IGN);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_before);
        std::signal(SIGXFSZ, m_handler);
    }

private:
    rlimit m_before;
    void (*m_handler)(int);
};

} // namespace

class SaveFileTest : public QObject
{
    Q_OBJECT

private slots:
    void oldFileSurvivesAFullDisk()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("drawing");
        const auto save = [&path](const QByteArray& bytes) {
            QSaveFile file(path);
            return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() &&
                   HVUtils::commit(&file);
        };
        QVERIFY(save("old"));
        {
            const FullDisk disk(100);
            QVERIFY(!save(QByteArray(1000, 'x')));
        }
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        QCOMPARE(file.readAll(), "old");
        QVERIFY(save("new"));
    }
};

static const TestCase<SaveFileTest> saveFileTest("SaveFileTest");
#include "SaveFileTest.moc"
