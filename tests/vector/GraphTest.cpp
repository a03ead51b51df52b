/*
 * Checks how a graph sorts loose curves into paths. Curves are written as pairs of letters, turned
 * into curves that carry their own number, sorted, and read back as lists of numbers, so that both
 * the order of the paths and the order inside them are compared. Fixed rows show the joining
 * rules, and random texts are compared with a plain reference that tries each combination in turn.
 */
#include "TestCase.h"

#include "vector/Graph.h"

#include <QRandomGenerator>

using namespace te_vector;

namespace {

/// Curves named by the letters of their ends ("AB BC"), all letters lying at one place.
QList<Curve> curvesOf(const QString& text)
{
    QMap<QChar, PointPtr> points;
    // A repeated letter replaces its earlier point, so the map has to be complete before the first
    // curve is built. After that, equal letters give the same point object, which is what joins
    // curves.
    for (QChar letter : text) points.insert(letter, PointPtr(new Point({0, 0})));
    QList<Curve> curves;
    for (const QString& pair : text.split(' ', Qt::SkipEmptyParts)) {
        curves.append(Curve(points.value(pair.at(0)), points.value(pair.at(1)), {}, {}));
        // The vector's x carries the curve's number through the sorting.
        curves.last().m_startVector.setX(float(curves.size() - 1));
    }
    return curves;
}

using Runs = QList<QList<int>>;

Runs numbers(const QList<Path>& paths)
{
    Runs result;
    for (const Path& path : paths) {
        result.append(QList<int>());
        for (const Curve& curve : path.path()) result.last().append(int(curve.m_startVector.x()));
    }
    return result;
}

/// Every curve offered to every path, then every path to every other one.
QList<Path> sortedByTrying(const QList<Curve>& curves)
{
    QList<Path> paths;
    for (const Curve& curve : curves) {
        // The search stops at the first path that takes the curve, and tryAdd has then already
        // changed that path.
        const bool taken = std::any_of(paths.begin(), paths.end(),
                                       [&curve](Path& path) { return path.tryAdd(curve); });
        if (taken) continue;
        paths.append(Path());
        paths.last().addAtEnd(curve);
    }
    // Paths that were swallowed stay in the list until the end, so that the indexes remain valid,
    // and are skipped both as takers and as candidates.
    QSet<int> merged;
    for (int i = 0; i < paths.size(); ++i)
        for (int j = 0; j < paths.size(); ++j)
            if (i != j && !merged.contains(i) && !merged.contains(j) && paths[i].tryAdd(paths[j]))
                merged.insert(j);
    QList<Path> rest;
    for (int i = 0; i < paths.size(); ++i)
        if (!merged.contains(i)) rest.append(paths.at(i));
    return rest;
}

} // namespace

class GraphTest : public QObject
{
    Q_OBJECT

private slots:
    void curvesJoinByTheirPoints_data()
    {
        QTest::addColumn<QString>("curves");
        QTest::addColumn<Runs>("paths");
        QTest::newRow("none") << "" << Runs{};
        QTest::newRow("ring") << "AB BC CA" << Runs{{0, 1, 2}};
        QTest::newRow("ring from its middle") << "BC AB CA" << Runs{{1, 0, 2}};
        // Both curves end at B. Joining them would mean turning one round.
        QTest::newRow("never reversed") << "AB CB" << Runs{{0}, {1}};
        QTest::newRow("places do not join") << "AB CD" << Runs{{0}, {1}};
        // CD finds no partner at first and opens a second path. BC then extends the first one to
        // 0, 2, which finally takes in the path of CD.
        QTest::newRow("paths join late") << "AB CD BC" << Runs{{0, 2, 1}};
    }
    void curvesJoinByTheirPoints()
    {
        QFETCH(QString, curves);
        Graph graph;
        graph.makePathes(curvesOf(curves));
        QTEST(numbers(graph.pathes()), "paths");
    }

    void anyOrderGivesThePathsOfPlainTrying()
    {
        QRandomGenerator random(11);
        for (int round = 0; round < 500; ++round) {
            QString text;
            // Between 2 and 13 letters for 1 to 24 curves: few letters give many rings and
            // repeated pairs, many letters give loose pieces.
            const int letters = 2 + random.bounded(12);
            for (int i = random.bounded(1, 25); i > 0; --i)
                text += QString("%1%2 ")
                            .arg(QChar('A' + random.bounded(letters)))
                            .arg(QChar('A' + random.bounded(letters)));
            const QList<Curve> curves = curvesOf(text);
            Graph graph;
            graph.makePathes(curves);
            QVERIFY2(numbers(graph.pathes()) == numbers(sortedByTrying(curves)), qPrintable(text));
        }
    }
};

static const TestCase<GraphTest> graphTest("GraphTest");
#include "GraphTest.moc"
