#include "FullDisk.h"
#include "HelperProcesses.h"
#include "NodeRig.h"
#include "TestCase.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_status.h"
#include "kyx_nodes/hvkn_scriptnodehandler.h"

#include <QDomDocument>

using namespace HVKYXNodes;

/// Takes the messages of scripts.
class ScriptLog : public QObject
{
    Q_OBJECT

public:
    ScriptLog()
    {
        connect(this, &ScriptLog::scriptErrorText, this, [this](auto text) { errors += text; });
        connect(this, &ScriptLog::scriptDebugText, this, [this](auto text) { texts += text; });
    }

    QStringList errors;
    QStringList texts;

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();
};

/// Cancels a tenth of a second after it was made.
class Impatient : public HVUtils::StatusObserver
{
public:
    Impatient() { m_timer.start(); }
    bool cancelationRequested() override { return m_timer.elapsed() >= 100; }
    qint64 elapsed() const { return m_timer.elapsed(); }

private:
    QElapsedTimer m_timer;
};

/// Never cancels: without an observer, a script that takes long on a busy machine would be ended.
struct Patient : HVUtils::StatusObserver
{
    bool cancelationRequested() override { return false; }
};

/// What scripts may take as long as it lives, whatever the machine has.
struct MemoryOfScripts
{
    explicit MemoryOfScripts(qint64 bytes) { ScriptProcess::setLargestMemory(bytes); }
    ~MemoryOfScripts() { ScriptProcess::setLargestMemory(HVUtils::largestImageMemory()); }
};

/// A script node that is bound to a script.
struct ScriptRig : NodeRig
{
    explicit ScriptRig(const QString& code, const QImage& image = varied(40, 30))
        : NodeRig("operator.script", image)
    {
        observer = &patient;
        bind(code);
    }
    void bind(const QString& code)
    {
        record.code = code;
        KYXScriptNodeHandler::bind(&log, node, &record);
    }

    void connectResult()
    {
        connect(node, "out", graph.findFirstNode(NodeFilteredImage::m_descriptor.uuid, false),
                "rgb");
    }

    Patient patient;
    ScriptLog log;
    KYXScriptNode record{"test"};
};

/// A script whose getSample() has this body, with further members of its class.
static QString sampling(const QString& body, const QString& members = {},
                        const QString& globals = {})
{
    return globals + "\nclass KYXScript {\n" + members +
           "\nRgb@ getSample(Instance &i, int x, int y) { Rgb c; " + body + " return c; } }";
}

class ScriptTest : public QObject
{
    Q_OBJECT

private slots:
    void computesPixels_data();
    void computesPixels();
    void keepsArraysFromTheirElements_data();
    void keepsArraysFromTheirElements();
    void endsWhatNobodyWaitsFor_data();
    void endsWhatNobodyWaitsFor();
    void endsWhatFillsTheMemory_data();
    void endsWhatFillsTheMemory();
    void givesMemoryBack();
    void staysWithinTheLimitForFiles();
    void refusesWhatWouldHangTheCompiler_data();
    void refusesWhatWouldHangTheCompiler();
    void outlivesWhatCrashesTheCompiler_data();
    void outlivesWhatCrashesTheCompiler();
    void endsEndlessParameters();
    void endsWhatNobodyCanCancel();
    void sharesTablesOfTheFirstInstance();
    void saysWhatIsWrong();
    void declaresParameters();
    void keepsValuesOfParameters();
    void bindsTwoNodesToOneScript();
};

static TestCase<ScriptTest> test("ScriptTest");

