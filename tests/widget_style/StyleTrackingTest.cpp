#include "TestCase.h"

#include "EventCounter.h"
#include "spare/HVTabWidget.h"
#include "style/HVStyleValues.h"
#include "widget_style/TEStyle.h"
#include "widgets/DockWidgetTitleBar.h"

#include <QtWidgets>

/// What the style's event filter does with the mouse.
class StyleTrackingTest : public QObject
{
    Q_OBJECT

private slots:
    void consumedEvents_data();
    void consumedEvents();
    void addTabButtonAsksForATab();
    void addTabButtonSurvivesItsTabBar();
    void columnMenuHidesAColumn();
    void menuBarButtonsBelongToTheBaseStyle();
    void dialogsWithATitleBarAreFramed();
    void movingOverTabsPaintsNothingElse();

private:
    static QMouseEvent mouse(QEvent::Type type, const QWidget* widget, const QPoint& position)
    {
        const bool isMove = type == QEvent::MouseMove;
        return QMouseEvent(
            type, position, widget->mapToGlobal(position), isMove ? Qt::NoButton : Qt::LeftButton,
            type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
    }
    static bool isConsumed(QStyle* style, QWidget* widget, QEvent::Type type, const QPoint& at)
    {
        QMouseEvent event = mouse(type, widget, at);
        return style->eventFilter(widget, &event);
    }
};

/// Two tabs with an add-tab button.
static std::unique_ptr<HVTabWidget> tabs()
{
    auto tabs = std::make_unique<HVTabWidget>();
    tabs->addTab(new QWidget, "One");
    tabs->addTab(new QWidget, "Two");
    tabs->setAddTabButtonVisible(true);
    tabs->resize(400, 200);
    tabs->show();
    return tabs;
}

void StyleTrackingTest::consumedEvents_data()
{
    QTest::addColumn<QString>("place");
    QTest::addColumn<bool>("press");
    QTest::addColumn<bool>("release");
    QTest::addColumn<bool>("doubleClick");
    QTest::addColumn<bool>("move");
    QTest::newRow("add-tab button") << "add" << true << true << true << false;
    QTest::newRow("tab") << "tab" << false << false << false << false;
    QTest::newRow("push button") << "button" << false << false << false << false;
    QTest::newRow("brace button") << "brace" << false << false << false << false;
    QTest::newRow("slider") << "slider" << false << false << false << false;
    // The move drags the window: it follows a press on an empty place.
    QTest::newRow("menu bar") << "menu bar" << false << false << false << false;
    QTest::newRow("menu bar, empty") << "empty" << false << false << false << true;
}

void StyleTrackingTest::consumedEvents()
{
    QFETCH(QString, place);
    TEStyle style;
    const auto tabWidget = tabs();
    QMainWindow window;
    auto* button = new QPushButton("Button", &window);
    auto* brace = new QToolButton(&window);
    brace->setText("{Brush}");
    auto* slider = new QSlider(&window);
    window.menuBar()->addMenu("File");
    window.resize(400, 200);
    window.show();

    const QHash<QString, QPair<QWidget*, QPoint>> places{
        {"add", {tabWidget->tabBar(), addTabButtonRect(tabWidget->tabBar()).center()}},
        {"tab", {tabWidget->tabBar(), QPoint(10, 10)}},
        {"button", {button, QPoint(5, 5)}},
        {"brace", {brace, QPoint(5, 5)}},
        {"slider", {slider, QPoint(5, 5)}},
        {"menu bar",
         {window.menuBar(),
          window.menuBar()->actionGeometry(window.menuBar()->actions().first()).center()}},
        {"empty", {window.menuBar(), QPoint(300, 10)}},
    };
    const auto [widget, at] = places.value(place);
    QTEST(isConsumed(&style, widget, QEvent::MouseButtonPress, at), "press");
    QTEST(isConsumed(&style, widget, QEvent::MouseMove, at), "move");
    QTEST(isConsumed(&style, widget, QEvent::MouseButtonRelease, at), "release");
    QTEST(isConsumed(&style, widget, QEvent::MouseButtonDblClick, at), "doubleClick");

    QHelpEvent toolTip(QEvent::ToolTip, at, widget->mapToGlobal(at));
    QCOMPARE(style.eventFilter(widget, &toolTip), place == "brace");
}

void StyleTrackingTest::addTabButtonAsksForATab()
{
    TEStyle style;
    const auto widget = tabs();
    const QSignalSpy spy(widget.get(), &HVTabWidget::addTabRequested);
    const QPoint at = addTabButtonRect(widget->tabBar()).center();
    QVERIFY(isConsumed(&style, widget->tabBar(), QEvent::MouseButtonRelease, at));
    QCOMPARE(spy.size(), 0);
    isConsumed(&style, widget->tabBar(), QEvent::MouseButtonPress, at);
    isConsumed(&style, widget->tabBar(), QEvent::MouseButtonRelease, at);
    QCOMPARE(spy.size(), 1);
}

void StyleTrackingTest::addTabButtonSurvivesItsTabBar()
{
    TEStyle style;
    HVTabWidget* widget = tabs().release();
    connect(widget, &HVTabWidget::addTabRequested, [widget] { delete widget; });
    const QPoint at = addTabButtonRect(widget->tabBar()).center();
    isConsumed(&style, widget->tabBar(), QEvent::MouseButtonPress, at);
    QVERIFY(isConsumed(&style, widget->tabBar(), QEvent::MouseButtonRelease, at));
}

void StyleTrackingTest::columnMenuHidesAColumn()
{
    HVStyle style;
    QTableWidget table(2, 3);
    table.setHorizontalHeaderLabels({"Name", "Kind", "Size"});
    table.show();
    QHeaderView* header = table.horizontalHeader();
    const QPoint zone(header->sectionPosition(1) + header->sectionSize(1) - 5, 5);

    QStringList entries;
    QTimer::singleShot(0, &table, [&] {
        auto* menu = header->findChild<QMenu*>();
        for (const QAction* action : menu->actions())
            if (!action->isSeparator()) entries.append(action->text());
        QTest::keyClick(menu, Qt::Key_Down);
        QTest::keyClick(menu, Qt::Key_Return);
    });
    QVERIFY(isConsumed(&style, header->viewport(), QEvent::MouseButtonPress, zone));
    QCOMPARE(entries, QStringList({"Kind", "Size"}));
    QVERIFY(header->isSectionHidden(1));
    QVERIFY(!header->findChild<QMenu*>());

    QVERIFY(!isConsumed(&style, header->viewport(), QEvent::MouseButtonPress, QPoint(10, 5)));
    QHeaderView empty(Qt::Horizontal);
    QVERIFY(!isConsumed(&style, empty.viewport(), QEvent::MouseButtonPress, QPoint(10, 5)));
}

void StyleTrackingTest::menuBarButtonsBelongToTheBaseStyle()
{
    QMainWindow window;
    window.menuBar()->addMenu("File");
    window.resize(400, 200);
    window.show();
    const QPoint close(390, window.menuBar()->height() / 2);
    const auto click = [&](QStyle* style) {
        isConsumed(style, window.menuBar(), QEvent::MouseButtonPress, close);
        isConsumed(style, window.menuBar(), QEvent::MouseButtonRelease, close);
        return !window.isVisible();
    };
    TEStyle style;
    QVERIFY(!click(&style)); // the place shows nothing there
    HVStyle base;
    QVERIFY(click(&base));
}

void StyleTrackingTest::dialogsWithATitleBarAreFramed()
{
    TEStyle style;
    QDialog dialog;
    auto* bar = new DockWidgetTitleBar(&dialog);
    dialog.installEventFilter(&style);
    dialog.resize(200, 100);
    const QImage picture = dialog.grab().toImage();
    QCOMPARE(bar->geometry(), QRect(3, 3, 194, 25));
    QCOMPARE(picture.pixelColor(0, 50), HVStyleValues::color("Dialog.borderColor"));
    QCOMPARE(picture.pixelColor(1, 50), HVStyleValues::color("Dialog.borderColor2"));
    QCOMPARE(picture.pixelColor(50, 50), dialog.palette().color(QPalette::Window));
}

void StyleTrackingTest::movingOverTabsPaintsNothingElse()
{
    TEStyle::install();
    const auto widget = tabs();
    QVERIFY(QTest::qWaitForWindowExposed(widget.get()));
    QVERIFY(EventCounter(QEvent::Paint).comeToRest());
    EventCounter page(QEvent::Paint, widget->currentWidget());
    EventCounter bar(QEvent::Paint, widget->tabBar());
    for (int x = 0; x < 200; ++x) {
        QMouseEvent move = mouse(QEvent::MouseMove, widget->tabBar(), QPoint(x, 10));
        QCoreApplication::sendEvent(widget->tabBar(), &move);
        QCoreApplication::processEvents();
    }
    QCOMPARE(page.count(), 0);
    QVERIFY(bar.count() > 0);
}

static const TestCase<StyleTrackingTest> styleTrackingTest("StyleTrackingTest");
#include "StyleTrackingTest.moc"
