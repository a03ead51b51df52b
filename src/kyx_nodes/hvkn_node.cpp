#include "kyx_nodes/hvkn_node.h"

#include "kyx_nodes/hvkn_filterthread.h"
#include "kyx_nodes/hvkn_input.h"
#include "kyx_nodes/hvkn_nodegraph.h"
#include "kyx_nodes/hvkn_transnodes.h"

#include <QImage>

#include <atomic>

namespace HVKYXNodes {

KYXTerminal::KYXTerminal(KYXNode* host, const QString& name, unsigned int accepted,
                         unsigned int offered, const HVUtils::HelpItem& help)
    : Terminal(host, name, accepted, offered, help)
{
}

KYXTerminal* KYXTerminal::connectedTo(int index) const
{
    return dynamic_cast<KYXTerminal*>(Terminal::connectedTo(index));
}

KYXNode::KYXNode(int uid, const QString& name, KYXNodeGraph* parent)
    : m_filterGraph(parent)
{
    setIdentity(uid, name, parent);
}

static std::atomic<quint64> changesOfParameters{0};

quint64 KYXNode::revision()
{
    return structureRevision() + changesOfParameters;
}

void KYXNode::noteParameterChange()
{
    ++changesOfParameters;
}

void KYXNode::setParentGraph(HVNodes::NodeGraph* graph)
{
    Node::setParentGraph(graph);
    m_filterGraph = dynamic_cast<KYXNodeGraph*>(graph);
}

QSize KYXNode::imageSize() const
{
    return m_filterGraph ? m_filterGraph->sourceImage().size() : QSize(0, 0);
}

const Base1DGenerator* KYXNode::alphaGenerator() const
{
    if (!parentGraph()) return nullptr;
    const HVNodes::Node* source =
        parentGraph()->findFirstNode(NodeOriginalImage::m_descriptor.uuid, true);
    const auto* node = dynamic_cast<const KYXNode*>(source);
    return node ? node->toBase1DGenerator() : nullptr;
}

KYXTerminal* KYXNode::addTerminal(const QString& name, unsigned int accepted, unsigned int offered,
                                  const HVUtils::HelpItem& help)
{
    auto* terminal = new KYXTerminal(this, name, accepted, offered, help);
    addTerminal(terminal);
    return terminal;
}

int KYXNode::onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer)
{
    for (NodeInput* input : std::as_const(m_inputs)) {
        if (input->terminal() != own) continue;
        input->connectTo(peer);
        input->enableEditor(false);
    }
    connectionsChanged();
    return Node::onConnect(own, peer);
}

int KYXNode::onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer)
{
    for (NodeInput* input : std::as_const(m_inputs)) {
        if (input->terminal() != own) continue;
        input->disconnect();
        input->enableEditor(true);
    }
    connectionsChanged();
    return Node::onDisconnect(own, peer);
}

/// The size of a preview: in the proportions of the image, and no larger than it or the room.
static QSize previewSize(const QSize& image, const QSize& room)
{
    QSize size = image.boundedTo(room);
    const qint64 across = qint64(size.width()) * image.height();
    const qint64 down = qint64(size.height()) * image.width();
    if (across < down)
        size.setHeight(std::max(1, int(across / image.width())));
    else
        size.setWidth(std::max(1, int(down / image.height())));
    return size;
}

/// For each of `count` places of a preview the place of the image that it shows.
static std::vector<int> shownPlaces(int count, int first, int extent)
{
    const float scale = float(extent) / float(count);
    std::vector<int> places(count);
    for (int i = 0; i < count; ++i) {
        const int place = int(std::floor((float(i) + 0.5f) * scale + 0.5f));
        places[i] = first + std::clamp(place, 0, extent - 1);
    }
    return places;
}

/// Lays a colour on a checker board as far as the mask lets it.
static unsigned int onChecker(unsigned int colour, int mask, int x, int y)
{
    const int checker = (y / 4 ^ x / 4) & 1 ? 255 : 128;
    const auto mix = [&](int channel) {
        return ((255 - mask) * checker + channel * mask + 128) / 255;
    };
    return qRgb(mix(qRed(colour)), mix(qGreen(colour)), mix(qBlue(colour))) & 0xFFFFFF;
}

