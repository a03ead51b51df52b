// A long day of work in one run: thousands of steps with all tools, menus and dialogs of the real
// window, on documents of 12 megapixels that stay open. It ends with an error when undo and redo do
// not bring back exactly what was there, when the canvas shows something else than the document, or
// when something hangs; a crash ends it, too. Each tenth tells its time and the memory in use,
// which should stay where it was in the second.
//
// Usage: build/dev/endurance [STEPS [SEED [WIDTH HEIGHT]]]. VERBOSE=1 names each step.

#include "AnyWork.h"
#include "OwnHome.h"
#include "app/Startup.h"
#include "app/TEApplication.h"
#include "documents/StepPixels.h"
#include "hv_utils/hvu_limits.h"

#include <QElapsedTimer>
#include <QLoggingCategory>

#include <algorithm>
#include <cstdio>
#include <numeric>
#include <unistd.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

constexpr int DOCUMENTS = 3;
constexpr int STEPS_A_CHECK = 10;
constexpr int SECONDS_A_STEP = 240;

/// Megabytes of memory in use, without what the allocator only keeps for later.
double usedMemory()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
    return double(HVUtils::residentMemory()) / 1e6;
}

/// Megabytes of pixels that the work itself asks for: those of the layers and of the history. What
/// both share counts once.
double pixelsOf(const AnyWork& work)
{
    QMap<const uchar*, qint64> buffers;
    for (const QImage& picture : work.layerPictures() + StepPixels::inMemory())
        buffers[picture.constBits()] = picture.sizeInBytes();
    const QList<qint64> sizes = buffers.values();
    return double(std::accumulate(sizes.begin(), sizes.end(), qint64(0))) / 1e6;
}

/// Of one tenth of the day, in megabytes.
struct Memory
{
    QList<double> all;
    /// Without the pixels that the work asks for.
    QList<double> rest;

    void measure(const AnyWork& work)
    {
        all += usedMemory();
        rest += all.last() - pixelsOf(work);
    }
    static double median(QList<double> values)
    {
        if (values.isEmpty()) return 0;
        std::sort(values.begin(), values.end());
        return values.at(values.size() / 2);
    }
};

/// Tells how a tenth of the day went, and which kinds of steps took most of its time.
void report(int step, const Memory& memory, QMap<QString, qint64>* times)
{
    std::printf("%6d steps  %6.0f MB, %6.0f without pixels  longest:", step,
                Memory::median(memory.all), Memory::median(memory.rest));
    for (int i = 0; i < 3 && !times->isEmpty(); ++i) {
        const auto longest = std::max_element(times->begin(), times->end());
        std::printf("  %s %.1f s", qPrintable(longest.key()), double(*longest) / 1000);
        times->erase(longest);
    }
    std::printf("\n");
    std::fflush(stdout);
    times->clear();
}

} // namespace

int main(int argc, char** argv)
{
    const OwnHome home;
    TEApplication application(argc, argv);
    application.takePendingFiles(); // its arguments are no files
    const Startup startup;
    if (!startup.isReady()) return 1;
    // As on a computer of 4 GB: more of the history lies on disk, and does not hide what leaks.
    StepPixels::setMemoryLimit(Q_INT64_C(1) << 30);
    QLoggingCategory::setFilterRules("default.debug=false");
    const auto amount = [&](int index, int usual) {
        return argc > index ? atoi(argv[index]) : usual;
    };
    const int steps = amount(1, 5000);
    QRandomGenerator random(quint32(amount(2, 1)));
    const bool isVerbose = qEnvironmentVariableIsSet("VERBOSE");

    MainWindow window;
    window.skipWelcomeScreen();
    window.resize(1400, 900);
    window.show();
    AnyWork work(&window, {amount(3, 4000), amount(4, 3000)}, DOCUMENTS);
    std::printf("%d documents open: %.0f MB\n", DOCUMENTS, usedMemory());

    QElapsedTimer day;
    day.start();
    QList<Memory> tenths{{}};
    QMap<QString, qint64> times;
    for (int step = 1; step <= steps; ++step) {
        alarm(SECONDS_A_STEP);
        const quint32 number = random.generate();
        if (isVerbose) std::printf("%d: %u\n", step, number);
        if (isVerbose) std::fflush(stdout);
        QElapsedTimer timer;
        timer.start();
        const QString name = work.step(number);
        const QString kind = name.section(" \"", 0, 0);
        times[kind] = std::max(times[kind], timer.elapsed());
        if (isVerbose) std::printf("  %s, %lld ms\n", qPrintable(name), timer.elapsed());
        if (step % STEPS_A_CHECK == 0) {
            const QString error = work.check();
            if (!error.isEmpty()) {
                std::printf("after %d steps, the last of them %s: %s\n", step, qPrintable(name),
                            qPrintable(error));
                return 1;
            }
            tenths.last().measure(work);
        }
        if (step % std::max(1, steps / 10) == 0) {
            report(step, tenths.last(), &times);
            tenths.append(Memory());
        }
    }
    const double second = Memory::median(tenths.value(1).all);
    const double last = Memory::median(tenths.value(9).all);
    std::printf("%.0f minutes; memory of the last tenth: %+.0f %% of the second's\n",
                double(day.elapsed()) / 60000, (last / std::max(1.0, second) - 1) * 100);
    return 0;
}
