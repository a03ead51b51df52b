/*
 * Drives the edit checker with a thousand numbered seeds, stopping at the first that returns an
 * error text.
 */
#include "RandomEdits.h"
#include "TestCase.h"

class RandomEditsTest : public QObject
{
    Q_OBJECT

private slots:
    void picturesAndHistoryStayRight()
    {
        QLoggingCategory::setFilterRules("default.debug=false");
        static constexpr quint32 SEQUENCES = 1000;
        // One object serves all seeds, so any state it keeps carries over.
        RandomEdits edits;
        for (quint32 seed = 1; seed <= SEQUENCES; ++seed) {
            const QString error = edits.check(seed);
            QVERIFY2(error.isEmpty(), qPrintable(error));
        }
    }
};

static const TestCase<RandomEditsTest> randomEditsTest("RandomEditsTest");
#include "RandomEditsTest.moc"
