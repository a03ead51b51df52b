#include "kyx_nodes/hvkn_sampleroutes.h"

#include "hv_utils/hvu_limits.h"
#include "kyx_nodes/hvkn_filterthread.h"
#include "kyx_nodes/hvkn_nodecache.h"

#include <cstring>

namespace HVKYXNodes {

namespace {

/// Gives the two forms of either generator the names that templates use.
template <class Generator, class Self>
class Detour;

template <class Self>
class Detour<Base1DGenerator, Self> : public Base1DGenerator
{
public:
    unsigned char getSample(const QPoint& point) const final
    {
        return static_cast<const Self*>(this)->at(point);
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const final
    {
        static_cast<const Self*>(this)->row(start, count, row);
    }
};

template <class Self>
class Detour<Base3DGenerator, Self> : public Base3DGenerator
{
public:
    unsigned int getSample3(const QPoint& point) const final
    {
        return static_cast<const Self*>(this)->at(point);
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const final
    {
        static_cast<const Self*>(this)->row(start, count, row);
    }
};

/// Remembers a generator's last samples, in each thread.
template <class Generator>
class RecentDetour : public Detour<Generator, RecentDetour<Generator>>
{
public:
    using Sample = typename Generator::Sample;

    RecentDetour(const Generator& source, int number, const QSize&)
        : m_source(source)
        , m_number(number)
    {
    }

    Sample at(const QPoint& point) const
    {
        FilterThread* thread = FilterThread::current();
        if (!thread) return sampleOf(m_source, point);
        RecentSamples<Sample>& recent = thread->recent<Sample>(m_number);
        const int index = point.x() - recent.x;
        const bool isSameRow = point.y() == recent.y && index >= 0;
        if (isSameRow && index < recent.count) return recent.samples[index];
        if (thread->isCancelled()) return 0;
        const Sample sample = sampleOf(m_source, point);
        // Rows that are asked for pixel by pixel grow together.
        if (!isSameRow || index > recent.count || index >= ROW_LENGTH) {
            recent.x = point.x();
            recent.y = point.y();
            recent.count = 0;
        }
        recent.samples[recent.count++] = sample;
        return sample;
    }

    void row(const QPoint& start, int count, Sample* row) const
    {
        FilterThread* thread = FilterThread::current();
        if (!thread) return rowOf(m_source, start, count, row);
        RecentSamples<Sample>& recent = thread->recent<Sample>(m_number);
        const int index = start.x() - recent.x;
        const bool isKnown = start.y() == recent.y && index >= 0 && index + count <= recent.count;
        if (!isKnown) {
            if (thread->isCancelled()) return std::fill(row, row + count, Sample(0));
            rowOf(m_source, start, count, recent.samples);
            recent.x = start.x();
            recent.y = start.y();
            recent.count = count;
        }
        std::memcpy(row, recent.samples + (isKnown ? index : 0), count * sizeof(Sample));
    }

private:
    const Generator& m_source;
    int m_number;
};

/// Remembers all samples of a generator.
template <class Generator>
class CachedDetour : public Detour<Generator, CachedDetour<Generator>>
{
public:
    using Sample = typename Generator::Sample;

    CachedDetour(const Generator& source, int, const QSize& image)
        : m_source(source)
        , m_width(image.width())
    {
        m_cache.init(image.width(), image.height());
    }

    Sample at(const QPoint& point) const
    {
        // Whoever asks for one pixel here soon asks for those beside it.
        Sample sample = 0;
        row(point, 1, &sample);
        return sample;
    }

