#include "TestCase.h"

#include "FullDisk.h"
#include "tools/select/AIFile.h"

#include <QTemporaryDir>
#include <QTransform>

#include <sys/stat.h>

class AIFileTest : public QObject
{
    Q_OBJECT

private slots:
    void writesOutlines()
    {
        QPainterPath path;
        path.addRect(10, 20, 20, 20);
        path.moveTo(1, 2);
        path.cubicTo(1e-14, 0.5, 1234.5678, 4, 5, -6);
        QCOMPARE(AIFile::pathToAIFormat(path, 80).split('\n'),
                 QStringList({"1 XR", "10 60 m", "30 60 l", "30 40 l", "10 40 l", "10 60 l", "n",
                              "1 78 m", "0 79.5 1234.57 76 5 86  c", "n", ""}));
    }

    void readsWhatItWrote()
    {
        const QTemporaryDir folder;
        const QString name = folder.filePath("outline.ai");
        QPainterPath path;
        path.addEllipse(3, 7, 20, 30);
        path.addRect(0, 0, 100, 80);
        // Rounding leaves the tiniest numbers on the canvas's edges.
        path = QTransform().rotate(90).map(path);
        QVERIFY(AIFile::savePath(name, QRectF(0, 0, 100, 80), path));
        QPainterPath read;
        QVERIFY(AIFile::loadPath(name, read));
        QCOMPARE(read.elementCount(), path.elementCount());
        for (int i = 0; i < path.elementCount(); ++i) {
            QVERIFY(std::abs(read.elementAt(i).x - path.elementAt(i).x) < 0.001);
            QVERIFY(std::abs(read.elementAt(i).y - path.elementAt(i).y) < 0.001);
        }
    }

    void readsOtherFiles()
    {
        const QTemporaryDir folder;
        const QString name = folder.filePath("outline.ai");
        QFile file(name);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("1 1 m\n%%HiResBoundingBox: 0 0 9 9\n%%BoundingBox: 0 50 200 150\r\n"
                   "%%BoundingBox: 0 0 1 1\n0 150 m\n10 50 L\n5 5 6 6 v\nnonsense\n1e-14 3 l\n");
        file.close();
        QPainterPath path;
        QVERIFY(AIFile::loadPath(name, path));
        QCOMPARE(QPointF(path.elementAt(0)), QPointF(0, 50));
        QCOMPARE(QPointF(path.elementAt(1)), QPointF(10, 150));
        QVERIFY(path.elementAt(2).isCurveTo());
        QVERIFY(!AIFile::loadPath(folder.filePath("nothing.ai"), path));
        // Nobody writes into it.
        QCOMPARE(mkfifo(qPrintable(folder.filePath("pipe.ai")), 0600), 0);
        QVERIFY(!AIFile::loadPath(folder.filePath("pipe.ai"), path));
    }
};

static const TestCase<AIFileTest> test("AIFileTest");
#include "AIFileTest.moc"
