#include "Chain.h"
#include "kyx_nodes/hvkn_scriptnodehandler.h"

#include <chrono>

using namespace HVKYXNodes;

class Relay : public QObject
{
    Q_OBJECT

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();
};

static void script(benchmark::State& state, const char* body)
{
    Chain chain;
    HVNodes::Node* node = chain.add("operator.script");
    chain.last->connect(node);
    chain.last = node;
    Relay relay;
    KYXScriptNode record("bench");
    record.code = QString(R"(
        class KYXScript
        {
            void onParameterContainer(ParameterContainer &c)
            {
                c.addIntParameter("red", "Red", 5, 0, 255);
                c.addFloatParameter("part", "Part", 0.5f, 0, 1);
            }
            Rgb@ getSample(Instance &instance, int x, int y) { %1 }
        })")
                      .arg(body);
    KYXScriptNodeHandler::bind(&relay, node, &record);
    chain.run(state);
}

#define SCRIPT(name, body)                                                                         \
    BENCHMARK_CAPTURE(script, name, body)                                                          \
        ->Unit(benchmark::kMillisecond)                                                            \
        ->MeasureProcessCPUTime()                                                                  \
        ->UseRealTime()

SCRIPT(two_parameters_and_pixel, R"(
    Rgb@ c = instance.getSourcePixel(x, y);
    c.red = instance.getIntParameterValue("red");
    c.green = int(c.green * instance.getFloatParameterValue("part"));
    return c;)");
SCRIPT(neighbours, R"(
    Rgb c;
    for (int i = -1; i <= 1; i++)
        c.red += instance.getSourcePixel(x + i, y).red;
    c.red /= 3;
    return c;)");

#include "ScriptBench.moc"
