#include "kyx_nodes/hvkn_scriptnodehandler.h"

#include "kyx_nodes/hvkn_filterthread.h"

#include <array>

namespace HVKYXNodes {

KYXScriptNodeHandler::KYXScriptNodeHandler(HVNodes::Node* node, const KYXScriptNode* record)
    : m_node(dynamic_cast<NodeScript*>(node))
    , m_code(record->code)
{
    connect(&m_params, &KYXScriptParamContainer::scriptErrorText, this,
            &KYXScriptNodeHandler::scriptErrorText);
    beginRun();
}

KYXScriptNodeHandler::~KYXScriptNodeHandler() = default;

void KYXScriptNodeHandler::install(std::unique_ptr<KYXScriptNodeHandler> handler,
                                   KYXScriptNode* record)
{
    emit handler->clearLogs();
    NodeScript* node = handler->m_node;
    if (!node) return;
    record->paramContainer = &handler->m_params;
    handler->m_params.createUIFromScript(record->code);
    std::unique_ptr<HVUtils::ParameterContainer> params = handler->m_params.takeContainer();
    node->setScript(std::move(handler), std::move(params));
}

void KYXScriptNodeHandler::beginRun()
{
    static std::atomic<quint64> runs = 0;
    m_run = ++runs;
    m_first = nullptr;
    m_instances.clear();
    m_unknownParams.clear();
    m_debugTexts = 0;
}

int KYXScriptNodeHandler::onFilterStart(HVUtils::StatusObserver* observer)
{
    beginRun();
    emit clearLogs();
    auto first = std::make_unique<KYXScriptInstance>(this, nullptr);
    if (!first->start(observer)) return -1;
    m_first = first.get();
    m_instances[std::this_thread::get_id()] = std::move(first);
    return 0;
}

/// That of this thread. The threads remember theirs, since scripts are asked for every pixel; one
/// place is enough for a graph with a single script, and further scripts have theirs beside it.
KYXScriptInstance* KYXScriptNodeHandler::instance() const
{
    struct Place
    {
        quint64 run = 0;
        KYXScriptInstance* instance = nullptr;
    };
    static thread_local std::array<Place, 16> places;
    Place& place = places[m_run % places.size()];
    if (place.run != m_run) place = {m_run, makeInstance()};
    return place.instance;
}

KYXScriptInstance* KYXScriptNodeHandler::makeInstance() const
{
    const std::thread::id thread = std::this_thread::get_id();
    {
        const QMutexLocker locker(&m_mutex);
        if (const auto found = m_instances.find(thread); found != m_instances.end())
            return found->second.get();
    }
    auto made =
        std::make_unique<KYXScriptInstance>(const_cast<KYXScriptNodeHandler*>(this), m_first);
    made->start(nullptr);
    const QMutexLocker locker(&m_mutex);
    return (m_instances[thread] = std::move(made)).get();
}

unsigned int KYXScriptNodeHandler::getSample3(const QPoint& point) const
{
    return instance()->getSample3(point);
}

void KYXScriptNodeHandler::getRow3(const QPoint& start, int count, unsigned int* row) const
{
    KYXScriptInstance* own = instance();
    for (int i = 0; i < count; ++i)
        row[i] = isSamplingCancelled() ? 0 : own->getSample3({start.x() + i, start.y()});
}

void KYXScriptNodeHandler::reportUnknownParameter(const QString& name)
{
    {
        const QMutexLocker locker(&m_mutex);
        if (m_unknownParams.contains(name)) return;
        m_unknownParams.insert(name);
    }
    emit scriptErrorText(tr("<font color='#ffff00'>Unknown Parameter</font>: <i>%1</i>").arg(name));
}

void KYXScriptNodeHandler::reportDebugText(const QString& text)
{
    constexpr int MOST_TEXTS = 1000;
    if (++m_debugTexts <= MOST_TEXTS) emit scriptDebugText(text);
}

} // namespace HVKYXNodes
