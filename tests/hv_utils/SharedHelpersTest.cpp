#include "TestCase.h"

#include "hv_utils/hvu_colormath.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_parallel.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "hv_utils/hvu_variant.h"

#include <QPen>
#include <QPixmap>
#include <QThreadPool>

#include <atomic>

using namespace HVUtils;

class SharedHelpersTest : public QObject
{
    Q_OBJECT

private slots:
    void roundsHalvesUp_data()
    {
        QTest::addColumn<double>("value");
        QTest::addColumn<int>("rounded");
        const std::pair<double, int> cases[] = {{-2.5, -2}, {-0.5, 0}, {-0.51, -1}, {0.49, 0},
                                                {0.5, 1},   {2.5, 3},  {-1.0, -1}};
        for (const auto& [value, rounded] : cases) QTest::addRow("%g", value) << value << rounded;
    }
    void roundsHalvesUp()
    {
        QFETCH(double, value);
        QTEST(roundHalfUp(value), "rounded");
    }

    void roundsARectangleSideBySide()
    {
        QCOMPARE(toRect4({0.4, 0.4, 10.4, 10.4}), QRect(0, 0, 10, 10));
        QCOMPARE(toRect4({-0.5, 0.5, 2.5, 1.4}), QRect(0, 1, 3, 1));
        QCOMPARE(toPoint4({-0.5, 1.5}), QPoint(0, 2));
    }

    void storesInOneVersion()
    {
        QByteArray data;
        OutStream stored(&data);
        stored << QPen(Qt::red, 3);
        QByteArray expected;
        QDataStream stream(&expected, QIODevice::WriteOnly);
        stream.setVersion(12);
        stream << QPen(Qt::red, 3);
        QCOMPARE(data, expected);
    }

    /// In whichever thread it happens.
    void parallelWorkMayFail()
    {
        std::atomic<int> done = 0;
        const auto work = [&](int i) {
            ++done;
            if (i % 2) throw std::bad_alloc();
        };
        QVERIFY_THROWS_EXCEPTION(std::bad_alloc, inParallel(100, work));
        QCOMPARE(done.load(), 100);
    }

    void readsListsByTheDataNotByTheCount()
    {
        QByteArray data;
        OutStream out(&data);
        out << quint32(0xfffffff0) << 7 << 8;
        InStream stream(data);
        QList<int> items;
        QVERIFY(!readList(stream, &items));
        QCOMPARE(items, QList<int>({7, 8}));
        QVERIFY(items.capacity() < 1000);
    }

    void packsAsQtDoes()
    {
        for (const int size : {0, 1, 2, 3, 4, 5000, 70000}) {
            QByteArray data;
            for (int i = 0; i < size; ++i) data.append(char(qint64(i) * i >> 3));
            QCOMPARE(qUncompress(compressed(data)), data);
            QCOMPARE(uncompressed(compressed(data), size).value_or("x"), data);
            QByteArray text = data.toBase64();
            QCOMPARE(bytesFromBase64(text), data);
            QCOMPARE(bytesFromBase64(text.insert(size / 2, "\n  \n")), data);
        }
    }

    void refusesBytesThatClaimTooMuch()
    {
        const QByteArray text(5000, 'a');
        const QByteArray packed = qCompress(text);
        QCOMPARE(uncompressed(packed, 5000).value_or(QByteArray()), text);
        QVERIFY(!uncompressed(packed, 4999));
        QByteArray greedy = packed;
        greedy[0] = char(0x7f);
        QVERIFY(!uncompressed(greedy, qint64(1) << 40));
        QVERIFY(!uncompressed(packed.left(packed.size() / 2), 5000));
        QVERIFY(!uncompressed(QByteArray(), 5000));
        QCOMPARE(uncompressed(qCompress(QByteArray()), 10).value_or("x"), QByteArray());
    }