void ScriptTest::computesPixels_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<unsigned int>("colour"); // at (3, 2), where the source has 0x131139
    const auto row = [](const char* name, const QString& code, unsigned int colour) {
        QTest::newRow(name) << code << colour;
    };
    const auto red = [](const QString& expression) {
        return sampling("c.red = int(" + expression + ");");
    };
    row("low bytes", sampling("c.red = 300; c.green = -1; c.blue = 128;"), 0x2CFF80);
    row("new colours are black", sampling(""), 0);
    row("source", sampling("return i.getSourcePixel(x, y);"), 0x131139);
    row("beyond the corner", sampling("return i.getSourcePixel(x - 4, -2000000000);"), 0x000000);
    row("size", sampling("c.red = i.getSourceWidth(); c.green = i.getSourceHeight();"), 0x281E00);
    row("least and most",
        sampling("Rgb@ s = i.getSourcePixel(x, y); c.red = s.min(); c.blue = s.max();"), 0x110039);
    row("no class", "class Other {}", 0x808080);
    row("no constructor without arguments", "class KYXScript { KYXScript(int) {} }", 0x808080);
    row("no getSample()", "class KYXScript {}", 0x808080);
    row("null", sampling("return null;"), 0x808080);
    row("exception", sampling("int[] a; a[3] = 1;"), 0x808080);
    row("properties", sampling("c.red = five;", "int get_five() { return 5; }"), 0x050000);
    row("globals", sampling("c.red = table[x];", {}, "const int[] table = {1, 2, 3, 4};"),
        0x040000);
    row("maths", red("sqrt(16.0f) + max(x, 1)").replace("max(x, 1)", "x"), 0x070000);
    row("values by name",
        sampling("i.setNamedInt('n', 7); c.red = i.getNamedInt('n');"
                 "c.green = int(i.getNamedDouble('n'));"
                 "c.blue = i.containsNamed('n') && !i.containsNamed('m') &&"
                 "         i.getNamedFloat('m') == 0 ? 1 : 0;")
            .replace('\'', '"'),
        0x070701);
    row("arrays are copied",
        sampling("int[] a = {5, 6}; i.setNamedIntArray('a', a); a[1] = 9;"
                 "i.getNamedIntArray('a')[0] = 9; int[] b = i.getNamedIntArray('a');"
                 "c.red = b.length(); c.green = b[0]; c.blue = b[1];")
            .replace('\'', '"'),
        0x020506);
    row("arrays of another type are empty",
        sampling("int[] a(1000); i.setNamedIntArray('a', a);"
                 "double[]@ d = i.getNamedDoubleArray('a'); d.resize(2000); d[1999] = 1;"
                 "c.red = i.getNamedFloatArray('a').length() + i.getNamedIntArray('b').length();"
                 "double[] e = {0.5, 2.5}; i.setNamedDoubleArray('a', e);"
                 "c.green = int(i.getNamedDoubleArray('a')[1] * 2);")
            .replace('\'', '"'),
        0x000500);
    row("replaced arrays",
        sampling("int[] a(100); for (int n = 0; n < 10; n++) i.setNamedIntArray('a', a);")
            .replace('\'', '"'),
        0);
    row("texts of numbers",
        sampling("string t = formatInt(-42, '0', 6) + formatFloat(2.55, '', 0, 1) + "
                 "formatUInt(255, 'h');"
                 "c.red = t == '-000422.5ff' || t == '-000422.6ff' ? 1 : 0;"
                 "c.green = formatInt(5, 'l', 3) == '5  ' ? 1 : 0; c.blue = parseInt('12');")
            .replace('\'', '"'),
        0x01010C);
    row("formats beyond their buffer",
        sampling("c.red = formatInt(1, '', 4294967266).length() >= 1000 ? 1 : 0;"
                 "c.green = formatFloat(1.0, '', 100000, 4294867246).length() >= 1000 ? 1 : 0;"
                 "c.blue = ::formatUInt(1, '', 4294967266).length() >= 1000 ? 1 : 0;")
            .replace('\'', '"'),
        0x010101);
    row("sorting",
        sampling(
            "int[] a = {3, 1, 2}; a.sortAsc(); c.red = a[0] * 100 + a[1] * 10 + a[2];"
            "string[] s = {'a', 'c', 'b'}; s.sortDesc(); c.green = s[0] == 'c' && s[2] == 'a' ? 1 "
            ": 0;"
            "float[] f(50, sqrt(-1)); for (int n = 0; n < 25; n++) f[n * 2] = 50 - n; f.sortAsc();"
            "c.blue = int(f[0]);")
            .replace('\'', '"'),
        0x7B011A);
    row("sorting by a function",
        sampling("int[] a = {3, 1, 2}; a.sort(function(a, b) { return a > b; });"
                 "c.red = a[0]; c.green = a[1]; c.blue = a[2];"),
        0x030201);
    row("searching",
        sampling("string s = 'abcabc'; c.red = s.findFirst('c') * 16 + s.findLast('c');"
                 "c.green = s.findFirst('x') == -1 ? 1 : 0; s.resize(2); c.blue = s.length();")
            .replace('\'', '"'),
        0x250102);
    row("too many copies of a text",
        sampling("string[] a(100000, s);", "string s; KYXScript() { s.resize(16000000); }"),
        0x808080);
    row("runaway recursion", sampling("c.red = f(1);", "int f(int n) { return f(n + 1) + 1; }"),
        0x808080);
}

