#include "TestCase.h"

#include "app/HelpBrowser.h"
#include "hv_utils/hvu_resources.h"
#include "spare/HVHelp.h"

#include <QLineEdit>
#include <QListWidget>

class HVHelpTest : public QObject
{
    Q_OBJECT

private slots:
    void searchFindsPagesByTheirText()
    {
        HVHelp help(HVUtils::resourcesFolder() + "tessaro_en.qhc");
        auto* field = help.findChild<QLineEdit*>();
        auto* results = help.findChild<QListWidget*>();
        field->setText("clone CTRL");
        emit field->returnPressed();
        QCOMPARE(results->findItems("Clone Tool", Qt::MatchExactly).size(), 1);
        QVERIFY(results->findItems("Eraser Tool", Qt::MatchExactly).isEmpty());
        emit results->itemClicked(results->findItems("Clone Tool", Qt::MatchExactly).first());
        QCOMPARE(help.findChild<HelpBrowser*>()->source().fileName(), "clone.html");
    }
};

static const TestCase<HVHelpTest> registration("HVHelpTest");
#include "HVHelpTest.moc"
