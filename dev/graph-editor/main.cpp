// Opens a graph filter as a diagram, with the parameters of the chosen node beside it and the
// timeline below: build/dev/graph-editor PHOTO [FILTER]. The photo feeds the previews of the nodes.
// For a script node the editor of its script appears; Ctrl+Return runs it.
#include "app/Startup.h"
#include "graph_editor/HVNGNodeGraphView.h"
#include "graph_editor/HVScriptEditor.h"
#include "graph_editor/HVTimeline.h"
#include "graphui/HVTemplate.h"
#include "hv_utils/hvu_xml.h"
#include "kyx_nodes/hvkn_nodegraph.h"
#include "kyx_nodes/hvkn_scriptnodehandler.h"
#include "kyx_nodes/hvkn_transnodes.h"
#include "style/HVStyleValues.h"

#include <QtWidgets>

using namespace HVKYXNodes;
using namespace HVNodes;

namespace {

constexpr const char* CODE = "scriptCode"; ///< kept with a script node
constexpr const char* FIRST_CODE = R"(class KYXScript
{
    void onParameterContainer(ParameterContainer &container)
    {
        container.addGroupBox("basics", "Basics");
        container.addIntParameter("shift", "Shift:", 100, 0, 1000);
    }
    Rgb@ getSample(Instance &instance, int x, int y)
    {
        Rgb@ colour = instance.getSourcePixel(x, y);
        colour.red = instance.getSourcePixel(x + instance.getIntParameterValue("shift"), y).red;
        return colour;
    }
}
)";

/// What the editor keeps with a node lies beside it in the file.
void loadNotes(NodeGraph* graph, Node* node, const QDomElement& element, void*)
{
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        (node ? node : graph)->paramContainer()->auxData()[attributes.item(i).nodeName()] =
            attributes.item(i).nodeValue();
}

void storeNotes(const NodeGraph*, const Node* node, QDomDocument&, QDomElement& element, void*)
{
    if (!node) return;
    const auto& notes = const_cast<Node*>(node)->paramContainer()->auxData();
    for (auto note = notes.begin(); note != notes.end(); ++note)
        if (!element.hasAttribute(note.key()))
            element.setAttribute(note.key(), note.value().toString());
}

} // namespace

class Editor : public QMainWindow
{
    Q_OBJECT

public:
    explicit Editor(const QImage& photo)
        : m_photo(photo)
    {
        fillToolBar();
        m_script = new HVScriptEditor;
        auto* centre = new QSplitter(Qt::Vertical);
        centre->addWidget(m_view);
        centre->addWidget(m_script);
        setCentralWidget(centre);
        addDock("Nodes", createNodeList(), Qt::LeftDockWidgetArea);
        m_panel = new QScrollArea;
        m_panel->setWidgetResizable(true);
        m_panel->setMinimumWidth(340); // for the labels of nearly all nodes
        addDock("Parameters", m_panel, Qt::RightDockWidgetArea);
        addDock("Timeline", m_timeline = new HVTimeline, Qt::BottomDockWidgetArea);
        auto* run = new QShortcut(Qt::CTRL | Qt::Key_Return, m_script);
        connect(run, &QShortcut::activated, this,
                [this] { runScript(m_view->selectedNode()->node()); });
        connect(this, &Editor::scriptErrorText, this, [this](const QString& text) {
            statusBar()->showMessage(QTextDocumentFragment::fromHtml(text).toPlainText());
        });
        connect(this, &Editor::clearLogs, statusBar(), &QStatusBar::clearMessage);
        connectView();
        resize(1300, 820);
        open({});
    }

    ~Editor() override { close(); }

    void open(const QString& path)
    {
        close();
        m_graph = std::make_unique<KYXNodeGraph>();
        QFile file(path);
        if (!path.isEmpty() && file.open(QIODevice::ReadOnly)) {
            const NodeGraphLoadCallback notes(m_graph.get(), loadNotes, nullptr);
            m_document = HVUtils::parsedXml(file.readAll()).value_or(QDomDocument());
            m_graph->load(m_document.documentElement(), true, LoadAllConnections);
        }
        m_graph->setUndoStack(&m_undo);
        // Installed filters are a graph inside another one.
        KYXNodeGraph* shown = m_graph.get();
        for (Node* node : m_graph->nodes())
            if (auto* inner = dynamic_cast<KYXNodeGraph*>(node)) shown = inner;
        shown->setUp(m_photo);
        for (Node* node : shown->nodes())
            if (const QString code = codeOf(node); !code.isEmpty()) bind(node, code);
        m_view->setObject(shown);
        redraw();
        m_timeline->setMasterContainer(shown->paramContainer());
    }

    void save(const QString& path)
    {
        m_view->updateGraph(); // notes where the nodes are
        const NodeGraphStoreCallback notes(m_graph.get(), storeNotes, nullptr);
        const std::unique_ptr<QDomDocument> document(
            m_graph->store(m_graph->nodes(), true, true, false));
        const QDomElement about = m_document.documentElement().firstChildElement("template");
        if (!about.isNull())
            document->documentElement().appendChild(document->importNode(about, true));
        QSaveFile file(path);
        if (!file.open(QIODevice::WriteOnly) || file.write(document->toByteArray()) < 0 ||
            !file.commit())
            QMessageBox::warning(this, "Save", file.errorString());
    }

signals:
    // What scripts say.
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();

private:
    static QString codeOf(Node* node)
    {
        return HVTemplate::fromBase64(node->paramContainer()->auxData().value(CODE).toString());
    }

    void bind(Node* node, const QString& code)
    {
        delete HVNGNode::of(node); // its panel shows the parameters that are replaced now
        node->paramContainer()->auxData()[CODE] = HVTemplate::toBase64(code);
        KYXScriptNode script{QString()};
        script.code = code;
        KYXScriptNodeHandler::bind(this, node, &script);
    }