void ScriptTest::computesPixels()
{
    QFETCH(QString, code);
    QFETCH(unsigned int, colour);
    // Few pixels, since some take long; all threads take part.
    ScriptRig rig(code, NodeRig::varied(40, 30));
    rig.feedImage("in");
    if (QByteArray(QTest::currentDataTag()).startsWith("runaway")) {
        rig.graph.setUp(NodeRig::varied(4, 3));
    }
    const QImage result = rig.run("out");
    QCOMPARE(rig.log.errors.join("; "), QString());
    QCOMPARE(QString::number(result.pixel(3, 2) & 0xFFFFFF, 16), QString::number(colour, 16));
}

/// Arrays run code of what they hold, which may change them meanwhile.
void ScriptTest::keepsArraysFromTheirElements_data()
{
    QTest::addColumn<QString>("code");
    const auto row = [](const char* name, const QString& elements, const QString& body) {
        const QString loop = "for (int n = 1; n < 20; n++) { " + body + " }";
        QTest::newRow(name) << sampling(loop, {}, "int calls = 0; E[] g; E[] h;\n" + elements);
    };
    const QString change = " if (calls++ % 7 == 0) { g.resize(0); h.resize(0); } ";
    row("constructor", "class E { int[] x(100); E() {" + change + "} }",
        "g.resize(n); g.insertLast(E()); g.insertAt(0, E()); g.insertAt(1, g);");
    row("destructor", "class E { int[] x(100); ~E() {" + change + "} }",
        "g.resize(50 + n); g.removeAt(1); g.removeLast(); g.removeRange(3, 5); g.resize(0);");
    row("assignment",
        "class E { int[] x(100); E& opAssign(const E &in) {" + change + "return this; } }",
        "g.resize(30); h.resize(20); g = h; h = g; E[] copy(5, E()); g = copy;");
    row("order",
        "class E { int[] x(100); int opCmp(const E &in) const {" + change + "return 1; } }",
        "g.resize(30); g.sortAsc(); g.sortDesc(1, 5);");
    row("equality",
        "class E { int[] x(100); bool opEquals(const E &in) const {" + change + "return true; } }",
        "g.resize(30); h.resize(30); g.find(E()); calls = 0; if (g == h) g.reverse();");
    row("function",
        "class E {} int[] a; bool f(const int &in, const int &in) { a.resize(0); return true; }",
        "a.resize(30); a.sort(f);");
    row("method of an element",
        "class E { int[] x(9); void f() { g.resize(0); int[] y(9); x = y; } }",
        "g.resize(5); g[3].f();");
    row("forgotten array", "class E { E() { @k = null; } ~E() { @k = null; } } E[]@ k;",
        "@k = E[](); k.resize(5);");
}

void ScriptTest::keepsArraysFromTheirElements()
{
    QFETCH(QString, code);
    ScriptRig rig(code, NodeRig::varied(9, 9));
    QCOMPARE(rig.log.errors.join("; "), QString());
    QCOMPARE(rig.sample("out"), 0u);
}

