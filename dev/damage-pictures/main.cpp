// Opens randomly damaged copies of picture files and reports those that crash or hang the reader or
// take far more memory than their picture:
// damage-pictures COUNT FILE...
// Each number from 0 to COUNT - 1 stands for one damage, the same at every run;
// "damage-pictures only NUMBER FILE..." repeats one and leaves its file here.
// All but JPEG, PNG and Targa files are read in a process of their own, which may crash or take all
// memory (src/pictures): of these it finds only what harms the program all the same.

#include "FileContent.h"
#include "PeakMemory.h"
#include "imaging/Reader.h"

#include <QFile>
#include <QFileInfo>
#include <QGuiApplication>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QtEndian>

#include <cstdio>

#include <sys/resource.h>

namespace {

/// Where a Photoshop file has the count of its layers; -1 in other files.
qsizetype layerCount(const QByteArray& data)
{
    constexpr int HEADER = 26;
    constexpr int LENGTH = 4;
    if (!data.startsWith("8BPS")) return -1;
    qsizetype place = HEADER;
    // Behind the palette and the document's own settings.
    for (int part = 0; part < 2 && place + LENGTH <= data.size(); ++part)
        place += LENGTH + qFromBigEndian<quint32>(data.constData() + place);
    return place + 2 * LENGTH;
}

/// Places of numbers that libraries have trusted without a look: in the tables of colour profiles,
/// the names of Photoshop's channels and the count of its layers.
QList<qsizetype> trustedNumbers(const QByteArray& data)
{
    QList<qsizetype> places;
    constexpr int PROFILE_TABLE = 92;
    for (qsizetype mark = data.indexOf("acsp"); mark >= 0; mark = data.indexOf("acsp", mark + 1))
        for (int i = 0; i < 32; ++i) places.append(mark + PROFILE_TABLE + 2 * i);
    const qsizetype names = data.indexOf("8BIM\x03\xee");
    if (names >= 0) places << names + 8 << names + 10 << names + 12;
    const qsizetype count = layerCount(data);
    if (count >= 0) places.append(count);
    places.removeIf([&](qsizetype place) { return place + 2 > data.size(); });
    return places;
}

/// Changed bytes, mostly near the start where the headers are, and every fourth time a cut.
QByteArray damaged(QByteArray data, QRandomGenerator& random)
{
    const auto damage = [&](qsizetype place) {
        const char extremes[] = {'\0', '\x7f', '\x80', '\xff'};
        data[place] = random.bounded(2) ? extremes[random.bounded(4)] : char(random.bounded(256));
    };
    const QList<qsizetype> trusted = trustedNumbers(data);
    const int changes = 1 + random.bounded(8);
    for (int i = 0; i < changes && !data.isEmpty(); ++i) {
        if (!trusted.isEmpty() && random.bounded(4) == 0) {
            const qsizetype place = trusted[random.bounded(int(trusted.size()))];
            damage(place);
            damage(place + 1);
        } else {
            damage(
                random.bounded(random.bounded(2) ? qMin(int(data.size()), 256) : int(data.size())));
        }
    }
    if (random.bounded(4) == 0) data.truncate(random.bounded(int(data.size()) + 1));
    return data;
}

void readDamaged(int number, const QStringList& files, const QString& folder)
{
    QRandomGenerator random{quint32(number)};
    const QString source = files[number % files.size()];
    const QString copy = folder + "/damaged." + QFileInfo(source).suffix();
    QFile file(copy);
    if (!file.open(QIODevice::WriteOnly)) return;
    file.write(damaged(contentOf(source), random));
    file.close();
    peakMemory();
    imaging::Reader reader(copy);
    const qint64 size = qint64(reader.info().width) * reader.info().height * 4;
    for (int i = 0; i < reader.info().images; ++i) reader.load(i);
    constexpr qint64 PROGRAM = qint64(2500) << 20;
    if (const qint64 peak = peakMemory(); peak > PROGRAM + 6 * size)
        qFatal("%lld MB for a picture of %lld", peak >> 20, size >> 20);
}

/// Reads from `first` on, naming each number before it starts.
int readAll(int first, int end, const QStringList& files, const QString& folder)
{
    // A greedy reader must not take the machine down.
    constexpr rlim_t ADDRESSES = rlim_t(12) << 30;
    const rlimit limit{ADDRESSES, ADDRESSES};
    if (!qEnvironmentVariableIsSet("ASAN_OPTIONS")) setrlimit(RLIMIT_AS, &limit);
    for (int i = first; i < end; ++i) {
        std::printf("%d\n", i);
        std::fflush(stdout);
        readDamaged(i, files, folder);
    }
    return 0;
}

/// Runs readAll() in processes of their own, a new one after each crash. The number of crashes.
int watch(int count, const QStringList& files)
{
    constexpr int HANG = 60000;
    int crashes = 0;
    int told = 0;
    for (int next = 0; next < count;) {
        QProcess child;
        child.setStandardErrorFile(QProcess::nullDevice());
        child.start(QCoreApplication::applicationFilePath(),
                    QStringList{"from", QString::number(next), QString::number(count)} + files);
        while (child.waitForReadyRead(HANG)) {
            const QByteArrayList numbers = child.readAllStandardOutput().trimmed().split('\n');
            next = qMax(next, numbers.last().toInt());
            if (next >= told + 1000) std::printf("%d read\n", told = next);
            std::fflush(stdout);
        }
        const bool hangs = child.state() == QProcess::Running && !child.waitForFinished(1000);
        if (hangs) child.kill();
        child.waitForFinished();
        if (!hangs && child.exitStatus() == QProcess::NormalExit && child.exitCode() == 0) break;
        std::printf("%s %d: %s\n", hangs ? "hangs" : "crashes", next,
                    qPrintable(files[next % files.size()]));
        std::fflush(stdout);
        ++crashes;
        ++next;
    }
    return crashes;
}

} // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    QStringList arguments = application.arguments().mid(1);
    const QString first = arguments.value(0);
    const QTemporaryDir folder;
    if (first == "from" && arguments.size() > 3)
        return readAll(arguments[1].toInt(), arguments[2].toInt(), arguments.mid(3), folder.path());
    if (first == "only" && arguments.size() > 2)
        return readAll(arguments[1].toInt(), arguments[1].toInt() + 1, arguments.mid(2), ".");
    if (first.toInt() > 0 && arguments.size() > 1)
        return watch(first.toInt(), arguments.mid(1)) == 0 ? 0 : 1;
    std::printf("Usage: damage-pictures COUNT FILE...\n");
    return 2;
}
