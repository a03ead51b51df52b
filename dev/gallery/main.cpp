// Every standard control, shared widget and tool option, to judge the style by:
// build/dev/gallery [NUMBER OF THE PAGE]
#include "OptionsPage.h"
#include "app/Startup.h"
#include "graph_editor/ConnectingLineItem.h"
#include "graph_editor/HVScriptEditor.h"
#include "spare/HVDocumentEditor.h"
#include "spare/HVGLScene.h"
#include "spare/HVGLWidget.h"
#include "spare/HVTabWidget.h"
#include "spare/HVTitleBar.h"
#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"
#include "widgets/HVColorField.h"
#include "widgets/HVToolBox.h"
#include "widgets/PressedButtonsToolBar.h"
#include "widgets/PressedToolBar.h"
#include "widgets/RightPanelDockWidget.h"

#include <QOpenGLFunctions_1_1>
#include <QOpenGLVersionFunctionsFactory>
#include <QtWidgets>

namespace {

QIcon icon(const QString& key)
{
    return HVStyleValues::pixmap(key);
}

QWidget* row(std::initializer_list<QWidget*> widgets)
{
    auto* row = new QWidget;
    auto* layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    for (QWidget* widget : widgets) layout->addWidget(widget);
    layout->addStretch(1);
    return row;
}

template <class T>
T* disabled(T* widget)
{
    widget->setEnabled(false);
    return widget;
}

template <class T>
T* checked(T* widget)
{
    widget->setChecked(true);
    return widget;
}

QSlider* slider(Qt::Orientation orientation, int value)
{
    auto* slider = new QSlider(orientation);
    slider->setRange(0, 100);
    slider->setValue(value);
    return slider;
}

QSpinBox* spinBox(int value, QAbstractSpinBox::ButtonSymbols buttons)
{
    auto* box = new QSpinBox;
    box->setRange(0, 1000);
    box->setValue(value);
    box->setButtonSymbols(buttons);
    return box;
}

QComboBox* comboBox(bool isEditable)
{
    auto* box = new QComboBox;
    box->addItems({"Pixels", "Millimeters", "Inches"});
    box->setEditable(isEditable);
    return box;
}

QToolButton* toolButton(const QString& text, const QString& iconKey)
{
    auto* button = new QToolButton;
    button->setText(text);
    button->setAutoRaise(true);
    if (!iconKey.isEmpty()) button->setIcon(icon(iconKey));
    return button;
}

QMenu* toolMenu(QWidget* parent)
{
    auto* menu = new QMenu("{Brush}", parent);
    for (const char* name : {"Brush", "Pen", "Clone Stamp"}) menu->addAction(name);
    return menu;
}

QWidget* buttonsPage()
{
    auto* page = new QWidget;
    auto* form = new QFormLayout(page);
    auto* standard = new QPushButton("Default");
    standard->setDefault(true);
    auto* down = new QPushButton("Pressed");
    down->setDown(true);
    form->addRow("Push buttons", row({new QPushButton("Save Preset"), standard, down,
                                      disabled(new QPushButton("Disabled"))}));
    form->addRow("Check boxes", row({new QCheckBox("Hide Cursor"), checked(new QCheckBox("Ticked")),
                                     disabled(checked(new QCheckBox("Disabled")))}));
    form->addRow("Radio buttons", row({new QRadioButton("Left"), checked(new QRadioButton("Right")),
                                       disabled(new QRadioButton("Disabled"))}));

    auto* brush = toolButton("{Brush}", {});
    brush->setMenu(toolMenu(brush));
    brush->setPopupMode(QToolButton::InstantPopup);
    auto* chosen = toolButton("Chosen", "brush_icon");
    chosen->setCheckable(true);
    chosen->setChecked(true);
    form->addRow("Tool buttons",
                 row({toolButton("Presets", {}), brush, toolButton("Open", "pen_icon"), chosen,
                      disabled(toolButton("Disabled", "eraser_icon"))}));

    auto* empty = new QLineEdit;
    empty->setPlaceholderText("Name");
    form->addRow("Line edits",
                 row({new QLineEdit("Evening lake"), empty, disabled(new QLineEdit("Disabled"))}));
    form->addRow("Spin boxes", row({spinBox(50, QAbstractSpinBox::UpDownArrows),
                                    spinBox(80, QAbstractSpinBox::NoButtons),
                                    disabled(spinBox(3, QAbstractSpinBox::UpDownArrows))}));
    form->addRow("Combo boxes", row({comboBox(false), comboBox(true), disabled(comboBox(false))}));
    form->addRow("Slider", slider(Qt::Horizontal, 30));
    form->addRow("Disabled slider", disabled(slider(Qt::Horizontal, 70)));
    auto* progress = new QProgressBar;
    progress->setValue(40);
    form->addRow("Progress", progress);
    auto* red = new HVColorField;
    red->setColor(QColor(200, 60, 40));
    auto* veil = new HVColorField;
    veil->setColor(QColor(40, 120, 200, 90));
    form->addRow("Colour fields", row({red, veil, disabled(new HVColorField)}));
    return page;
}

QWidget* groupsPage()
{
    auto* page = new QWidget;
    auto* layout = new QHBoxLayout(page);
    auto* size = new QGroupBox("Size");
    auto* form = new QFormLayout(size);
    form->addRow("Width", new QLineEdit("1920"));
    form->addRow("Height", new QLineEdit("1080"));
    form->addRow("Units", comboBox(false));
    auto* checkable = new QGroupBox("Checkable");
    checkable->setCheckable(true);
    auto* sliders = new QHBoxLayout(checkable);
    sliders->addWidget(slider(Qt::Vertical, 30));
    sliders->addWidget(disabled(slider(Qt::Vertical, 60)));

    auto* box = new HVToolBox;
    for (const char* name : {"Colour", "Noise", "Light"}) {
        auto* section = new QGroupBox;
        section->setFlat(true);
        auto* sectionForm = new QFormLayout(section);
        sectionForm->addRow("Amount", slider(Qt::Horizontal, 40));
        sectionForm->addRow("Seed", spinBox(7, QAbstractSpinBox::UpDownArrows));
        box->addItem(section, name);
    }
    box->setExpanded(1, true);

    auto* left = new QVBoxLayout;
    left->addWidget(size);
    left->addWidget(checkable, 1);
    layout->addLayout(left);
    layout->addWidget(box, 1);
    return page;
}

QStandardItemModel* model(QObject* parent)
{
    auto* model = new QStandardItemModel(parent);
    model->setHorizontalHeaderLabels({"Name", "Kind", "Size"});
    for (const char* name : {"Birds", "Foreground", "Mountains", "Sky and water"}) {
        auto* item = new QStandardItem(icon("brush_icon"), name);
        item->appendRow({new QStandardItem("Mask"), new QStandardItem("Grey")});
        model->appendRow({item, new QStandardItem("Layer"), new QStandardItem("640 × 426")});
    }
    return model;
}

template <class T>
T* view(QAbstractItemModel* model)
{
    auto* view = new T;
    view->setModel(model);
    view->setCurrentIndex(model->index(1, 0));
    return view;
}

QWidget* listsPage()
{
    auto* outer = new QSplitter(Qt::Horizontal);
    auto* left = new QSplitter(Qt::Vertical);
    auto* right = new QSplitter(Qt::Vertical);
    auto* items = model(outer);
    auto* tree = view<QTreeView>(items);
    tree->setSortingEnabled(true);
    tree->expand(items->index(0, 0));
    auto* icons = view<QListView>(items);
    icons->setViewMode(QListView::IconMode);
    icons->setIconSize(QSize(29, 27));
    icons->setGridSize(QSize(80, 60));
    left->addWidget(tree);
    left->addWidget(view<QTableView>(items));
    right->addWidget(view<QListView>(items));
    right->addWidget(icons);
    auto* text = new QPlainTextEdit(QString("A long text that needs scroll bars.\n").repeated(40));
    text->setLineWrapMode(QPlainTextEdit::NoWrap);
    right->addWidget(text);
    auto* script = new HVScriptEditor;
    script->setPlainText("// Moves the picture to the left.\nclass KYXScript\n{\n"
                         "    Rgb@ getSample(Instance &instance, int x, int y)\n    {\n"
                         "        instance.debug(\"moved\");\n"
                         "        return instance.getSourcePixel(x + 10, y);\n    }\n}\n");
    script->setCursorPosition(7, 16);
    right->addWidget(script);
    outer->addWidget(left);
    outer->addWidget(right);
    return outer;
}

QWidget* kitPage()
{
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    auto* bar = new HVTitleBar;
    bar->addWidget(new QLabel("Title bar"));
    bar->addSeparator();
    bar->addToolButton(toolButton("Open", "pen_icon"));
    bar->addSpacerItem(new QSpacerItem(0, 0, QSizePolicy::Expanding));
    for (const char* key : {"titleBarMinimize", "titleBarMaximize", "titleBarClose"})
        bar->addTitleBarButton(new HVTitleBarButton(key));
    layout->addWidget(bar);

    auto* tabs = new HVTabWidget;
    for (const char* name : {"Evening lake*", "Untitled", "Sketch"})
        tabs->addTab(new QLabel(QString("  Page of %1").arg(name)), name);
    tabs->setTabClosable(0, true);
    tabs->setTabClosable(1, true);
    tabs->setAddTabButtonVisible(true);
    QObject::connect(tabs, &HVTabWidget::addTabRequested, tabs,
                     [tabs] { tabs->addTab(new QLabel("New"), "New"); });
    QObject::connect(tabs, &QTabWidget::tabCloseRequested, tabs, &QTabWidget::removeTab);
    layout->addWidget(tabs);
    auto* southern = new QTabWidget;
    southern->setTabPosition(QTabWidget::South);
    southern->addTab(new QLabel("  Tabs below"), "One");
    southern->addTab(new QLabel("  Tabs below"), "Two");
    layout->addWidget(southern);

    auto* scene = new QGraphicsScene(page);
    const auto connect = [scene](QPointF begin, QPointF end, bool isTopBottom, bool isStraight) {
        ConnectingLine line(begin, end, true, isStraight);
        line.setTopBottom(isTopBottom);
        line.setPenLine(HVStyleValues::pen("HVNodeConnection.connectionPen"));
        line.setPenArrow(HVStyleValues::pen("HVNodeConnection.connectionPen"));
        scene->addItem(new ConnectingLineItem(line));
    };
    connect({0, 0}, {100, 60}, false, false);
    connect({150, 60}, {250, 0}, false, false);
    connect({300, 0}, {330, 80}, true, false);
    connect({380, 40}, {480, 50}, true, false);
    connect({520, 0}, {600, 60}, false, true);
    auto* lines = new QGraphicsView(scene);
    lines->setMinimumHeight(110);
    layout->addWidget(lines);
    return page;
}

/// A cube with a colour for each side.
class Cube : public HVGLScene
{
public:
    void draw() override
    {
        auto* gl = QOpenGLVersionFunctionsFactory::get<QOpenGLFunctions_1_1>();
        gl->glEnable(GL_COLOR_MATERIAL);
        gl->glBegin(GL_QUADS);
        for (int side = 0; side < 6; ++side) {
            const int axis = side / 2;
            const float sign = side % 2 ? 1.0f : -1.0f;
            const QColor color = QColor::fromHsv(side * 60, 150, 230);
            gl->glColor3f(color.redF(), color.greenF(), color.blueF());
            const auto send = [&](auto call, float across, float up, float size) {
                float point[3];
                point[axis] = sign * size;
                point[(axis + 1) % 3] = across;
                point[(axis + 2) % 3] = up * sign;
                (gl->*call)(point);
            };
            send(&QOpenGLFunctions_1_1::glNormal3fv, 0, 0, 1);
            for (const QPointF corner : {QPointF(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
                send(&QOpenGLFunctions_1_1::glVertex3fv, float(corner.x()) * 0.25f,
                     float(corner.y()) * 0.25f, 0.25f);
        }
        gl->glEnd();
    }
};

QWidget* documentsPage()
{
    auto* outer = new QSplitter;
    const auto add = [outer](QWidget* page) {
        auto* editor = new HVDocumentEditor;
        if (page)
            editor->document()->setWidget(page);
        else
            editor->document()->setPixmap(outer->style()->standardPixmap(QStyle::SP_ComputerIcon));
        QObject::connect(editor, &HVDocumentEditor::closeRequested, editor, &QWidget::hide);
        outer->addWidget(editor);
    };
    add(new QPlainTextEdit("A page that takes the keyboard."));
    add(nullptr);
    auto* view = new HVGLWidget(new Cube);
    view->setXRotation(30 * 16);
    outer->addWidget(view);
    return outer;
}

void fillMenus(QMainWindow* window)
{
    QMenu* file = window->menuBar()->addMenu("File");
    file->addAction(icon("open"), "Open...", QKeySequence::Open);
    file->addAction("Save", QKeySequence::Save)->setEnabled(false);
    QMenu* recent = file->addMenu("Recent Files");
    recent->addAction("lake.png");
    recent->addAction("portrait.jpg");
    file->addSeparator();
    file->addAction("Quit", window, &QWidget::close);

    QMenu* view = window->menuBar()->addMenu("View");
    for (const char* name : {"Rulers", "Guides", "Navigation"}) {
        QAction* action = view->addAction(name);
        action->setCheckable(true);
        action->setChecked(action->text() != "Guides");
    }
    view->addSection("Zoom");
    view->addAction("Fit the Window");

    QMenu* dialogs = window->menuBar()->addMenu("Dialogs");
    dialogs->addAction("Message", window, [window] {
        QMessageBox::warning(window, "Tessaro", "The picture has been changed. Save it?",
                             QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel);
    });
    dialogs->addAction("Colour", window, [window] {
        QColorDialog::getColor(Qt::red, window, {},
                               QColorDialog::ShowAlphaChannel | QColorDialog::DontUseNativeDialog);
    });
    dialogs->addAction("File", window, [window] {
        QFileDialog::getOpenFileName(window, {}, {}, {}, nullptr, QFileDialog::DontUseNativeDialog);
    });
    dialogs->addAction("Tool window", window, [window] {
        auto* popup = new QWidget(window, Qt::Tool | Qt::FramelessWindowHint);
        popup->setWindowTitle("Brush Tool");
        auto* layout = new QVBoxLayout(popup);
        layout->setContentsMargins(0, 0, 0, 0);
        auto* bar = new DockWidgetTitleBar(popup);
        bar->setFixedHeight(bar->sizeHint().height());
        layout->addWidget(bar);
        layout->addWidget(buttonsPage());
        popup->show();
    });
    window->menuBar()->addMenu(toolMenu(window->menuBar()));
}

void fillToolBars(QMainWindow* window)
{
    auto* top = window->addToolBar("Top");
    for (const char* key : {"open", "save", "undo", "redo"})
        top->addAction(icon(key), key)->setToolTip("A tool tip");
    top->actions().last()->setEnabled(false);
    top->addSeparator();
    auto* sunken = new PressedToolBar;
    sunken->setIconSize(QSize(21, 21));
    for (const char* key : {"rulers_on", "guides_on", "transform_icon"}) {
        QAction* action = sunken->addAction(icon(key), key);
        action->setCheckable(true);
    }
    sunken->actions().first()->setChecked(true);
    top->addWidget(sunken);
    top->addSeparator();
    auto* buttons = new PressedButtonsToolBar;
    for (const char* key : {"rgb_filter", "levels_icon", "curves_icon"})
        buttons->addAction(icon(key), key);
    top->addWidget(buttons);

    auto* left = new QToolBar("Tools");
    left->setMovable(false);
    left->setIconSize(QSize(29, 27));
    auto* group = new QActionGroup(left);
    for (const char* key : {"move_icon", "crop_icon", "rectangle_selection_icon", "magic_wand_icon",
                            "gradient_tool_icon", "brush_icon", "pen_icon", "eraser_icon",
                            "clone_stamp_icon", "text_icon", "hand_icon", "zoom_icon"}) {
        QAction* action = group->addAction(icon(key), key);
        action->setCheckable(true);
        action->setChecked(QString(key) == "brush_icon");
        left->addAction(action);
    }
    window->addToolBar(Qt::LeftToolBarArea, left);
}

QDockWidget* fillDocks(QMainWindow* window)
{
    auto* panel = new RightPanelDockWidget("Panel");
    panel->setWidget(new QLabel("  A panel without a title bar"));
    window->addDockWidget(Qt::RightDockWidgetArea, panel);
    auto* docked = new QDockWidget("Layer Manager");
    docked->setWidget(new QTextEdit("Docked"));
    window->addDockWidget(Qt::RightDockWidgetArea, docked);
    auto* floating = new QDockWidget("Histogram", window);
    floating->setWidget(new QLabel("  Floating"));
    window->addDockWidget(Qt::RightDockWidgetArea, floating);
    return floating;
}

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 1;

    QMainWindow window;
    window.setWindowTitle("Gallery");
    fillMenus(&window);
    fillToolBars(&window);
    QDockWidget* floating = fillDocks(&window);
    auto* pages = new QTabWidget;
    pages->setDocumentMode(true);
    pages->addTab(buttonsPage(), "Buttons");
    pages->addTab(groupsPage(), "Groups");
    pages->addTab(listsPage(), "Lists");
    pages->addTab(kitPage(), "Kit");
    pages->addTab(documentsPage(), "Documents");
    pages->addTab(new OptionsPage, "Options");
    pages->setCurrentIndex(application.arguments().value(1).toInt());
    window.setCentralWidget(pages);
    window.statusBar()->showMessage("Position  x:564 y:74");
    window.statusBar()->addPermanentWidget(new QLabel("Width: 640 Height: 426"));
    window.resize(1200, 800);
    window.show();
    floating->setFloating(true);
    floating->setGeometry(930, 560, 220, 120);
    return application.exec();
}
