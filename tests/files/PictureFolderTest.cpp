#include "TestCase.h"

#include "files/PictureFolder.h"

#include <QDir>
#include <QSettings>
#include <QTemporaryDir>

/// The tests' own home lies below the folder for temporary files, as on some live systems.
class PictureFolderTest : public QObject
{
    Q_OBJECT

private slots:
    void savingBeginsWhereFilesStay_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::addColumn<bool>("stays");
        const QString home = QDir::homePath();
        QTest::newRow("pictures") << home + "/Pictures" << true;
        QTest::newRow("textures of a game") << home + "/.game/textures" << true;
        QTest::newRow("the user's own") << home + "/tmp" << true;
        QTest::newRow("attachment") << m_temporary.path() << false;
        QTest::newRow("attachment by a link") << home + "/link" << false;
        QTest::newRow("archive") << home + "/.cache/.archive-1" << false;
        QTest::newRow("mail program") << home + "/.mail/mimetmp" << false;
        QTest::newRow("container") << home + "/.var/app/mail/cache/tmp" << false;
        QTest::newRow("container's download") << home + "/Downloads/mail.tmp" << false;
    }

    void savingBeginsWhereFilesStay()
    {
        QFETCH(const QString, folder);
        QFETCH(const bool, stays);
        const QString before = QDir::homePath() + "/before";
        QFile::link(m_temporary.path(), QDir::homePath() + "/link");
        QVERIFY(QDir().mkpath(before) && QDir().mkpath(folder));
        QSettings().clear();
        PictureFolder::remember(before + "/a.png");
        PictureFolder::remember(folder + "/b.png");
        QCOMPARE(PictureFolder::forSaving("b"), stays ? folder : before);
        QCOMPARE(PictureFolder::forSaving(folder + "/b.vrk"), stays ? folder : before);
        // There may be no such folder at all.
        QVERIFY(QDir(before).removeRecursively());
        QCOMPARE(PictureFolder::forSaving("b"), stays ? folder : QDir::homePath());
    }

    /// Also when the system names a folder for temporary files that isn't there.
    void savingBeginsOnOtherDisks()
    {
        qputenv("TMPDIR", "/missing");
        QCOMPARE(PictureFolder::forSaving(m_temporary.filePath("b.vrk")), m_temporary.path());
    }

private:
    QTemporaryDir m_temporary;
};

static const TestCase<PictureFolderTest> pictureFolderTest("PictureFolderTest");
#include "PictureFolderTest.moc"
