#include "TestCase.h"

#include "nodes/DamagedGraphs.h"

/// Ends, without a crash, whatever a file holds. dev/damage-graphs tries a million under the
/// sanitizers.
class DamagedGraphsTest : public QObject
{
    Q_OBJECT

private slots:
    void loadingEnds()
    {
        QLoggingCategory::setFilterRules("*.debug=false");
        DamagedGraphs graphs;
        int loaded = 0;
        for (unsigned int seed = 0; seed < 500; ++seed) loaded += graphs.test(seed);
        QVERIFY(loaded > 100 && loaded < 500);
    }
};

static const TestCase<DamagedGraphsTest> damagedGraphsTest("DamagedGraphsTest");
#include "DamagedGraphsTest.moc"
