// Opens a graph filter as a diagram, with the parameters of the chosen node beside it and the
// timeline below: build/dev/graph-editor PHOTO [FILTER]. The photo feeds the previews of the nodes.
#include "app/Startup.h"
#include "graphui/HVNGNodeGraphView.h"
#include "graphui/HVTimeline.h"
#include "hv_utils/hvu_xml.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QtWidgets>

using namespace HVNodes;

namespace {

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

class Editor : public QMainWindow
{
public:
    explicit Editor(const QImage& photo)
        : m_photo(photo)
    {
        fillMenus();
        setCentralWidget(&m_view);
        addDock(tr("Nodes"), createNodeList(), Qt::LeftDockWidgetArea);
        m_panel = new QScrollArea;
        m_panel->setWidgetResizable(true);
        addDock(tr("Parameters"), m_panel, Qt::RightDockWidgetArea);
        addDock(tr("Timeline"), m_timeline = new HVTimeline, Qt::BottomDockWidgetArea);
        connectView();
        resize(1300, 820);
        open({});
    }

    ~Editor() override { close(); }

    void open(const QString& path)
    {
        close();
        m_graph = std::make_unique<HVKYXNodes::KYXNodeGraph>();
        QFile file(path);
        if (file.open(QIODevice::ReadOnly)) {
            const NodeGraphLoadCallback notes(m_graph.get(), loadNotes, nullptr);
            m_document = HVUtils::parsedXml(file.readAll()).value_or(QDomDocument());
            m_graph->load(m_document.documentElement(), true, LoadAllConnections);
        }
        m_graph->setUp(m_photo);
        m_graph->setUndoStack(&m_undo);
        // Installed filters are a graph inside another one.
        NodeGraph* shown = m_graph.get();
        for (Node* node : m_graph->nodes())
            if (node->toNodeGraph()) shown = node->toNodeGraph();
        m_view.setObject(shown);
        m_timeline->setMasterContainer(shown->paramContainer());
    }

    void save(const QString& path)
    {
        m_view.updateGraph(); // notes where the nodes are
        const NodeGraphStoreCallback notes(m_graph.get(), storeNotes, nullptr);
        const std::unique_ptr<QDomDocument> document(
            m_graph->store(m_graph->nodes(), true, true, false));
        const QDomElement about = m_document.documentElement().firstChildElement("template");
        if (!about.isNull())
            document->documentElement().appendChild(document->importNode(about, true));
        QSaveFile file(path);
        if (!file.open(QIODevice::WriteOnly) || file.write(document->toByteArray()) < 0 ||
            !file.commit())
            QMessageBox::warning(this, tr("Save"), file.errorString());
    }

private:
    void close()
    {
        m_timeline->setMasterContainer(nullptr);
        m_undo.clear();
        m_view.setObject(nullptr);
        m_graph.reset();
    }

    void fillMenus()
    {
        QMenu* file = menuBar()->addMenu(tr("File"));
        file->addAction(tr("Open..."), QKeySequence::Open, this, [this] {
            const QString path = QFileDialog::getOpenFileName(this);
            if (!path.isEmpty()) open(path);
        });
        file->addAction(tr("Save As..."), QKeySequence::Save, this, [this] {
            const QString path = QFileDialog::getSaveFileName(this);
            if (!path.isEmpty()) save(path);
        });
        QMenu* edit = menuBar()->addMenu(tr("Edit"));
        QAction* undo = m_undo.createUndoAction(this);
        undo->setShortcut(QKeySequence::Undo);
        QAction* redo = m_undo.createRedoAction(this);
        redo->setShortcut(QKeySequence::Redo);
        edit->addActions({undo, redo});
    }

    void addDock(const QString& title, QWidget* widget, Qt::DockWidgetArea area)
    {
        auto* dock = new QDockWidget(title);
        dock->setWidget(widget);
        addDockWidget(area, dock);
    }

    /// Nodes are dragged from here into the diagram.
    static QWidget* createNodeList()
    {
        auto* list = new QListWidget;
        list->setDragEnabled(true);
        const HVKYXNodes::KYXNodeGraph graph;
        for (const NodeDescriptor* type : *graph.descriptors()) {
            if (type->displayName.isEmpty()) continue;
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
        connect(&m_view, &View::selectedNodeChanged, this, [this](HVNGNode* node) {
            if (m_panel->widget() == node) return;
            if (QWidget* shown = m_panel->takeWidget()) shown->setParent(nullptr);
            if (node) m_panel->setWidget(node);
        });
        connect(&m_view, &View::nodeConnectionChangedInGraphView, this,
                [](View* view, HVNGNodeConnection* connection, bool isConnected) {
                    if (isConnected)
                        view->addConnection(connection);
                    else
                        view->removeConnection(connection);
                });
        const auto change = [this](auto signal, auto work) {
            connect(&m_view, signal, this, [work](View* view, Node* node) {
                work(view->graph(), node);
                view->updateGraph();
            });
        };
        change(&View::addNodeToGraphView, [](NodeGraph*, Node*) {});
        change(&View::deleteNodeFromGraphView,
               [](NodeGraph* graph, Node* node) { graph->removeNode(node); });
        change(&View::collapseNodeInGraph,
               [](NodeGraph* graph, Node* node) { graph->collapse(node); });
        change(&View::expandNodeInGraph,
               [](NodeGraph* graph, Node* node) { graph->expand(node->toNodeGraph()); });
        connect(&m_view, &View::nodeDragAndDrop, this, [](View* view, Node* node, Node* graph) {
            view->graph()->attach(node, graph->toNodeGraph());
            view->updateGraph();
        });
        connect(&m_view, &View::topLevelGraphChanged, &m_view, &View::redrawNodes);
        connect(&m_view, &View::nodeParameterChanged, &m_view, &View::redrawNodes);
    }

    QImage m_photo;
    QDomDocument m_document;
    QUndoStack m_undo;
    std::unique_ptr<HVKYXNodes::KYXNodeGraph> m_graph;
    HVNGNodeGraphView m_view;
    QScrollArea* m_panel;
    HVTimeline* m_timeline;
};

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    const QImage photo(application.arguments().value(1));
    if (!startup.isReady() || photo.isNull()) return 1;
    Editor editor(photo.convertToFormat(QImage::Format_ARGB32));
    editor.setWindowTitle("Graph Editor");
    if (argc > 2) editor.open(argv[2]);
    editor.show();
    return QApplication::exec();
}
