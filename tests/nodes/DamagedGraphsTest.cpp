/*
 * Runs the damaged files of consecutive seeds and checks the time of each and the share that
 * loads.
 */
#include "TestCase.h"

#include "nodes/DamagedGraphs.h"

/// Ends, without a crash, whatever a file holds. DAMAGED_FILES sets their number, DAMAGE_SEED the
/// first one.
class DamagedGraphsTest : public QObject
{
    Q_OBJECT

private slots:
    void loadingEnds()
    {
        QLoggingCategory::setFilterRules("*.debug=false");
        // An unset variable counts as 0, so at least 500 files are tried.
        const int count = qMax(500, qEnvironmentVariableIntValue("DAMAGED_FILES"));
        const int first = qEnvironmentVariableIntValue("DAMAGE_SEED");
        DamagedGraphs graphs;
        int loaded = 0;
        for (int seed = first; seed < first + count; ++seed) {
            QElapsedTimer timer;
            timer.start();
            loaded += graphs.test(unsigned(seed));
            QVERIFY2(timer.elapsed() < ENDLESS, "seed " + QByteArray::number(seed));
        }
        // With 500 files, 101 to 499 must load: the damage has to be felt, yet leave enough graphs
        // to work with.
        QVERIFY(loaded > count / 5 && loaded < count);
    }
};

static const TestCase<DamagedGraphsTest> damagedGraphsTest("DamagedGraphsTest");
#include "DamagedGraphsTest.moc"
