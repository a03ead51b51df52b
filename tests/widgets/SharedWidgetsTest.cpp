#include "TestCase.h"

#include "widgets/ColorDialog.h"
#include "widgets/DockWidgetTitleBar.h"
#include "widgets/HVColorField.h"
#include "widgets/HVToolBox.h"

#include <QtWidgets>

class SharedWidgetsTest : public QObject
{
    Q_OBJECT

private slots:
    void titleBarButtons_data();
    void titleBarButtons();
    void titleBarDragsItsWindow();
    void colorFieldReportsRealChanges();
    void colorFieldTakesTheChosenColour();
    void colorFieldMayGoWhileItsDialogIsOpen();
    void blackTurnsIntoTheColourClicked();
    void toolBoxInsertsClosedSections();
    void toolBoxRemembersOpenSections();
};

void SharedWidgetsTest::titleBarButtons_data()
{
    QTest::addColumn<Qt::WindowFlags>("flags");
    QTest::addColumn<Qt::LayoutDirection>("direction");
    QTest::addColumn<int>("hint");
    QTest::addColumn<QRect>("rect");
    const auto ltr = Qt::LeftToRight;
    const Qt::WindowFlags window = Qt::Window;
    const Qt::WindowFlags tool = Qt::Tool;
    QTest::newRow("close") << window << ltr << int(Qt::WindowCloseButtonHint)
                           << QRect(179, 5, 16, 16);
    QTest::newRow("next") << window << ltr << int(Qt::WindowMaximizeButtonHint)
                          << QRect(157, 5, 16, 16);
    QTest::newRow("mirrored") << window << Qt::RightToLeft << int(Qt::WindowCloseButtonHint)
                              << QRect(5, 5, 16, 16);
    QTest::newRow("no help") << window << ltr << int(Qt::WindowContextHelpButtonHint) << QRect();
    QTest::newRow("tool window") << tool << ltr << int(Qt::WindowMaximizeButtonHint) << QRect();
    QTest::newRow("customized") << (Qt::Window | Qt::CustomizeWindowHint) << ltr
                                << int(Qt::WindowCloseButtonHint) << QRect();
}

void SharedWidgetsTest::titleBarButtons()
{
    QFETCH(Qt::WindowFlags, flags);
    QFETCH(Qt::LayoutDirection, direction);
    QFETCH(int, hint);
    QWidget window(nullptr, flags);
    QWidget bar(&window);
    bar.setLayoutDirection(direction);
    bar.resize(200, 25);
    QTEST(titleBarButtonRect(&bar, hint), "rect");
    QVERIFY(titleBarButtonRect(&window, hint).isNull());
}

void SharedWidgetsTest::titleBarDragsItsWindow()
{
    QWidget window(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::CustomizeWindowHint);
    auto* bar = new DockWidgetTitleBar(&window);
    window.resize(200, 100);
    bar->resize(200, 25);
    window.move(100, 100);
    window.show();
    const auto send = [&](QEvent::Type type, const QPoint& global, Qt::MouseButtons buttons) {
        QMouseEvent event(type, bar->mapFromGlobal(global), global, Qt::LeftButton, buttons,
                          Qt::NoModifier);
        QCoreApplication::sendEvent(bar, &event);
    };
    const QPoint grabbed = bar->mapToGlobal(QPoint(20, 10));
    send(QEvent::MouseButtonPress, grabbed, Qt::LeftButton);
    send(QEvent::MouseMove, grabbed + QPoint(30, 40), Qt::LeftButton);
    QCOMPARE(window.pos(), QPoint(130, 140));
    send(QEvent::MouseButtonRelease, grabbed, Qt::NoButton);
    send(QEvent::MouseMove, grabbed, Qt::LeftButton);
    QCOMPARE(window.pos(), QPoint(130, 140));
}

void SharedWidgetsTest::colorFieldReportsRealChanges()
{
    HVColorField field;
    const QSignalSpy spy(&field, &HVColorField::colorChanged);
    field.setColor(Qt::black);
    QCOMPARE(spy.size(), 0);
    field.setColor(QColor(1, 2, 3, 4));
    QCOMPARE(spy.size(), 1);
    QCOMPARE(field.color(), QColor(1, 2, 3, 4));
}