void ScriptTest::endsWhatNobodyWaitsFor_data()
{
    QTest::addColumn<QString>("code");
    const auto row = [](const char* name, const QString& code) { QTest::newRow(name) << code; };
    const QString loop = "while (true) {}";
    row("getSample", sampling(loop));
    row("onFilterStart", sampling({}, "void onFilterStart(Instance &i) { " + loop + " }"));
    row("worker's onFilterStart",
        sampling({}, "void onFilterStart(Instance &i) { if (i.containsNamed(\"a\")) " + loop +
                         " i.setNamedInt(\"a\", 1); }"));
    row("constructor", sampling({}, "KYXScript() { " + loop + " }"));
    row("destructor", sampling({}, "~KYXScript() { " + loop + " }"));
    row("global variable", sampling({}, {}, "int f() { " + loop + " return 1; } int g = f();"));
    row("destructor of global variables",
        sampling({}, {}, "class D { ~D() { " + loop + " } } D[] d(1000);"));
    row("destructors in a circle",
        sampling("D d; @d.other = d;", {}, "class D { D@ other; ~D() { " + loop + " } }"));
    row("destructor within getSample", sampling("D d;", {}, "class D { ~D() { " + loop + " } }"));
    row("loop around exceptions",
        sampling("while (true) { try { f(0); } catch { } }", "void f(int n) { f(n + 1); }"));
    row("sorting", sampling("int[] a(3000000); for (int n = 0; n < 3000000; n++) a[n] = -n;"
                            "while (true) { a.sortDesc(); a.sortAsc(); }"));
    row("sorting objects",
        sampling("O[] a(1900); while (true) a.sortAsc();", {},
                 "class O { int opCmp(const O &in o) const { while (true) {} return 1; } }"));
    row("searching", sampling("string a = 'a'; while (a.length() < 10000000) a += a;"
                              "string b = a.substr(0, 5000000) + 'b'; while (true) a.findFirst(b);")
                         .replace('\'', '"'));
    row("searching arrays", sampling("int[] a(100000000); while (true) a.find(1);"));
    row("messages", sampling("while (true) i.debug('text');").replace('\'', '"'));
    row("many questions",
        sampling("for (int n = 0; true; n++) i.getIntParameterValue('p' + n);").replace('\'', '"'));
}

void ScriptTest::endsWhatNobodyWaitsFor()
{
    QFETCH(QString, code);
    QElapsedTimer timer;
    {
        ScriptRig rig(code);
        rig.connectResult();
        Impatient observer;
        rig.graph.filter(&observer);
        QVERIFY2(observer.elapsed() < ENDLESS, QByteArray::number(observer.elapsed()));
        QVERIFY(rig.log.texts.size() <= 2000);
        timer.start();
    }
    QVERIFY2(timer.elapsed() < ENDLESS, QByteArray::number(timer.elapsed()));
}

void ScriptTest::endsWhatFillsTheMemory_data()
{
    QTest::addColumn<QString>("code");
    const auto row = [](const char* name, const QString& code) {
        QTest::newRow(name) << QString(code).replace('\'', '"');
    };
    row("one array", sampling("double[] a(100000000); c.red = 1;"));
    row("arrays", sampling("int[][] a; while (true) { int[] b(1000000); a.insertLast(b); }"));
    row("objects", sampling("L@ last; while (true) { L l; @l.next = last; @last = l; }", {},
                            "class L { L@ next; int[] a(100); }"));
    row("objects in arrays",
        sampling("L@[] all; while (true) { L l; l.others = all; all.insertLast(l);"
                 "  if (all.length() > 50) all.resize(0); }",
                 {}, "class L { L@[] others; L@ self; L() { @self = this; } }"));
    row("texts", sampling("string s = 'a'; while (true) s += s;"));
    row("values by name", sampling("int[] a(100000); for (int n = 0; true; n++)"
                                   "  i.setNamedIntArray('a' + n, a);"));
    row("before the run", sampling({}, "void onFilterStart(Instance &i) {"
                                       "  string s = 'a'; while (true) s += s; }"));
    QString joined = "string s; s.resize(2000000); string t = s";
    for (int n = 0; n < 200; ++n) joined += " + s";
    row("texts in one expression", sampling(joined + ";"));
    row("a million small objects", sampling({},
                                            "void onFilterStart(Instance &i) { O@[] all(1100000);"
                                            "  for (int n = 0; n < 1100000; n++) @all[n] = O(); }",
                                            "class O { int a; }"));
}

