#include "TestCase.h"

#include "EventCounter.h"
#include "UserInput.h"
#include "spare/HVTabWidget.h"
#include "style/HVStyleValues.h"
#include "widget_style/TEStyle.h"
#include "widgets/HVToolBox.h"
#include "widgets/RightPanelDockWidget.h"
#include "widgets/TEDockWidgetTitleBar.h"

#include <QtWidgets>

using HVStyleValues::color;

/// Fonts, colours and sizes that the style gives to widgets, and what it paints.
class WidgetStyleTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { TEStyle::install(); }
    void polishedWidgets_data();
    void polishedWidgets();
    void mainWindowsGetOneTopToolBar();
    void buttonsShowTheLargeDrawing();
    void markStandsOnlyInMainWindows();
    void docksHaveOneTitleBar();
    void scrollBarParts_data();
    void scrollBarParts();
    void metrics();
    void namesAreNoHtml();
    void tabReachesEveryButton();
    void rowsAreEquallyHigh();
    void greyedEntriesStayUnlit();
    void braceButtonsKeepTheirWidth();
    void lastTabMakesRoomForTheAddButton();
    void statesOfTogglesLookDifferent_data();
    void statesOfTogglesLookDifferent();
    void disabledThingsAreHalfTransparent();
    void paintingSettles();
    void arrowsKeepTheirPalette();

private:
    static QImage toggle(const QString& kind, QStyle::State state, int* top = nullptr);
};

void WidgetStyleTest::polishedWidgets_data()
{
    QTest::addColumn<QWidget*>("widget");
    QTest::addColumn<QPalette::ColorRole>("role");
    QTest::addColumn<QString>("key");
    QTest::addColumn<int>("pixelSize");
    QTest::addColumn<bool>("isBold");
    const auto row = [](const char* name, QWidget* widget, QPalette::ColorRole role,
                        const char* key, int size = 11, bool isBold = false) {
        QTest::newRow(name) << widget << role << "AppPalette." + QString(key) << size << isBold;
    };
    row("label", new QLabel, QPalette::WindowText, "Label.windowTextColor");
    row("frame", new QFrame, QPalette::WindowText, "Frame.windowTextColor");
    row("splitter", new QSplitter, QPalette::WindowText, "active.windowTextColor");
    row("header", new QHeaderView(Qt::Horizontal), QPalette::ButtonText,
        "HeaderView.buttonTextColor", 11, true);
    row("list", new QListView, QPalette::Base, "ItemView.baseColor");
    row("line edit", new QLineEdit, QPalette::Base, "ScrollArea.baseColor");
    row("spin box", new QSpinBox, QPalette::Text, "SpinBox.textColor");
    row("menu bar", new QMenuBar, QPalette::ButtonText, "MenuBar.buttonTextColor", 12);
    row("tab bar", new QTabBar, QPalette::Window, "active.windowColor", 12, true);
    auto* box = new HVToolBox;
    box->addItem(new QFrame, "Page");
    row("section header", box->findChild<HVToolBoxButton*>(), QPalette::Window,
        "active.windowColor", 12, true);
    auto* area = new QScrollArea;
    area->setWidget(new QWidget);
    row("in a scroll area", area->widget(), QPalette::Window, "scrollareaChild.windowColor");
}

void WidgetStyleTest::polishedWidgets()
{
    QFETCH(QWidget*, widget);
    QFETCH(QPalette::ColorRole, role);
    QFETCH(QString, key);
    widget->ensurePolished();
    QCOMPARE(widget->palette().color(role), color(key));
    QCOMPARE(widget->font().family(), "Geneva");
    QTEST(widget->font().pixelSize(), "pixelSize");
    QTEST(widget->font().bold(), "isBold");
    delete widget->window();
}