    /// Computes whole blocks, whose borders are the same for all who ask.
    void row(const QPoint& start, int count, Sample* row) const
    {
        int known = m_cache.findRow(start, count, row);
        while (known < count) {
            if (isSamplingCancelled()) return std::fill(row + known, row + count, Sample(0));
            const QPoint place(start.x() + known, start.y());
            if (!m_cache.contains(place)) return rowOf(m_source, place, count - known, row + known);
            Sample block[ROW_LENGTH];
            const QPoint blockStart(place.x() - place.x() % ROW_LENGTH, place.y());
            const int length = std::min(ROW_LENGTH, m_width - blockStart.x());
            rowOf(m_source, blockStart, length, block);
            m_cache.cacheRow(blockStart, length, block);
            const int skipped = place.x() - blockStart.x();
            const int used = std::min(length - skipped, count - known);
            std::copy_n(block + skipped, used, row + known);
            known += used;
            known += m_cache.findRow({start.x() + known, start.y()}, count - known, row + known);
        }
    }

private:
    const Generator& m_source;
    int m_width;
    mutable NodeCache<Sample> m_cache;
};

/// How often a generator is asked for the same pixel.
struct Use
{
    int readers = 0;
    bool isKept = false;
};

} // namespace

SampleRoutes::SampleRoutes(const QList<const KYXNode*>& nodes, const QSize& image, bool remembers)
    : m_image(image)
    , m_freeMemory(HVUtils::largestImageMemory())
{
    for (const KYXNode* node : nodes) collect(node);
    if (!remembers) return;
    makeDetours<Base1DGenerator>();
    makeDetours<Base3DGenerator>();
}

SampleRoutes::~SampleRoutes()
{
    for (auto node = m_nodes.keyBegin(); node != m_nodes.keyEnd(); ++node) {
        for (NodeInput* input : (*node)->inputs()) {
            if (auto* grey = dynamic_cast<Input1D*>(input)) grey->setDetour(nullptr);
            if (auto* colour = dynamic_cast<Input3D*>(input)) colour->setDetour(nullptr);
        }
    }
}

/// Works without recursion, since a chain may be as long as a file wants it.
void SampleRoutes::collect(const KYXNode* last)
{
    struct Step
    {
        const KYXNode* node;
        int next = 0;
        int level = 1;
    };
    if (m_nodes.contains(last)) return;
    std::vector<Step> steps{{last}};
    m_nodes.insert(last, 0);
    while (!steps.empty()) {
        Step& step = steps.back();
        if (step.next == step.node->inputs().size()) {
            m_nodes[step.node] = step.level;
            m_levels = std::max(m_levels, step.level);
            steps.pop_back();
            continue;
        }
        const KYXNode* feeder = step.node->inputs()[step.next]->feeder();
        const auto known = m_nodes.constFind(feeder);
        if (feeder && known == m_nodes.constEnd()) {
            m_nodes.insert(feeder, 0);
            steps.push_back({feeder});
            continue;
        }
        if (feeder) step.level = std::max(step.level, *known + 1);
        ++step.next;
    }
}

/// Each output of a node that somebody reads may ask the node's inputs once more.
static int readOutputs(const KYXNode* node)
{
    int count = 0;
    for (const HVNodes::Terminal* terminal : node->terminals())
        count += terminal->isOutput() && terminal->numPeers() > 0;
    return std::max(1, count);
}

template <class Generator>
void SampleRoutes::makeDetours()
{
    QHash<const Generator*, Use> uses;
    QList<Input<Generator>*> inputs;
    for (auto node = m_nodes.keyBegin(); node != m_nodes.keyEnd(); ++node) {
        const int readers = readOutputs(*node);
        for (NodeInput* input : (*node)->inputs()) {
            auto* fitting = dynamic_cast<Input<Generator>*>(input);
            const KYXNode* feeder = input->feeder();
            if (!fitting || !feeder || feeder->isQuick()) continue;
            inputs.append(fitting);
            Use& use = uses[fitting->generator()];
            use.readers += readers;
            use.isKept |= input->keepsSamples();
        }
    }

    auto& detours = [this]() -> auto&
    {
        if constexpr (std::is_same_v<Generator, Base1DGenerator>)
            return m_detours1D;
        else
            return m_detours3D;
    }
    ();
    QHash<const Generator*, const Generator*> detourOf;
    for (auto [generator, use] : uses.asKeyValueRange()) {
        if (use.readers < 2 && !use.isKept) continue;
        const int number = int(detours.size());
        const qint64 size = NodeCache<typename Generator::Sample>::bytes(m_image);
        const bool isKept = use.isKept && size <= m_freeMemory;
        if (isKept) m_freeMemory -= size;
        if (isKept)
            detours.push_back(
                std::make_unique<CachedDetour<Generator>>(*generator, number, m_image));
        else
            detours.push_back(
                std::make_unique<RecentDetour<Generator>>(*generator, number, m_image));
        detourOf.insert(generator, detours.back().get());
    }
    for (Input<Generator>* input : inputs) input->setDetour(detourOf.value(input->generator()));
}

} // namespace HVKYXNodes