void ScriptTest::endsWhatFillsTheMemory()
{
#ifdef __SANITIZE_ADDRESS__
    QSKIP("The sanitizer needs memory to end a process that has none");
#endif
    const MemoryOfScripts memory(300 << 20);
    QFETCH(QString, code);
    ScriptRig rig(code);
    rig.connectResult();
    // Cancels so late that the memory ends the script first, on a busy machine too.
    struct Deadline : Impatient
    {
        bool cancelationRequested() override { return elapsed() > 120'000; }
    } observer;
    QCOMPARE(rig.graph.filter(&observer), -1);
    QCOMPARE(rig.graph.failure(), "Script Error: The script crashed or took too much memory");
}

void ScriptTest::givesMemoryBack()
{
#ifdef __SANITIZE_ADDRESS__
    QSKIP("The sanitizer keeps what was freed, to find out who still uses it");
#endif
    const MemoryOfScripts memory(1 << 30);
    // Small blocks are what the allocator would keep.
    ScriptRig rig(sampling("c.red = 5;",
                           "void onFilterStart(Instance &i) { O@[] all(900000);"
                           "  for (int n = 0; n < 900000; n++) @all[n] = O(); }",
                           "class O { double a; double b; double c; double d; double e; }"));
    QCOMPARE(rig.sample("out"), 0x050000u);
    const QList<pid_t> processes = helperProcesses("scripts");
    QCOMPARE(processes.size(), 1);
    const auto megabytes = [&] { return ProcessUse(processes.first()).bytes >> 20; };
    QTRY_VERIFY(megabytes() > 0 && megabytes() < 100);
}

/// It counts for the memory that a picture and its result share with the process.
void ScriptTest::staysWithinTheLimitForFiles()
{
    ScriptRig small(sampling("c.red = 5;"));
    ScriptRig large(sampling("c.red = 5;"), NodeRig::varied(400, 300));
    large.connectResult();
    endWaitingProcesses("scripts");
    const FullDisk limit(1 << 19);
    QCOMPARE(small.sample("out"), 0x050000u);
    QCOMPARE(large.graph.filter(nullptr), -1);
    QCOMPARE(large.graph.failure(), "Script Error: The script can't be started");
}

void ScriptTest::refusesWhatWouldHangTheCompiler_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<int>("line");
    const auto row = [](const char* name, const QString& code, int line) {
        QTest::newRow(name) << code << line;
    };
    row("brackets", "\nint f() { return " + QString(4000, '(') + '1' + QString(4000, ')') + "; }",
        2);
    row("arrays", '\n' + QString("array<").repeated(24) + "int" + QString(24, '>') + " a;", 2);
    row("arrays without end", QString("array<").repeated(24), 1);
    row("arrays by brackets", "int" + QString("[]").repeated(24) + " a;", 1);
    row("arrays in both ways", "array<int[][]>[] a;", 1);
    row("conditions", "int f(int x) { return " + QString("x>0?1:").repeated(1000) + "1; }", 1);
    row("arguments", "void f(" + QString("int,").repeated(24'000) + "int) {}", 1);
    row("length", QString(100'001, '\n'), 1);
}

void ScriptTest::refusesWhatWouldHangTheCompiler()
{
    QFETCH(QString, code);
    QFETCH(int, line);
    QElapsedTimer timer;
    timer.start();
    ScriptRig rig(code);
    QVERIFY2(timer.elapsed() < ENDLESS, QByteArray::number(timer.elapsed()));
    QCOMPARE(rig.log.errors.size(), 1);
    QVERIFY(rig.log.errors.first().startsWith(
        QString("<font color='#ff0000'>Script Error</font>: Line %1, ").arg(line)));
    QVERIFY(rig.run("out").isNull());
}

void ScriptTest::outlivesWhatCrashesTheCompiler_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<QString>("reason");
    // Newer versions of the language explain what crashes older ones.
    const QString unknown = "Script Error: (The script can't be compiled|Line \\d+, )";
    QTest::newRow("forgotten type")
        << "class A { void f() {} }\nclass B : A { f() override {} }"
        << "Script Error: Line 2, Method 'B::f' is missing the return type";
    QTest::newRow("is between numbers") << sampling("c.red = c.red is c.green;") << unknown;
    QTest::newRow("member of null") << sampling("c.red = null.x;") << unknown;
    QTest::newRow("loops") << sampling(QString("for(;;)").repeated(12'000) + "{}") << unknown;
}

void ScriptTest::outlivesWhatCrashesTheCompiler()
{
    QFETCH(QString, code);
    QFETCH(QString, reason);
    const auto memories = [] {
        const QFileInfoList files = QDir("/proc/self/fd").entryInfoList(QDir::System | QDir::Files);
        return std::count_if(files.begin(), files.end(), [](const QFileInfo& file) {
            return file.symLinkTarget().contains("memfd:scripts");
        });
    };
    ScriptRig sound(sampling("c.red = 5;"));
    QCOMPARE(sound.sample("out"), 0x050000u);
    const auto before = memories();
    QVERIFY(before > 0);
    for (int times = 0; times < 2; ++times) {
        ScriptRig rig(code);
        QVERIFY(rig.run("out").isNull());
        QVERIFY2(QRegularExpression('^' + reason).match(rig.graph.failure()).hasMatch(),
                 qPrintable(rig.graph.failure()));
        QCOMPARE(sound.sample("out"), 0x050000u);
    }
    // A process that did not crash waits for the next script.
    QVERIFY(memories() <= before + 1);
}

/// A script may declare too much, for too long.
void ScriptTest::endsEndlessParameters()
{
    QElapsedTimer timer;
    timer.start();
    const ScriptRig rig("class KYXScript { void onParameterContainer(ParameterContainer &c) {"
                        "ListParameter list; for (int n = 0; n < 1000; n++) list.addListItem(\"\");"
                        "c.addListParameter(\"a\", \"A\", list);"
                        "while (true) c.addIntParameter(\"b\", \"B\", 1, 0, 9); } }");
    QVERIFY2(timer.elapsed() < ENDLESS, QByteArray::number(timer.elapsed()));
    const HVUtils::IParameterContainer* params = rig.node->paramContainer();
    QCOMPARE(params->paramLists().first().parameters.size(), 200);
    const HVUtils::ListParameter* list = *params->getParamByName("a");
    QCOMPARE(list->items().size(), 200);
    QVERIFY(rig.log.errors.join("").contains("took too long"));
}

void ScriptTest::endsWhatNobodyCanCancel()
{
    ScriptRig rig(sampling("while (true) {}"));
    rig.observer = nullptr;
    QElapsedTimer timer;
    timer.start();
    QImage preview(20, 20, QImage::Format_RGB32);
    QCOMPARE(rig.node->getPreview(&preview), 0);
    QCOMPARE(preview.pixel(5, 5), 0xFF808080u);
    QVERIFY(rig.run("out").isNull());
    QCOMPARE(rig.graph.failure(), "Script Error: The script took too long");
    QVERIFY2(timer.elapsed() < ENDLESS, QByteArray::number(timer.elapsed()));
}

void ScriptTest::sharesTablesOfTheFirstInstance()
{
    ScriptRig rig(
        sampling("c.red = i.getNamedIntArray('table')[0]; c.green = i.getNamedInt('own');"
                 "c.blue = int(i.getNamedFloat('f') * 2);",
                 "void onFilterStart(Instance &i) {"
                 "  if (i.containsNamed('table')) { i.setNamedInt('own', 2); return; }"
                 "  int[] a = {7}; i.setNamedIntArray('table', a); i.setNamedFloat('f', 1.5f);"
                 "  i.debug('made'); }")
            .replace('\'', '"'),
        NodeRig::varied(200, 100));
    QCOMPARE(rig.run("out").pixel(150, 80) & 0xFFFFFF, 0x070203u);
    QCOMPARE(rig.log.texts, QStringList("made"));
    // The next run starts from nothing.
    rig.run("out");
    QCOMPARE(rig.log.texts, QStringList({"made", "made"}));
}

void ScriptTest::saysWhatIsWrong()
{
    ScriptRig broken("class KYXScript\n{\n  int a = formatInt();\n}");
    QVERIFY(broken.log.errors.first().startsWith(
        "<font color='#ff0000'>Script Error</font>: Line 3, "));
    QVERIFY(broken.log.errors.first().contains("formatInt()"));
    QVERIFY(broken.run("out").isNull());

    // Some versions of the language have it. It can crash or take hours.
    ScriptRig pattern(sampling("string s; uint n; c.red = s.regexFind(s, 0, n);"));
    QVERIFY(pattern.log.errors.join("").contains("regexFind"));

    ScriptRig unknown(sampling("c.red = i.getIntParameterValue(\"gone\");"
                               "return i.getColorParameterValue(\"lost\");"));
    QCOMPARE(unknown.sample("out"), 0u);
    QCoreApplication::processEvents();
    unknown.log.errors.sort();
    const QString text = "<font color='#ffff00'>Unknown Parameter</font>: <i>%1</i>";
    QCOMPARE(unknown.log.errors, QStringList({text.arg("gone"), text.arg("lost")}));
}

static const QString PARAMETERS = QString(R"(
    class KYXScript
    {
        void onParameterContainer(ParameterContainer &c)
        {
            c.addGroupBox('box', 'Box');
            c.addIntParameter('k', 'K', 5, 1, 50);
            c.addFloatParameter('f', 'F', 0.5f, 0, 1);
            c.addCheckBoxParameter('check', 'Check', 1);
            ListParameter list;
            c.addListParameter('empty', 'Empty', list);
            list.addListItem('one');
            list.addListItem('two');
            c.addListParameter('list', 'List', list);
            c.addListParameter('none', 'None', null);
            Rgb rgb;
            rgb.red = 255;
            rgb.blue = 128;
            c.addColorParameter('rgb', 'Colour', rgb);
            c.addColorParameter('null', 'Null', null);
        }
        Rgb@ getSample(Instance &i, int x, int y)
        {
            Rgb c;
            c.red = i.getIntParameterValue('k');
            c.green = i.getCheckBoxParameterValue('check') * 16 + i.getListParameterValue('list');
            c.blue = i.getColorParameterValue('rgb').blue + int(i.getFloatParameterValue('f') * 2) +
                     i.getIntParameterValue('f');
            return c;
        }
    })")
                                      .replace('\'', '"');

void ScriptTest::declaresParameters()
{
    ScriptRig rig(PARAMETERS);
    QList<HVUtils::ParameterList>& lists = rig.node->paramContainer()->paramLists();
    QCOMPARE(lists.size(), 2);
    QCOMPARE(lists[0].name, "customContainer");
    QCOMPARE(lists[1].name, "script");
    QStringList found;
    for (const HVUtils::Parameter* parameter : std::as_const(lists[0].parameters))
        found += QString("%1 %2 %3 %4")
                     .arg(parameter->name(), parameter->uiText())
                     .arg(parameter->type())
                     .arg(parameter->displayFlags());
    QCOMPARE(found, QStringList({"box Box 1 1", "k K 3 5", "f F 2 5", "check Check 5 1",
                                 "list List 7 5", "rgb Colour 6 5"}));
    const HVUtils::Color color = rig.node->paramContainer()->getColorParam("rgb");
    QCOMPARE(color.red, 1.0f);
    QCOMPARE(color.blue, 0.21951973f);
    QCOMPARE(rig.sample("out"), 0x051081u);

    // Values reach previews too, and who listens to the node hears of them.
    struct Listener : HVNodes::NodeSubscriber
    {
        void notify(HVNodes::Node*, Event event) override { changes += event == ParametersChanged; }
        int changes = 0;
    } listener;
    listener.subscribe(rig.node);
    rig.set("k", 50).set("list", 1);
    QImage preview(9, 9, QImage::Format_RGB32);
    QCOMPARE(rig.node->getPreview(&preview), 0);
    QCOMPARE(preview.pixel(5, 5), 0xFF321181u);
    QCOMPARE(listener.changes, 2);
}

void ScriptTest::keepsValuesOfParameters()
{
    ScriptRig rig(PARAMETERS);
    rig.set("k", 9);
    rig.node->paramContainer()->paramLists()[0].active = false;
    std::unique_ptr<QDomDocument> document(rig.graph.store(rig.graph.nodes(), false, false, false));

    // Through a program without the script, and back.
    for (int i = 0; i < 2; ++i) {
        KYXNodeGraph graph;
        QCOMPARE(graph.load(document->documentElement(), true, HVNodes::LoadAllConnections), 0);
        HVNodes::Node* node = graph.findFirstNode(NodeScript::m_descriptor.uuid, false);
        QCOMPARE(node->paramContainer()->paramLists().size(), 1);
        document.reset(graph.store(graph.nodes(), false, false, false));
        for (int times = 0; times < 2; ++times) {
            KYXScriptNodeHandler::bind(&rig.log, node, &rig.record);
            QCOMPARE(node->paramContainer()->paramLists().size(), 2);
            QCOMPARE(node->paramContainer()->getIntParam("k"), 9);
            QVERIFY(!node->paramContainer()->paramLists()[0].active);
        }
    }
}

void ScriptTest::bindsTwoNodesToOneScript()
{
    ScriptRig rig(PARAMETERS);
    {
        const std::unique_ptr<HVNodes::Node> other(NodeScript::m_descriptor.create(-1));
        KYXScriptNodeHandler::bind(&rig.log, other.get(), &rig.record);
        other->paramContainer()->setIntParam("k", 20);
        QVERIFY(rig.record.paramContainer);
    }
    QVERIFY(!rig.record.paramContainer);
    QCOMPARE(rig.sample("out"), 0x051081u);
}

#include "ScriptTest.moc"