void SharedWidgetsTest::colorFieldTakesTheChosenColour()
{
    HVColorField field;
    const QSignalSpy spy(&field, &HVColorField::colorChanged);
    const auto answer = [&](bool isAccepted, const QColor& color) {
        QTimer::singleShot(0, &field, [=, &field] {
            auto* dialog = field.findChild<QColorDialog*>();
            dialog->setCurrentColor(color);
            isAccepted ? dialog->accept() : dialog->reject();
        });
    };
    const QColor faint(10, 20, 30, 40);
    answer(false, faint);
    QTest::mouseClick(&field, Qt::LeftButton);
    QCOMPARE(spy.size(), 0);
    answer(true, faint);
    QTest::mouseClick(&field, Qt::LeftButton);
    QCOMPARE(spy.size(), 1);
    QCOMPARE(field.color(), faint);
    answer(true, Qt::red);
    QTest::keyClick(&field, Qt::Key_Space);
    QCOMPARE(field.color(), QColor(Qt::red));
    QVERIFY(!field.findChild<QColorDialog*>());
    QTest::mouseClick(&field, Qt::RightButton); // would wait for a dialog
}

void SharedWidgetsTest::colorFieldMayGoWhileItsDialogIsOpen()
{
    auto* field = new HVColorField;
    QTimer::singleShot(0, [field] { delete field; });
    QMouseEvent press(QEvent::MouseButtonPress, QPointF(5, 5), QPointF(5, 5), Qt::LeftButton,
                      Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(field, &press);
}

void SharedWidgetsTest::blackTurnsIntoTheColourClicked()
{
    ColorDialog dialog(Qt::black);
    dialog.show();
    QWidget* field = nullptr;
    for (QWidget* widget : dialog.findChildren<QWidget*>())
        if (QByteArray(widget->metaObject()->className()).endsWith("QColorPicker")) field = widget;
    QVERIFY(field);
    QTest::mouseClick(field, Qt::LeftButton, {}, QPoint(field->width() / 2, 8));
    QCOMPARE(dialog.currentColor().value(), 255);
    QVERIFY(dialog.currentColor().saturation() > 200);
}

void SharedWidgetsTest::toolBoxInsertsClosedSections()
{
    HVToolBox box;
    auto* last = new QLabel("Last");
    auto* first = new QLabel("First");
    auto* appended = new QLabel("Appended");
    QCOMPARE(box.insertItem(-5, last, "Last"), 0);
    QCOMPARE(box.insertItem(0, first, "First"), 0);
    QCOMPARE(box.insertItem(99, appended, "Appended"), 2);
    box.show();
    QCOMPARE(box.indexOf(last), 1);
    QCOMPARE(box.indexOf(box.findChildren<HVToolBoxButton*>().first()), 1);
    QCOMPARE(box.indexOf(&box), -1);
    QVERIFY(!box.widget(3) && !box.isExpanded(3));
    QVERIFY(!first->isVisible() && !last->isVisible() && !appended->isVisible());
    box.setExpanded(2, true);
    QCoreApplication::processEvents();
    QVERIFY(appended->isVisible() && !last->isVisible());
    QVERIFY(appended->y() > box.findChildren<HVToolBoxButton*>().first()->y());
}

void SharedWidgetsTest::toolBoxRemembersOpenSections()
{
    HVToolBox box;
    auto* open = new QLabel("Open");
    auto* closed = new QLabel("Closed");
    box.addItem(open, "Open");
    box.addItem(closed, "Closed");
    box.setExpanded(open, true);
    box.show();
    for (const bool isVisible : {false, true}) {
        box.setVisible(open, isVisible);
        box.setVisible(closed, isVisible);
        QCOMPARE(open->isVisible(), isVisible);
        QCOMPARE(box.isVisible(closed), isVisible);
        QVERIFY(!closed->isVisible());
    }
}

static const TestCase<SharedWidgetsTest> sharedWidgetsTest("SharedWidgetsTest");
#include "SharedWidgetsTest.moc"