void WidgetStyleTest::mainWindowsGetOneTopToolBar()
{
    QMainWindow bare;
    bare.ensurePolished();
    QCOMPARE(bare.findChildren<QToolBar*>().size(), 1);

    QMainWindow window;
    QToolBar* top = window.addToolBar("Top");
    QAction* action = top->addAction("Open");
    window.ensurePolished();
    window.style()->polish(&window); // as when the desktop's font changes
    QCOMPARE(window.findChildren<QToolBar*>().size(), 1);
    QCOMPARE(top->actions().size(), 2); // a spacer first
    QCOMPARE(top->actions().last(), action);
    QCOMPARE(top->height(), 44);
    QVERIFY(!top->isMovable());
}

/// The small one is for menus, however many pixels it has.
void WidgetStyleTest::buttonsShowTheLargeDrawing()
{
    QIcon icon;
    for (const auto& [side, color] : {std::pair(48, Qt::red), std::pair(32, Qt::blue)}) {
        QPixmap drawing(side, side);
        drawing.fill(color);
        icon.addPixmap(drawing);
    }
    QToolBar bar;
    bar.setIconSize({24, 24});
    QWidget* button = bar.widgetForAction(bar.addAction(icon, "Open"));
    const QImage shown = button->grab().toImage();
    QCOMPARE(shown.pixelColor(shown.rect().center()), QColor(Qt::red));
}

/// The tool bar of a dialog that the desktop brings has buttons there.
void WidgetStyleTest::markStandsOnlyInMainWindows()
{
    const auto hasMark = [](QToolBar* bar) {
        bar->setMovable(false);
        bar->resize(200, 44);
        const QImage image = bar->grab().toImage();
        const QRect half(0, 0, image.width() / 2, image.height());
        return image.copy(half) != image.copy(half.translated(half.width(), 0));
    };
    QMainWindow window;
    QVERIFY(hasMark(window.addToolBar("Top")));
    QWidget dialog;
    QVERIFY(!hasMark(new QToolBar(&dialog)));
}

void WidgetStyleTest::docksHaveOneTitleBar()
{
    QMainWindow window;
    auto* panel = new RightPanelDockWidget("Panel");
    auto* dock = new QDockWidget("Layers");
    window.addDockWidget(Qt::RightDockWidgetArea, panel);
    window.addDockWidget(Qt::RightDockWidgetArea, dock);
    window.show();
    QCOMPARE(panel->titleBarWidget()->height(), 0);
    QCOMPARE(dock->findChildren<DockWidgetTitleBar*>().size(), 1);
    auto* bar = dock->findChild<TEDockWidgetTitleBar*>();
    QVERIFY(bar);

    const auto visibleButtons = [&] {
        QList<QWidget*> buttons;
        for (auto* button : bar->findChildren<HVTitleBarButton*>())
            if (button->isVisibleTo(bar)) buttons.append(button);
        return buttons;
    };
    QCOMPARE(bar->sizeHint().height(), 20);
    QCOMPARE(visibleButtons(), QList<QWidget*>());
    dock->setFloating(true);
    QCOMPARE(bar->sizeHint().height(), 25);
    QCOMPARE(visibleButtons(), QList<QWidget*>{bar->buttonRestore()});
    QCOMPARE(bar->buttonRestore()->geometry(), titleBarButtonRectFromPos(bar, 0));
    bar->buttonRestore()->click();
    QVERIFY(!dock->isFloating());
    QCOMPARE(visibleButtons(), QList<QWidget*>());
}

