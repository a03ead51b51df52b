#include "Chain.h"
#include "kyx_nodes/hvkn_scriptnodehandler.h"

using namespace HVKYXNodes;

class Relay : public QObject
{
    Q_OBJECT

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();
};

/// A chain of one script node.
class ScriptChain : public Chain
{
public:
    explicit ScriptChain(const char* body, int width = 4000, int height = 3000)
        : Chain(width, height)
    {
        HVNodes::Node* node = add("operator.script");
        last->connect(node);
        last = node;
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
    }

private:
    Relay relay;
    KYXScriptNode record{"bench"};
};

static void script(benchmark::State& state, const char* body)
{
    ScriptChain(body).run(state);
}

static void cancelScript(benchmark::State& state, const char* body)
{
    ScriptChain(body).cancel(state);
}

#define SCRIPT(name, body) BENCHMARK_CAPTURE(script, name, body)->Apply(onAllCores)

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

/// Has a script declare its parameters, as when a project is opened.
static void openScript(benchmark::State& state)
{
    for (auto _ : state) ScriptChain chain("return null;", 100, 100);
}
BENCHMARK(openScript)->Unit(benchmark::kMillisecond)->UseRealTime();

#define CANCEL(name, body) BENCHMARK_CAPTURE(cancelScript, name, body)->Apply(untilCancelled)

CANCEL(endless, "while (true) {} return null;");
CANCEL(sorting, R"(
    int[] a(3000000);
    for (int i = 0; i < 3000000; i++)
        a[i] = -i;
    while (true)
        a.sortAsc();
    return null;)");
CANCEL(reversing, "int[] a(50000000); while (true) a.reverse(); return null;");
CANCEL(searching, "int[] a(50000000); while (true) a.find(1); return null;");
CANCEL(objects, "Rgb@[][] all; while (true) { Rgb@[] a(100); all.insertLast(a); } return null;");

#include "ScriptBench.moc"
