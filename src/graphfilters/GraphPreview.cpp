#include "graphfilters/GraphPreview.h"

#include "hv_utils/hvu_status.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QDeadlineTimer>

#include <new>

namespace {

class Deadline : public HVUtils::StatusObserver
{
public:
    bool cancelationRequested() override
    {
        if (m_end.hasExpired()) m_isMissed = true;
        return m_isMissed;
    }
    /// A run that was cancelled looks like a success.
    bool isMissed() const { return m_isMissed; }

private:
    static constexpr int LONGEST = 1000;

    const QDeadlineTimer m_end{LONGEST};
    std::atomic<bool> m_isMissed = false;
};

} // namespace

QImage GraphPreview::filtered(HVKYXNodes::KYXNodeGraph* graph, const GraphSource& source)
{
    Deadline deadline;
    try {
        if (graph->setUp(source.pixels()) == 0 && graph->filter(&deadline) == 0 &&
            !deadline.isMissed())
            return graph->resultImage().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    } catch (const std::bad_alloc&) {
        // Who wants the whole picture filtered hears of it.
    }
    return {};
}