void WidgetStyleTest::scrollBarParts_data()
{
    QTest::addColumn<int>("maximum");
    QTest::addColumn<Qt::LayoutDirection>("direction");
    QTest::addColumn<QStyle::SubControl>("part");
    QTest::addColumn<QRect>("rect");
    QTest::newRow("slider") << 100 << Qt::LeftToRight << QStyle::SC_ScrollBarSlider
                            << QRect(0, 0, 50, 12);
    QTest::newRow("add page") << 100 << Qt::LeftToRight << QStyle::SC_ScrollBarAddPage
                              << QRect(50, 0, 50, 12);
    QTest::newRow("sub page") << 100 << Qt::LeftToRight << QStyle::SC_ScrollBarSubPage
                              << QRect(0, 0, 0, 12);
    QTest::newRow("no range") << 0 << Qt::LeftToRight << QStyle::SC_ScrollBarSlider
                              << QRect(0, 0, 100, 12);
    QTest::newRow("mirrored") << 100 << Qt::RightToLeft << QStyle::SC_ScrollBarSlider
                              << QRect(50, 0, 50, 12);
    QTest::newRow("huge range") << INT_MAX << Qt::LeftToRight << QStyle::SC_ScrollBarSlider
                                << QRect(0, 0, 32, 12);
    QTest::newRow("no arrow") << 100 << Qt::LeftToRight << QStyle::SC_ScrollBarAddLine << QRect();
}

void WidgetStyleTest::scrollBarParts()
{
    QFETCH(int, maximum);
    QFETCH(Qt::LayoutDirection, direction);
    QFETCH(QStyle::SubControl, part);
    QStyleOptionSlider option;
    option.rect = QRect(0, 0, 100, 12);
    option.orientation = Qt::Horizontal;
    option.direction = direction;
    option.upsideDown = false;
    option.maximum = maximum;
    option.pageStep = 100;
    QTEST(qApp->style()->subControlRect(QStyle::CC_ScrollBar, &option, part), "rect");
}

void WidgetStyleTest::metrics()
{
    const QStyle* style = qApp->style();
    QCOMPARE(style->pixelMetric(QStyle::PM_ScrollBarExtent), 12);
    QCOMPARE(style->styleHint(QStyle::SH_MenuBar_AltKeyNavigation), 0);

    QMainWindow window;
    auto* left = new QToolBar;
    window.addToolBar(Qt::LeftToolBarArea, left);
    QCOMPARE(style->pixelMetric(QStyle::PM_ToolBarItemSpacing, nullptr, left), 9);
    QCOMPARE(style->pixelMetric(QStyle::PM_ToolBarItemSpacing, nullptr, new QToolBar(&window)), 0);

    QStyleOptionHeader header;
    header.rect = QRect(100, 0, 100, 23);
    QCOMPARE(style->subElementRect(QStyle::SE_HeaderArrow, &header), QRect(145, 2, 8, 4));

    QStyleOptionMenuItem separator;
    separator.menuItemType = QStyleOptionMenuItem::Separator;
    separator.text = "Zoom";
    QCOMPARE(
        style->sizeFromContents(QStyle::CT_MenuItem, &separator, QSize(40, 9), nullptr).height(),
        separator.fontMetrics.height());
}

/// Otherwise a file's name could have the program read any other file.
void WidgetStyleTest::namesAreNoHtml()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("high.png");
    QVERIFY(QImage(10, 400, QImage::Format_RGB32).save(file));
    const QString name = "<img src='" + file + "'>.png";
    const auto isHigh = [](const QLabel* label) { return label->sizeHint().height() >= 400; };

    QMessageBox message(QMessageBox::Warning, "Message", name, QMessageBox::Ok);
    message.setInformativeText(name);
    message.show();
    QToolTip::showText({}, name);
    QLabel label(name);
    label.show();
    QList<QLabel*> labels = message.findChildren<QLabel*>() << &label;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->inherits("QTipLabel")) labels.append(qobject_cast<QLabel*>(window));
    labels.removeIf([&](const QLabel* each) { return each->text() != name; });
    QCOMPARE(labels.size(), 4);
    QVERIFY(std::none_of(labels.begin(), labels.end(), isHigh));

    label.setTextFormat(Qt::RichText);
    QVERIFY(isHigh(&label));
    QToolTip::hideText();
}

