#include "kyx_nodes/hvkn_nodegraph.h"

#include "hv_utils/hvu_status.h"
#include "kyx_nodes/hvkn_blendmodes.h"
#include "kyx_nodes/hvkn_sampleroutes.h"
#include "kyx_nodes/hvkn_transnodes.h"
#include "nodes/hvn_graphutils.h"

#include <QDebug>
#include <QDir>
#include <QLibrary>

#include <mutex>

namespace HVKYXNodes {

const HVNodes::NodeDescriptor KYXNodeGraph::m_descriptor{
    "kyxgraph", QUuid("{01b64c9b-6640-4fce-a581-2fb008bb9e6c}"), QString(), QString(),
    KYXNodeGraph::create};

KYXNodeGraph::KYXNodeGraph(KYXNodeGraph* parent)
    : Node(0, "Graph", parent)
    , KYXNode(0, "Graph", parent)
    , NodeGraph(parent)
{
    if (parent) {
        m_descriptors = parent->topLevelGraph()->m_descriptors;
    } else {
        m_descriptors =
            std::make_shared<const QList<const HVNodes::NodeDescriptor*>>(NodeType::all());
        if (!m_nodes_path.isEmpty()) KYXNodeGraph::enumerateNodes(m_nodes_path);
    }
    addSettings();
}

KYXNodeGraph::~KYXNodeGraph()
{
    removeAllTerminals();
    NodeGraph::removeNodes(true); // they ask their graph while they disconnect
}

HVNodes::Node* KYXNodeGraph::create(int)
{
    return new KYXNodeGraph;
}

KYXNodeGraph* KYXNodeGraph::topLevelGraph() const
{
    return dynamic_cast<KYXNodeGraph*>(NodeGraph::topLevelGraph());
}

void KYXNodeGraph::setParentGraph(HVNodes::NodeGraph* graph)
{
    KYXNode::setParentGraph(graph);
    const KYXNodeGraph* parent = filterGraph();
    if (!parent || !m_image.isNull()) return;
    m_image = parent->m_image;
    m_mask = parent->m_mask;
    m_rect = parent->m_rect;
}

void KYXNodeGraph::addSettings()
{
    using namespace HVUtils;
    using enum Blending::Mode;
    static const QList<ListItem> modes{{NORMAL, "Normal"},
                                       {MULTIPLY, "Multiply"},
                                       {COLOR_BURN, "Color Burn"},
                                       {LINEAR_BURN, "Linear Burn"},
                                       {SCREEN, "Screen"},
                                       {COLOR_DODGE, "Color Dodge"},
                                       {LINEAR_DODGE, "Linear Dodge"},
                                       {DIFFERENCE, "Difference"}};
    IParameterContainer* owner = paramContainer();
    constexpr int IMPORTANT = ParamEnabled | ParamImportant;
    owner->paramLists().append(
        {"NodeGraph",
         true,
         {new GroupBoxParameter("graphBox", QObject::tr("Node Graph Settings"), owner,
                                ParamEnabled),
          new NumGroupParameter<int>("disable", QObject::tr("Disable Effect"), owner,
                                     &m_settings.disable, 1, 0, 1, 0, false, IMPORTANT),
          new NumGroupParameter<int>("opacity", QObject::tr("Opacity"), owner, &m_settings.opacity,
                                     1, 0, 100, 100, true, IMPORTANT),
          new ListParameter("blendMode", QObject::tr("Blend Mode:"), owner, &m_settings.blendMode,
                            modes.constData(), int(modes.size()), 0, IMPORTANT)}});
}

int KYXNodeGraph::enumerateNodes(const QString& folder)
{
    if (parentGraph()) {
        qWarning("Node enumeration can be called from root graph only.");
        return -1;
    }
    using Descriptor = const HVNodes::NodeDescriptor* (*)(int);
    QList<const HVNodes::NodeDescriptor*> types = *m_descriptors;
    const QDir dir(folder);
    for (const QString& name : dir.entryList(QDir::Files | QDir::NoSymLinks, QDir::Name)) {
        const QString path = dir.absoluteFilePath(name);
        if (!QLibrary::isLibrary(path)) continue;
        QLibrary library(path); // stays loaded
        const auto init = reinterpret_cast<void (*)()>(library.resolve("initNodes"));
        const auto count = reinterpret_cast<int (*)()>(library.resolve("numOfNodes"));
        const auto descriptor = reinterpret_cast<Descriptor>(library.resolve("getNodeDescriptor"));
        if (!init || !count || !descriptor) continue;
        init();
        for (int i = 0; i < count(); ++i)
            if (const HVNodes::NodeDescriptor* type = descriptor(i)) types.append(type);
    }
    const int added = int(types.size() - m_descriptors->size());
    m_descriptors = std::make_shared<const QList<const HVNodes::NodeDescriptor*>>(types);
    return added;
}

/// The graph's own node of a type, not one inside its sub-graphs.
template <class T>
static T* ownNode(const KYXNodeGraph* graph)
{
    return dynamic_cast<T*>(graph->findFirstNode(T::m_descriptor.uuid, false));
}

NodeOriginalImage* KYXNodeGraph::source() const
{
    return ownNode<NodeOriginalImage>(this);
}

NodeFilteredImage* KYXNodeGraph::sink() const
{
    return ownNode<NodeFilteredImage>(this);
}

QList<KYXNodeGraph*> KYXNodeGraph::subGraphs() const
{
    QList<KYXNodeGraph*> graphs;
    for (HVNodes::Node* node : nodes())
        if (auto* graph = dynamic_cast<KYXNodeGraph*>(node)) graphs.append(graph);
    return graphs;
}

int KYXNodeGraph::setUp(const QImage& image, const QByteArray& mask, const QRect& rect, bool notify)
{
    const bool isUsable = image.isNull() || image.format() == QImage::Format_RGB32 ||
                          image.format() == QImage::Format_ARGB32;
    if (!isUsable) {
        qWarning("KYXNodeGraph error: original picture has illegal format (has to be RGB32 or "
                 "ARGB32)");
        return -1;
    }
    m_image = image;
    m_mask = mask;
    m_rect = rect.isNull() ? image.rect() : rect;

    if (!source() || !sink()) {
        if (!source()) addNode(new NodeOriginalImage);
        if (!sink()) addNode(new NodeFilteredImage);
        // The colours, then the transparency.
        HVNodes::GraphUtils::connectNodes(source(), sink(), false);
        HVNodes::GraphUtils::connectNodes(source(), sink(), false);
    }
    source()->setImage(image);
    if (image.isNull()) {
        m_result = QImage();
        sink()->dropResult();
    }
    for (HVNodes::Node* node : nodes())
        if (auto* filterNode = dynamic_cast<KYXNode*>(node)) filterNode->forgetPixels();
    for (KYXNodeGraph* graph : subGraphs()) graph->setUp(image, mask, rect, false);
    if (notify) sendNotification(ParametersChanged);
    return 0;
}

bool KYXNodeGraph::keepsAlpha() const
{
    // A graph without one of them gets it, and with it the connection, when it is set up.
    return !source() || !sink() || sink()->alphaFeeder() == source();
}

int KYXNodeGraph::maskAt(const QPoint& point) const
{
    if (m_mask.isEmpty() || !m_rect.contains(point)) return 255;
    const qsizetype index =
        qsizetype(point.y() - m_rect.top()) * m_rect.width() + point.x() - m_rect.left();
    return index < m_mask.size() ? static_cast<unsigned char>(m_mask[index]) : 255;
}

void KYXNodeGraph::bindSinks()
{
    const NodeFilteredImage* last = sink();
    // Others would go on reading an original that may be gone.
    for (HVNodes::Node* node : nodes())
        if (auto* image = dynamic_cast<NodeFilteredImage*>(node))
            image->bind(image == last ? source() : nullptr);
    for (KYXNodeGraph* graph : subGraphs()) graph->bindSinks();
}

/// All filter nodes, at every depth.
static QList<const KYXNode*> allNodes(const HVNodes::NodeGraph* graph)
{
    QList<const KYXNode*> list;
    for (const HVNodes::Node* node : graph->nodes()) {
        if (const HVNodes::NodeGraph* inner = node->toNodeGraph())
            list += allNodes(inner);
        else if (const auto* filterNode = dynamic_cast<const KYXNode*>(node))
            list.append(filterNode);
    }
    return list;
}

int KYXNodeGraph::sample(const QList<const KYXNode*>& nodes, const std::function<int()>& work,
                         bool remembers)
{
    KYXNodeGraph* top = topLevelGraph();
    const std::unique_lock lock(top->m_sampling, std::try_to_lock);
    if (!lock) return -1;
    if (const quint64 now = revision(); std::exchange(top->m_sampledRevision, now) != now)
        for (const KYXNode* node : allNodes(top)) node->forgetPixels();
    top->bindSinks();
    const SampleRoutes routes(nodes, m_image.size(), remembers);
    if (routes.levels() <= MAXIMUM_LEVELS) return work();
    qWarning("KYXNodeGraph error: more than %d nodes follow one another", MAXIMUM_LEVELS);
    return -1;
}

namespace {

/// Has a graph read its own image while it runs, not what another graph feeds in.
class OwnImageOnly
{
public:
    explicit OwnImageOnly(NodeOriginalImage* source)
        : m_source(source)
        , m_rgb(source->outerRgb().generator())
        , m_alpha(source->outerAlpha().generator())
    {
        m_source->outerRgb().setGenerator(nullptr);
        m_source->outerAlpha().setGenerator(nullptr);
    }
    ~OwnImageOnly()
    {
        m_source->outerRgb().setGenerator(m_rgb);
        m_source->outerAlpha().setGenerator(m_alpha);
    }

private:
    NodeOriginalImage* m_source;
    const Base3DGenerator* m_rgb;
    const Base1DGenerator* m_alpha;
};

} // namespace

int KYXNodeGraph::filter(HVUtils::StatusObserver* observer, int threads, bool byPoints)
{
    NodeOriginalImage* first = source();
    NodeFilteredImage* last = sink();
    if (!first || !last) {
        qWarning("KYXNodeGraph error: cannot find the %s in the node graph, filtering aborted",
                 first ? "destination node (NodeFilteredImage)"
                       : "original image node (NodeOriginalImage)");
        return -1;
    }
    const OwnImageOnly ownImage(first);
    // The nodes that feed nothing prepare themselves too, so they all take part.
    return sample(
        allNodes(this), [&] { return compute(last, observer, threads, byPoints); }, !byPoints);
}

void KYXNodeGraph::noteFailure(const QString& reason)
{
    QString& failure = topLevelGraph()->m_failure;
    if (failure.isEmpty()) failure = reason;
}

int KYXNodeGraph::compute(NodeFilteredImage* last, HVUtils::StatusObserver* observer, int threads,
                          bool byPoints)
{
    topLevelGraph()->m_failure.clear();
    m_result = QImage(); // the next one may take its memory
    if (observer) observer->started();
    const bool isReady = onFilterStart(observer) >= 0;
    if (observer && observer->cancelationRequested()) return -1; // nothing has failed
    if (!isReady) {
        qWarning("KYXNodeGraph error: one of the nodes onFilterStart() failed, filtering aborted");
        return -1;
    }
    if (last->filter(observer, threads, byPoints) < 0) {
        qWarning("KYXNodeGraph error: filtering failed");
        return -1;
    }
    m_result = last->resultImage();
    onFilterStop(observer);
    if (observer) observer->completed();
    return 0;
}

const Base1DGenerator* KYXNodeGraph::toBase1DGenerator() const
{
    const NodeFilteredImage* last = sink();
    return last ? last->toBase1DGenerator() : nullptr;
}

const Base3DGenerator* KYXNodeGraph::toBase3DGenerator() const
{
    const NodeFilteredImage* last = sink();
    return last ? last->toBase3DGenerator() : nullptr;
}

int KYXNodeGraph::onFilterStart(HVUtils::StatusObserver* observer)
{
    sortNodes();
    for (HVNodes::Node* node : nodes()) {
        auto* filterNode = dynamic_cast<KYXNode*>(node);
        if (filterNode && filterNode->onFilterStart(observer) < 0) return -1;
        if (observer && observer->cancelationRequested()) return -1;
    }
    return 0;
}

void KYXNodeGraph::onFilterStop(HVUtils::StatusObserver* observer)
{
    for (HVNodes::Node* node : nodes())
        if (auto* filterNode = dynamic_cast<KYXNode*>(node)) filterNode->onFilterStop(observer);
}

void KYXNodeGraph::fillTerminals() const
{
    if (!parentGraph() || !ownTerminals().isEmpty()) return;
    auto* self = const_cast<KYXNodeGraph*>(this);
    self->KYXNode::addTerminal("rgbIn", Colour, 0);
    self->KYXNode::addTerminal("alphaIn", Grey, 0);
    self->KYXNode::addTerminal("rgbOut", 0, Colour);
    self->KYXNode::addTerminal("alphaOut", 0, Grey);
}

/// Says that a connected node gives nothing of the needed kind.
static void warnOfPeer(const char* kind, const HVNodes::Terminal* peer)
{
    qWarning() << "KYXNodeGraph::onConnect() error: failed to get" << kind << "interface from"
               << peer->name() << "of" << peer->hostNode()->displayName();
}

int KYXNodeGraph::onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer)
{
    if (Node::onConnect(own, peer) < 0) return -1;
    const bool isRgb = own->name() == "rgbIn";
    if (!isRgb && own->name() != "alphaIn") return 0;
    if (!source()) setUp(m_image, m_mask, m_rect);
    if (isRgb) {
        source()->outerRgb().connectTo(peer);
        if (!source()->outerRgb()) warnOfPeer("3D", peer);
    } else {
        source()->outerAlpha().connectTo(peer);
        if (!source()->outerAlpha()) warnOfPeer("1D", peer);
    }
    return 0;
}

int KYXNodeGraph::onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer)
{
    NodeOriginalImage* first = source();
    if (first && own->name() == "rgbIn") first->outerRgb().disconnect();
    if (first && own->name() == "alphaIn") first->outerAlpha().disconnect();
    return Node::onDisconnect(own, peer);
}

} // namespace HVKYXNodes