int KYXNode::getPreview(QImage* preview) const
{
    if (!m_filterGraph || m_filterGraph->sourceImage().isNull()) return -1;
    const QRect rect = m_filterGraph->filterRect();
    const Base3DGenerator* rgb = rgbGenerator();
    const Base1DGenerator* alpha = alphaGenerator();
    const Base1DGenerator* grey = grayscaleGenerator() ? grayscaleGenerator() : alpha;
    if (rect.isEmpty() || (!rgb && !grey)) return -1;
    if (!preview) return 0;

    if (preview->isNull()) return -1;
    const QSize size = previewSize(rect.size(), preview->size());
    QImage image(size, QImage::Format_ARGB32);
    const std::vector<int> columns = shownPlaces(size.width(), rect.left(), rect.width());
    const std::vector<int> rows = shownPlaces(size.height(), rect.top(), rect.height());
    const auto drawRow = [&, bits = image.bits(), stride = image.bytesPerLine()](int y) {
        auto* row = reinterpret_cast<QRgb*>(bits + y * stride);
        for (int x = 0; x < size.width(); ++x) {
            const QPoint point(columns[x], rows[y]);
            unsigned int colour = rgb ? rgb->getSample3(point) : grey->getSample(point) * 0x010101u;
            Q_ASSERT(qAlpha(colour) == 0);
            if (const int mask = m_filterGraph->maskAt(point); mask < 255)
                colour = onChecker(colour, mask, x, y);
            row[x] = colour | (alpha ? alpha->getSample(point) : 255u) << 24;
        }
    };
    QList<const KYXNode*> nodes;
    for (const KYXNode* node :
         {dynamic_cast<const KYXNode*>(rgb), dynamic_cast<const KYXNode*>(grey),
          dynamic_cast<const KYXNode*>(alpha)})
        if (node) nodes.append(node);
    const auto draw = [&] {
        // Nodes that paint a whole picture do it now, while all threads are free.
        forEachRow(1, nullptr, drawRow);
        return forEachRow(size.height(), nullptr, drawRow);
    };
    if (m_filterGraph->sample(nodes, draw) < 0) return -1;
    *preview = image.convertToFormat(preview->format());
    return 0;
}

/// `get` asks a terminal or a node for its generator; the terminal's own comes first.
template <class Generator, class Get>
static const Generator* generatorBehind(const HVNodes::Terminal* peer, Get get)
{
    const auto* terminal = dynamic_cast<const KYXTerminal*>(peer);
    const Generator* found = terminal ? get(*terminal) : nullptr;
    const auto* host = peer ? dynamic_cast<const KYXNode*>(peer->hostNode()) : nullptr;
    return !found && host ? get(*host) : found;
}

const Base3DGenerator* getGeneratorInterface(const Base3DGenerator** out,
                                             const HVNodes::Terminal* peer)
{
    *out = generatorBehind<Base3DGenerator>(
        peer, [](const auto& giver) { return giver.toBase3DGenerator(); });
    return *out;
}

const Base1DGenerator* getGeneratorInterface(const Base1DGenerator** out,
                                             const HVNodes::Terminal* peer)
{
    *out = generatorBehind<Base1DGenerator>(
        peer, [](const auto& giver) { return giver.toBase1DGenerator(); });
    return *out;
}

bool getGeneratorInterfaces(const HVNodes::Terminal* peer, const Base1DGenerator** out1D,
                            const Base3DGenerator** out3D)
{
    *out1D = nullptr;
    *out3D = nullptr;
    const auto* terminal = dynamic_cast<const KYXTerminal*>(peer);
    const auto* host = peer ? dynamic_cast<const KYXNode*>(peer->hostNode()) : nullptr;
    if (terminal && (*out3D = terminal->toBase3DGenerator())) return true;
    if (terminal && (*out1D = terminal->toBase1DGenerator())) return true;
    if (host && (*out3D = host->toBase3DGenerator())) return true;
    return host && (*out1D = host->toBase1DGenerator());
}

} // namespace HVKYXNodes
