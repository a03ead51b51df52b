#include "TestCase.h"

#include "tools/view/NavigatorWidget.h"

class NavigatorWidgetTest : public QObject
{
    Q_OBJECT

private slots:
    void sizes()
    {
        NavigatorWidget navigator;
        QCOMPARE(navigator.size(), QSize(70, 70));
        navigator.resize(QSize(70, 35));
        navigator.resize(QSize(0, 10));
        navigator.resize(QSize(-1, -1));
        QCOMPARE(navigator.size(), QSize(70, 35));
    }

    void frameStaysInside_data()
    {
        QTest::addColumn<QRectF>("frame");
        QTest::addColumn<QPoint>("to");
        QTest::addColumn<QRectF>("moved");
        QTest::newRow("free") << QRectF(10, 10, 20, 10) << QPoint(17, 12) << QRectF(15, 7, 20, 10);
        QTest::newRow("left") << QRectF(10, 10, 20, 10) << QPoint(-90, 15) << QRectF(0, 10, 20, 10);
        QTest::newRow("bottom") << QRectF(10, 10, 20, 10) << QPoint(12, 99)
                                << QRectF(10, 25, 20, 10);
        QTest::newRow("a dot") << QRectF(14, 13, 1, 1) << QPoint(17, 12) << QRectF(19, 10, 1, 1);
        QTest::newRow("too wide") << QRectF(-5, 10, 80, 20) << QPoint(12, 15)
                                  << QRectF(-10, 10, 80, 20);
    }

    void frameStaysInside()
    {
        QFETCH(QRectF, frame);
        QFETCH(QPoint, to);
        QFETCH(QRectF, moved);
        NavigatorWidget navigator;
        navigator.resize(QSize(70, 35));
        navigator.setNavigationRect(frame);
        navigator.setNavigationRect(QRectF(1, 1, 0, 5));
        QSignalSpy updated(&navigator, &NavigatorWidget::navigationRectUpdated);
        const QPoint from(12, 15);
        QTest::mousePress(&navigator, Qt::RightButton, {}, from);
        QTest::mousePress(&navigator, Qt::LeftButton, {}, {69, 0});
        QTest::mouseMove(&navigator, to);
        QCOMPARE(updated.size(), 0);
        QTest::mousePress(&navigator, Qt::LeftButton, {}, from);
        QTest::mouseMove(&navigator, to);
        QTest::mouseRelease(&navigator, Qt::LeftButton, {}, to);
        QCOMPARE(updated.size(), 2);
        QCOMPARE(navigator.navigationRect(), moved);
    }
};

static const TestCase<NavigatorWidgetTest> navigatorWidgetTest("NavigatorWidgetTest");
#include "NavigatorWidgetTest.moc"
