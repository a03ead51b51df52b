#include "TestCase.h"

#include "spare/HVTabWidget.h"
#include "widgets/HVTitleBarButton.h"

class HVTabWidgetTest : public QObject
{
    Q_OBJECT

private slots:
    void closeButtonsStayWithTheirTabs()
    {
        HVTabWidget tabs;
        for (const char* name : {"A", "B", "C"}) tabs.addTab(new QWidget, name);
        tabs.setTabClosable(2, true);
        tabs.removeTab(0);
        QVERIFY(tabs.isTabClosable(1) && !tabs.isTabClosable(0) && !tabs.isTabClosable(2));

        const QSignalSpy spy(&tabs, &QTabWidget::tabCloseRequested);
        tabs.findChild<HVTitleBarButton*>()->click();
        QCOMPARE(spy.size(), 1);
        QCOMPARE(spy.first().first().toInt(), 1);
        tabs.setTabClosable(1, false);
        QVERIFY(!tabs.isTabClosable(1));
        tabs.setTabsClosable(true);
        QVERIFY(tabs.isTabClosable(0));
    }
};

static const TestCase<HVTabWidgetTest> hvTabWidgetTest("HVTabWidgetTest");
#include "HVTabWidgetTest.moc"
