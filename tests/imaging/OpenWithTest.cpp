#include "TestCase.h"

#include "imaging/Formats.h"

#include <QMimeDatabase>

/// The desktop offers the program for what its entry names, by the desktop's own names.
class OpenWithTest : public QObject
{
    Q_OBJECT

private slots:
    void namesAllPictures()
    {
        QFile entry(testData("../../resources/install/tessaro.desktop"));
        QVERIFY(entry.open(QIODevice::ReadOnly));
        const QString text = entry.readAll();
        const QStringList named = text.section("MimeType=", 1).section('\n', 0, 0).split(';');
        for (const imaging::Format& format : imaging::formats()) {
            // Drawings of that kind open as pixels.
            if (!format.isReadable() || format.name == "svg") continue;
            for (const QMimeType& type :
                 QMimeDatabase().mimeTypesForFileName("a." + format.suffix)) {
                const QStringList names = type.allAncestors() + QStringList(type.name());
                const bool isNamed = std::any_of(names.begin(), names.end(), [&](const auto& name) {
                    return named.contains(name);
                });
                QVERIFY2(isNamed, qPrintable(type.name()));
            }
        }
    }
};

static const TestCase<OpenWithTest> openWithTest("OpenWithTest");
#include "OpenWithTest.moc"
