#include "TestCase.h"

#include "FullDisk.h"
#include "hv_utils/hvu_file.h"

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

    void saysWhatTheDiskRefuses()
    {
        const QTemporaryDir folder;
        constexpr int TOO_LONG = 300;
        const QString name = HVUtils::whyUnwritten(folder.filePath(QString(TOO_LONG, 'a')));
        QVERIFY2(name.startsWith("The disk refuses this name"), qPrintable(name));
        const FullDisk disk(0);
        const QString data = HVUtils::whyUnwritten(folder.filePath("drawing"));
        QVERIFY2(data.startsWith("The disk") && !data.contains("name"), qPrintable(data));
        QVERIFY(QDir(folder.path()).isEmpty());
    }

    void knowsNamesThatStayInTheirFolder()
    {
        for (const char* name : {"a", "..a", "{a-b}", "a b.c"})
            QVERIFY2(HVUtils::isPlainFileName(name), name);
        for (const char* name : {"", ".", "..", "a/b", "/a", "..\\a"})
            QVERIFY2(!HVUtils::isPlainFileName(name), name);
    }
};

static const TestCase<SaveFileTest> saveFileTest("SaveFileTest");
#include "SaveFileTest.moc"
