// Runs random edits until something fails: random-edits [layers|window] [FIRST SEED] [COUNT]
// "layers" edits documents alone, thousands of sequences a minute; "window" uses all tools, menus
// and dialogs of the real window. Start one on each core with seeds far apart. VERBOSE=1 names each
// step before it runs, which tells where a crash came from.
#include "AnySequence.h"
#include "OwnHome.h"
#include "app/Startup.h"
#include "app/TEApplication.h"
#include "documents/RandomEdits.h"

#include <QLoggingCategory>

#include <csignal>
#include <cstdio>
#include <cstring>
#include <unistd.h>

/// What is said when a sequence hangs, which ends the program.
static char hangs[40];

int main(int argc, char** argv)
{
    const OwnHome home;
    TEApplication application(argc, argv);
    application.takePendingFiles(); // its arguments are no files
    const Startup startup;
    if (!startup.isReady()) return 1;
    QLoggingCategory::setFilterRules("default.debug=false");
    const bool inWindow = argc > 1 && !qstrcmp(argv[1], "window");
    const quint32 first = argc > 2 ? QByteArray(argv[2]).toUInt() : 1;
    const quint32 count = argc > 3 ? QByteArray(argv[3]).toUInt() : 1000000;
    const bool isVerbose = qEnvironmentVariableIsSet("VERBOSE");
    const auto say = [](const QString& text) {
        std::printf("%s\n", qPrintable(text));
        std::fflush(stdout);
    };

    std::signal(SIGALRM,
                [](int) { _exit(write(STDOUT_FILENO, hangs, std::strlen(hangs)) < 0 ? 2 : 1); });

    RandomEdits edits;
    const auto check = [&](quint32 seed) {
        if (!inWindow) return edits.check(seed);
        if (isVerbose) say(QString("sequence %1").arg(seed));
        std::snprintf(hangs, sizeof(hangs), "sequence %u hangs\n", seed);
        return AnySequence::check(seed, 100, isVerbose ? say : std::function<void(QString)>());
    };
    int failures = 0;
    for (quint32 seed = first; seed - first < count && failures < 10; ++seed) {
        if (seed != first && (seed - first) % (inWindow ? 100 : 10000) == 0)
            say(QString("%1 sequences").arg(seed - first));
        const QString error = check(seed);
        if (error.isEmpty()) continue;
        ++failures;
        say(error);
    }
    say(QString("done, %1 failures").arg(failures));
    return failures ? 1 : 0;
}
