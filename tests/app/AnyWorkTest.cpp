#include "TestCase.h"

#include "AnySequence.h"
#include "widget_style/TEStyle.h"

/// All tools, menus and dialogs, used at random; `build/dev/random-edits window` goes on with it.
class AnyWorkTest : public QObject
{
    Q_OBJECT

private slots:
    void canvasAndHistoryStayRight()
    {
        TEStyle::install();
        QLoggingCategory::setFilterRules("default.debug=false");
        for (quint32 sequence = 1; sequence <= 3; ++sequence) {
            const QString error = AnySequence::check(sequence, 100);
            QVERIFY2(error.isEmpty(), qPrintable(error));
        }
    }
};

static const TestCase<AnyWorkTest> anyWorkTest("AnyWorkTest");
#include "AnyWorkTest.moc"
