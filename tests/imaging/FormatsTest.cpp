#include "TestCase.h"

#include "imaging/Formats.h"

class FormatsTest : public QObject
{
    Q_OBJECT

private slots:
    /// The content decides, and the suffix only where that has no mark.
    void filesAreKnownByTheirContent_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QByteArray>("format");
        const QByteArray rest(200, 'x');
        const auto row = [](const char* title, const char* name, const QByteArray& content,
                            const char* format) {
            QTest::newRow(title) << name << content << QByteArray(format);
        };
        row("PNG called JPEG", "a.jpg", "\x89PNG" + rest, "png");
        row("TIFF", "a.tif", QByteArray("II*\0", 4) + rest, "tiff");
        row("raw photo inside TIFF", "a.nef", QByteArray("II*\0", 4) + rest, "raw");
        row("scan that starts as TIFF", "a",
            QByteArray("II*\0", 4) + rest.first(124) + "DICM" + rest, "dicom");
        row("anymap", "a", "P6\n1 1 255\n" + rest, "pnm");
        row("P and a zero", "a", QByteArray("P\0\n", 3) + rest, "");
        row("P and other letters", "a", "P6\xe9" + rest, "");
        row("Targa by its end", "a", rest + QByteArray("TRUEVISION-XFILE.\0", 18), "targa");
        row("Targa by its name", "a.tga", rest, "targa");
        row("text called PNG", "a.png", rest, "");
        row("empty", "a.png", "", "");
    }
    void filesAreKnownByTheirContent()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        const QTemporaryDir folder;
        QFile file(folder.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
        file.close();
        QTEST(imaging::detectFormat(file.fileName()), "format");
    }
};

static const TestCase<FormatsTest> formatsTest("FormatsTest");
#include "FormatsTest.moc"