    void runScript(Node* node)
    {
        bind(node, m_script->toPlainText());
        m_view->updateGraph();
        m_view->setSelectedNode(HVNGNode::of(node));
    }

    /// Many nodes prepare themselves in a run only.
    void redraw()
    {
        dynamic_cast<KYXNodeGraph*>(m_view->graph())->filter(nullptr);
        m_view->redrawNodes();
    }

    void showNode(HVNGNode* node)
    {
        if (m_panel->widget() == node) return;
        if (QWidget* shown = m_panel->takeWidget()) shown->setParent(nullptr);
        if (node) {
            m_panel->setWidget(node);
            connect(node, &HVParam::parameterChanged, this, &Editor::redraw, Qt::UniqueConnection);
        }
        const bool isScript = node && dynamic_cast<NodeScript*>(node->node());
        m_script->setVisible(isScript);
        if (!isScript) return;
        const QString code = codeOf(node->node());
        m_script->setPlainText(code.isEmpty() ? FIRST_CODE : code);
    }

    void close()
    {
        m_timeline->setMasterContainer(nullptr);
        m_undo.clear();
        m_view->setObject(nullptr);
        m_graph.reset();
    }

    void fillToolBar()
    {
        QToolBar* bar = addToolBar("File and edits");
        const auto add = [&](const char* icon, QKeySequence::StandardKey key, QAction* action) {
            action->setIcon(HVStyleValues::pixmap(icon));
            action->setShortcut(key);
            bar->addAction(action);
            return action;
        };
        connect(add("open", QKeySequence::Open, new QAction("Open...", this)), &QAction::triggered,
                this, [this] {
                    const QString path = QFileDialog::getOpenFileName(this);
                    if (!path.isEmpty()) open(path);
                });
        connect(add("save", QKeySequence::Save, new QAction("Save As...", this)),
                &QAction::triggered, this, [this] {
                    const QString path = QFileDialog::getSaveFileName(this);
                    if (!path.isEmpty()) save(path);
                });
        add("undo", QKeySequence::Undo, m_undo.createUndoAction(this));
        add("redo", QKeySequence::Redo, m_undo.createRedoAction(this));
        menuBar()->addMenu("File")->addActions(bar->actions());
    }

    void addDock(const QString& title, QWidget* widget, Qt::DockWidgetArea area)
    {
        auto* dock = new QDockWidget(title);
        dock->setWidget(widget);
        addDockWidget(area, dock);
    }

    /// Nodes are dragged from here into the diagram, but for the two that it always has.
    static QWidget* createNodeList()
    {
        auto* list = new QListWidget;
        list->setDragEnabled(true);
        const KYXNodeGraph graph;
        for (const NodeDescriptor* type : *graph.descriptors()) {
            const bool isGiven = type == &NodeOriginalImage::m_descriptor ||
                                 type == &NodeFilteredImage::m_descriptor;
            if (isGiven || type->displayName.isEmpty()) continue;
            auto* item = new QListWidgetItem(type->displayName, list);
            item->setData(Qt::UserRole, "Insert:NodePath");
            item->setData(Qt::UserRole + 1, type->typeId);
        }
        list->sortItems();
        return list;
    }

    void connectView()
    {
        using View = HVNGNodeGraphView;
        connect(m_view, &View::selectedNodeChanged, this, &Editor::showNode);
        connect(m_view, &View::nodeConnectionChangedInGraphView, this,
                [this](View* view, HVNGNodeConnection* connection, bool isConnected) {
                    if (isConnected)
                        view->addConnection(connection);
                    else
                        view->removeConnection(connection);
                    redraw();
                });
        const auto change = [this](auto signal, auto work) {
            connect(m_view, signal, this, [this, work](View* view, Node* node) {
                work(view->graph(), node);
                view->updateGraph();
                redraw();
            });
        };
        change(&View::addNodeToGraphView,
               [](NodeGraph*, Node* node) { HVNGNode::of(node)->setSelected(true); });
        change(&View::deleteNodeFromGraphView,
               [](NodeGraph* graph, Node* node) { graph->removeNode(node); });
        change(&View::collapseNodeInGraph, [this](NodeGraph* graph, Node* node) {
            const QPointF place = HVNGNode::of(node)->pixmapItem(m_view->scene())->pos();
            auto& notes = graph->collapse(node)->paramContainer()->auxData();
            notes["posX"] = place.x();
            notes["posY"] = place.y();
        });
        change(&View::expandNodeInGraph,
               [](NodeGraph* graph, Node* node) { graph->expand(node->toNodeGraph()); });
        connect(m_view, &View::nodeDragAndDrop, this, [this](View* view, Node* node, Node* graph) {
            view->graph()->attach(node, graph->toNodeGraph());
            view->updateGraph();
            redraw();
        });
        connect(m_view, &View::nodeParameterChanged, this, &Editor::redraw);
    }

    QImage m_photo;
    QDomDocument m_document;
    QUndoStack m_undo;
    std::unique_ptr<KYXNodeGraph> m_graph;
    HVNGNodeGraphView* m_view = new HVNGNodeGraphView;
    QScrollArea* m_panel;
    HVTimeline* m_timeline;
    HVScriptEditor* m_script;
};

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    const QImage photo(application.arguments().value(1));
    if (!startup.isReady() || photo.isNull()) return 1;
    const QImage small = photo.scaled(400, 400, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    Editor editor(small.convertToFormat(QImage::Format_ARGB32));
    editor.setWindowTitle("Graph Editor");
    if (argc > 2) editor.open(argv[2]);
    editor.show();
    return QApplication::exec();
}

#include "main.moc"