void WidgetStyleTest::tabReachesEveryButton()
{
    QDialog dialog;
    auto* layout = new QVBoxLayout(&dialog);
    layout->addWidget(new QLineEdit);
    layout->addWidget(new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel |
                                           QDialogButtonBox::Reset));
    dialog.show();
    dialog.findChild<QLineEdit*>()->setFocus();
    QSet<QWidget*> reached;
    for (int i = 0; i < 4; ++i) {
        reached.insert(dialog.focusWidget());
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Tab);
    }
    QCOMPARE(reached.size(), 4);
}

/// Fields that stand below each other in a dialog, and the entries of a menu.
void WidgetStyleTest::rowsAreEquallyHigh()
{
    const int height = QLineEdit().sizeHint().height();
    QCOMPARE(QComboBox().sizeHint().height(), height);
    QCOMPARE(QSpinBox().sizeHint().height(), height);

    const int button = QPushButton("Apply").sizeHint().height();
    QCOMPARE(QPushButton(HVStyleValues::pixmap("download_filters"), {}).sizeHint().height(),
             button);
    QDialog dialog;
    QCOMPARE((new QPushButton("OK", &dialog))->sizeHint().height(), button);

    QMenu menu;
    QAction* plain = menu.addAction("Cut");
    QAction* pictured = menu.addAction(HVStyleValues::icon("save"), "Save");
    QAction* ticked = menu.addAction("Show Rulers");
    ticked->setCheckable(true);
    ticked->setChecked(true);
    menu.ensurePolished();
    const int row = menu.actionGeometry(plain).height();
    QCOMPARE(menu.actionGeometry(pictured).height(), row);
    QCOMPARE(menu.actionGeometry(ticked).height(), row);
}

void WidgetStyleTest::greyedEntriesStayUnlit()
{
    QMenu menu;
    QAction* greyed = menu.addAction("Undo");
    greyed->setEnabled(false);
    QAction* usable = menu.addAction("Cut");
    menu.popup({});
    pressKey(&menu, Qt::Key_Down);
    QCOMPARE(menu.activeAction(), usable);
    Mouse pointer;
    // Some versions of Qt pass over the first moves, which may belong to the click on the menu.
    constexpr int MOVES = 10;
    for (int i = 0; i < MOVES; ++i)
        pointer.move(&menu, menu.actionGeometry(usable).center() + QPoint(i, 0));
    pointer.move(&menu, menu.actionGeometry(greyed).center());
    QCOMPARE(menu.activeAction(), nullptr);
}

void WidgetStyleTest::braceButtonsKeepTheirWidth()
{
    QToolBar bar;
    auto* button = new QToolButton;
    auto* menu = new QMenu(button);
    menu->addAction("A");
    menu->addAction("A much longer entry");
    button->setMenu(menu);
    bar.addWidget(button);
    bar.show();
    button->setText("{A}");
    const int width = button->sizeHint().width();
    QVERIFY(width > button->fontMetrics().horizontalAdvance("A much longer entry"));
    button->setText("{A much longer entry}");
    QCOMPARE(button->sizeHint().width(), width);
}

void WidgetStyleTest::lastTabMakesRoomForTheAddButton()
{
    HVTabWidget tabs;
    tabs.addTab(new QWidget, "One");
    tabs.addTab(new QWidget, "Two");
    tabs.resize(400, 100);
    tabs.show();
    const QRect first = tabs.tabBar()->tabRect(0);
    const QRect last = tabs.tabBar()->tabRect(1);
    QVERIFY(addTabButtonRect(tabs.tabBar()).isNull());
    tabs.setAddTabButtonVisible(true);
    QCoreApplication::processEvents();
    QCOMPARE(tabs.tabBar()->tabRect(0), first);
    QCOMPARE(tabs.tabBar()->tabRect(1).width(), last.width() + 24);
    QCOMPARE(addTabButtonRect(tabs.tabBar()).right(), tabs.tabBar()->tabRect(1).right());
}