    void convertsColours_data()
    {
        QTest::addColumn<QRgb>("rgb");
        QTest::addColumn<QList<double>>("hsv");
        QTest::addColumn<QList<double>>("hsl");
        QTest::addColumn<QList<double>>("cmyk");
        QTest::newRow("black") << qRgb(0, 0, 0) << QList<double>{-1, 0, 0}
                               << QList<double>{-1, 0, 0} << QList<double>{0, 0, 0, 1};
        QTest::newRow("white") << qRgb(255, 255, 255) << QList<double>{-1, 0, 1}
                               << QList<double>{-1, 0, 1} << QList<double>{0, 0, 0, 0};
        QTest::newRow("orange") << qRgb(255, 102, 0) << QList<double>{1 / 15.0, 1, 1}
                                << QList<double>{1 / 15.0, 1, 0.5} << QList<double>{0, 0.6, 1, 0};
        QTest::newRow("dull blue")
            << qRgb(51, 102, 153) << QList<double>{7 / 12.0, 2 / 3.0, 0.6}
            << QList<double>{7 / 12.0, 0.5, 0.4} << QList<double>{2 / 3.0, 1 / 3.0, 0, 0.4};
        QTest::newRow("pink") << qRgb(255, 0, 51) << QList<double>{29 / 30.0, 1, 1}
                              << QList<double>{29 / 30.0, 1, 0.5} << QList<double>{0, 1, 0.8, 0};
    }
    void convertsColours()
    {
        QFETCH(QRgb, rgb);
        QFETCH(QList<double>, hsv);
        QFETCH(QList<double>, hsl);
        QFETCH(QList<double>, cmyk);
        const Rgb color = fromQRgb(rgb);
        const Hsv v = toHsv(color);
        const Hsl l = toHsl(color);
        const Cmyk k = toCmyk(color);
        const auto same = [](const QList<double>& a, const QList<double>& b) {
            return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                              [](double x, double y) { return std::abs(x - y) < 1e-9; });
        };
        QVERIFY(same({v.hue, v.saturation, v.value}, hsv));
        QVERIFY(same({l.hue, l.saturation, l.lightness}, hsl));
        QVERIFY(same({k.cyan, k.magenta, k.yellow, k.black}, cmyk));
        QCOMPARE(toQRgb(toRgb(v)), rgb);
        QCOMPARE(toQRgb(toRgb(l)), rgb);
        QCOMPARE(toQRgb(toRgb(k)), rgb);
    }

    void cutsChannelsFromSixteenBits()
    {
        QCOMPARE(toChannel8(0.998), 255);
        QCOMPARE(toChannel8(0.5), 128);
        QCOMPARE(toChannel8(0.25), 64);
        QCOMPARE(toChannel8(-1.0), 0);
        QCOMPARE(toChannel8(2.0), 255);
    }

    void knowsEmptyVariants()
    {
        QVERIFY(isEmptyVariant(QVariant()));
        QVERIFY(isEmptyVariant(QString()));
        QVERIFY(!isEmptyVariant(QString("")));
        QVERIFY(isEmptyVariant(QSize(0, 0)));
        QVERIFY(!isEmptyVariant(QSize(0, 1)));
        QVERIFY(isEmptyVariant(QPixmap()));
        QVERIFY(!isEmptyVariant(QPixmap(1, 1)));
        QVERIFY(!isEmptyVariant(0));
    }

    void limitsPictures()
    {
        QVERIFY(isUsableImageSize({1, 1}));
        QVERIFY(isUsableImageSize({4000, 3000}));
        QVERIFY(!isUsableImageSize({0, 10}));
        QVERIFY(!isUsableImageSize({-1, -1}));
        QVERIFY(!isUsableImageSize({32768, 1}));
        QVERIFY(isUsableImageSize({32767, 1}));
    }

    /// As containers, services and logins show them.
    void knowsTheMemoryOfAContainer_data()
    {
        QTest::addColumn<QString>("groups");
        QTest::addColumn<QStringList>("limits");
        QTest::addColumn<qint64>("bytes");
        constexpr qint64 NONE = std::numeric_limits<qint64>::max();
        QTest::newRow("container") << "0::/\n" << QStringList{"memory.max 5000"} << qint64(5000);
        QTest::newRow("no limit") << "0::/a/b\n" << QStringList{"a/b/memory.max max"} << NONE;
        QTest::newRow("limit around it")
            << "0::/a/b c\n"
            << QStringList{"a/b c/memory.max 7000", "a/memory.max 6000"} << qint64(6000);
        const QString older = "5:pids:/other\n4:memory:/a/b\n0::/\n";
        QTest::newRow("older container")
            << older << QStringList{"memory/memory.limit_in_bytes 5000"} << qint64(5000);
        QTest::newRow("older service")
            << older
            << QStringList{"memory/a/b/memory.limit_in_bytes 5000",
                           "memory/other/memory.limit_in_bytes 10",
                           "memory/memory.limit_in_bytes 9223372036854771712"}
            << qint64(5000);
        QTest::newRow("another system") << QString() << QStringList() << NONE;
    }
    void knowsTheMemoryOfAContainer()
    {
        QFETCH(QString, groups);
        QFETCH(QStringList, limits);
        const QTemporaryDir root;
        const auto write = [&](const QString& path, const QString& text) {
            QDir(root.path()).mkpath(QFileInfo(path).path());
            QFile file(root.filePath(path));
            QVERIFY(file.open(QFile::WriteOnly) && file.write(text.toUtf8()) >= 0);
        };
        write("proc/self/cgroup", groups);
        for (const QString& limit : limits)
            write("sys/fs/cgroup/" + limit.section(' ', 0, -2), limit.section(' ', -1) + '\n');
        QTEST(memoryOfGroups(root.path()), "bytes");
    }

    /// Each damaged file would be blamed on it.
    void smallMachinesDontLackMemory()
    {
        constexpr int MUCH_MORE_THAN_THERE_IS = 100;
        QVERIFY(!lacksMemory(MUCH_MORE_THAN_THERE_IS * largestImageMemory()));
    }

    /// Parts of pictures that many threads computed don't stay with each of them.
    void givesFreedMemoryBack()
    {
#ifdef __SANITIZE_ADDRESS__
        QSKIP("The sanitizer keeps freed memory for a while");
#endif
        returnFreedMemory();
        constexpr int PART = 16'000'000;
        constexpr int THREADS = 16;
        const qint64 before = residentMemory();
        QThreadPool pool;
        pool.setMaxThreadCount(THREADS);
        for (int i = 0; i < THREADS; ++i)
            pool.start([] {
                for (int round = 0; round < 3; ++round) QByteArray(PART, 'x');
            });
        pool.waitForDone();
        QVERIFY(residentMemory() - before < THREADS * PART / 4);
    }
};

static const TestCase<SharedHelpersTest> sharedHelpersTest("SharedHelpersTest");
#include "SharedHelpersTest.moc"
