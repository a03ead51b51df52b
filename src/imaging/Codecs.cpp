#include "imaging/Codecs.h"

#include <QCoreApplication>
#include <QLibrary>

const imaging::Codecs* imaging::codecs()
{
    static const Codecs* const result = []() -> const Codecs* {
        // Programs, tests and benchmarks have their own folders, all beside that of the modules.
        QLibrary module(QCoreApplication::applicationDirPath() + "/../plugins/tessaro_codecs");
        using Entry = const Codecs* (*)();
        const auto entry = reinterpret_cast<Entry>(module.resolve("tessaroCodecs"));
        if (!entry)
            qWarning("Most picture formats are missing: %s", qPrintable(module.errorString()));
        return entry ? entry() : nullptr;
    }();
    return result;
}