QImage WidgetStyleTest::toggle(const QString& kind, QStyle::State state, int* top)
{
    QImage image(20, 20, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    QStyleOptionButton option;
    option.rect = image.rect();
    option.state = state;
    qApp->style()->drawPrimitive(kind == "checkbox" ? QStyle::PE_IndicatorCheckBox
                                                    : QStyle::PE_IndicatorRadioButton,
                                 &option, &painter);
    painter.end();
    if (top) {
        *top = 0;
        while (*top < 20 && qAlpha(image.pixel(10, *top)) == 0) ++*top;
    }
    return image;
}

void WidgetStyleTest::statesOfTogglesLookDifferent_data()
{
    QTest::addColumn<QString>("kind");
    QTest::newRow("check box") << "checkbox";
    QTest::newRow("radio button") << "radiobutton";
}

void WidgetStyleTest::statesOfTogglesLookDifferent()
{
    QFETCH(QString, kind);
    const QStyle::State on = QStyle::State_On;
    const QStyle::State enabled = QStyle::State_Enabled;
    const QStyle::State hover = QStyle::State_MouseOver;
    const QStyle::State focus = QStyle::State_HasFocus;
    QList<QImage> looks;
    for (const QStyle::State state : {enabled, enabled | hover, enabled | focus, QStyle::State(0),
                                      enabled | on, enabled | on | hover, enabled | on | focus, on})
        looks.append(toggle(kind, state));
    for (int i = 0; i < looks.size(); ++i)
        for (int j = 0; j < i; ++j)
            QVERIFY2(looks[i] != looks[j], qPrintable(QString("%1 and %2").arg(i).arg(j)));
    QCOMPARE(toggle(kind, enabled | hover | focus), toggle(kind, enabled | focus));
}

void WidgetStyleTest::disabledThingsAreHalfTransparent()
{
    QImage image(10, 10, QImage::Format_ARGB32);
    QPainter painter(&image);
    QStyleOption option;
    option.rect = image.rect();
    option.state = QStyle::State_None;
    qApp->style()->drawPrimitive(QStyle::PE_FrameMenu, &option, &painter);
    QCOMPARE(painter.opacity(), 0.5);
    const QMenu menu;
    qApp->style()->drawPrimitive(QStyle::PE_FrameMenu, &option, &painter, &menu);
    QCOMPARE(painter.opacity(), 1.0);
}

/// Some painting changes its widget. It must come to rest.
void WidgetStyleTest::paintingSettles()
{
    QMainWindow window;
    auto* left = new QToolBar;
    left->addAction("Tool");
    window.addToolBar(Qt::LeftToolBarArea, left);
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    auto* button = new QPushButton("Default");
    button->setDefault(true);
    layout->addWidget(button);
    layout->addWidget(new QPushButton("Other"));
    window.setCentralWidget(page);
    auto* dock = new QDockWidget("Layers");
    window.addDockWidget(Qt::RightDockWidgetArea, dock);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    dock->setFloating(true);
    QVERIFY(EventCounter(QEvent::Paint).comeToRest());
}

/// The palettes under which Qt keeps its pictures of arrows.
class ArrowWatch : public QCommonStyle
{
public:
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override
    {
        if (element == PE_IndicatorArrowDown) palettes.append(option->palette.cacheKey());
        QCommonStyle::drawPrimitive(element, option, painter, widget);
    }
    mutable QList<qint64> palettes;
};

/// Under a new palette each time, Qt would keep a new picture each time.
void WidgetStyleTest::arrowsKeepTheirPalette()
{
    TEStyle style;
    auto* watch = new ArrowWatch;
    style.setBaseStyle(watch);
    QSpinBox number;
    QComboBox choice;
    for (QWidget* field : {static_cast<QWidget*>(&number), static_cast<QWidget*>(&choice)}) {
        field->setStyle(&style);
        watch->palettes.clear();
        field->grab();
        field->grab();
        QCOMPARE(watch->palettes.size(), 2);
        QCOMPARE(watch->palettes[0], watch->palettes[1]);
    }
}

static const TestCase<WidgetStyleTest> widgetStyleTest("WidgetStyleTest");
#include "WidgetStyleTest.moc"
