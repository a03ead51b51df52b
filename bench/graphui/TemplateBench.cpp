#include "graphui/HVAdjective.h"
#include "graphui/HVTemplate.h"
#include "hv_utils/hvu_params.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QDomDocument>
#include <QTemporaryFile>

#include <benchmark/benchmark.h>

/// A filter of ten nodes whose template lets people change 30 parameters.
static QByteArray filterFile()
{
    HVTemplate graphTemplate;
    for (int i = 0; i < 10; ++i) {
        HVAdjective* adjective = graphTemplate.addAdjective();
        for (int k = 0; k < 3; ++k) {
            HVAttribute attribute;
            attribute.setParameter(std::make_unique<HVUtils::NumGroupParameter<float>>(
                "amount", "Amount:", nullptr, nullptr, 1, 0, 10, 1, true, HVUtils::ParamEnabled));
            adjective->setAttribute(attribute);
        }
    }
    HVKYXNodes::KYXNodeGraph graph;
    HVNodes::NodeGraph* filter = graph.addSubGraph();
    for (int i = 0; i < 10; ++i) filter->addNode(QString("operator.blend"));
    const std::unique_ptr<QDomDocument> document(graph.store(graph.nodes(), false, false, true));
    QDomElement root = document->documentElement();
    graphTemplate.store(*document, root, 0);
    return document->toByteArray();
}

/// Reads a library of installed filters as the program does when it starts; with an argument, also
/// makes the editors of all attributes.
static void loadLibrary(benchmark::State& state)
{
    QTemporaryFile file;
    if (file.open()) file.write(filterFile());
    file.close();
    for (auto _ : state) {
        for (int i = 0; i < 50; ++i) {
            HVKYXNodes::KYXNodeGraph graph;
            HVTemplate graphTemplate(file.fileName());
            if (!graphTemplate.loadNodeGraphFromFile(&graph, true, false, true))
                state.SkipWithError("The file cannot be loaded");
            if (!state.range(0)) continue;
            for (const auto& adjective : graphTemplate.adjectives())
                for (const HVAttribute& attribute : adjective->attributes())
                    benchmark::DoNotOptimize(attribute.value("atom"));
        }
    }
}
BENCHMARK(loadLibrary)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
