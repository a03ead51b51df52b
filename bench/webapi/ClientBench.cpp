/*
 * Times the client's own work on data made up in memory: parsing a long JSON answer, building an
 * upload form, reading a list through its getters, and constructing interactors and methods. The
 * input is ready before the loop starts where there is any.
 */
#include "webapi/ApiInteractor.h"
#include "webapi/Json.h"
#include "webapi/KyxenMethods.h"
#include "webapi/NLPExtensionMethods.h"
#include "webapi/ScriptNodeMethods.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int MEGABYTE = 1'000'000;

/// A file as a server writes it into an answer, with an escape in each line.
void answerWithALargeFile(benchmark::State& state)
{
    const QString line = "<connection node_uid1=\\\"2\\\" node_uid2=\\\"4\\\"/>\\n";
    // Only whole lines are repeated, so no escape is cut in two: 20,000,000 / 47 gives 425,531
    // lines, or 19,999,957 characters.
    const QString file = line.repeated(20 * MEGABYTE / line.size());
    const QString json = "{\"live_kyxen\":{\"xml_content\":\"" + file + "\"}}";
    for (auto _ : state) benchmark::DoNotOptimize(Json::parse(json));
}
BENCHMARK(answerWithALargeFile)->Unit(benchmark::kMillisecond);

void formWithALargeFile(benchmark::State& state)
{
    UploadNLPExtensionMethod upload;
    // Ten bytes a million times, so 10 MB go into the form.
    upload.setXMLContent(QByteArray("<a b=\"c\"/>").repeated(MEGABYTE));
    for (auto _ : state) benchmark::DoNotOptimize(upload.data());
}
BENCHMARK(formWithALargeFile)->Unit(benchmark::kMillisecond);

void tenThousandGetters(benchmark::State& state)
{
    SearchKyxenMethod search;
    search.setAnswer(QVariantList(5000, QVariantMap{{"name", "Sepia"}, {"uuid", "sepia"}}));
    for (auto _ : state) {
        // 5000 entries with two getters each are the ten thousand calls. The last pass left the
        // method at its end, so each one starts with first().
        for (search.first(); !search.atEnd(); search.next()) {
            benchmark::DoNotOptimize(search.name());
            benchmark::DoNotOptimize(search.uuid());
        }
    }
}
BENCHMARK(tenThousandGetters)->Unit(benchmark::kMillisecond);

/// What each start of the program pays for the catalogue.
void makeTheClient(benchmark::State& state)
{
    // The six objects also die at the end of each pass, so their destructors are part of the time.
    for (auto _ : state) {
        const ApiInteractor lists({}, false);
        const ApiInteractor files({}, false);
        const DownloadKyxenListMethod filters;
        const T3DDownloadKYXScriptNodeListMethod scripts;
        const DownloadKyxenXMLContentMethod filter;
        const DownloadKYXScriptNodeXMLContentMethod script;
    }
}
BENCHMARK(makeTheClient)->Unit(benchmark::kMillisecond);

} // namespace
