#include "documents/RandomEdits.h"

#include <QApplication>
#include <QLoggingCategory>

// Runs random edits until something fails: random-edits [FIRST SEED] [COUNT]. Start one on each
// core with seeds far apart.
int main(int argc, char** argv)
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules("default.debug=false");
    const quint32 first = argc > 1 ? QByteArray(argv[1]).toUInt() : 1;
    const quint32 count = argc > 2 ? QByteArray(argv[2]).toUInt() : 1000000;
    RandomEdits edits;
    int failures = 0;
    for (quint32 seed = first; seed - first < count && failures < 10; ++seed) {
        if (seed != first && (seed - first) % 10000 == 0)
            QTextStream(stdout) << seed - first << " sequences" << Qt::endl;
        const QString error = edits.check(seed);
        if (error.isEmpty()) continue;
        ++failures;
        QTextStream(stdout) << error << Qt::endl;
    }
    QTextStream(stdout) << "done, " << failures << " failures" << Qt::endl;
    return failures ? 1 : 0;
}
