#include "kyx_nodes/hvkn_scriptprocess.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_status.h"

#include <QElapsedTimer>

#include <fcntl.h>
#include <poll.h>

namespace HVKYXNodes {

/// What a process takes beside its pictures while its script needs little.
static constexpr qint64 PROCESS_BYTES = 16 << 20;

static std::atomic<qint64> largestMemory = HVUtils::largestImageMemory();

void ScriptProcess::setLargestMemory(qint64 bytes)
{
    largestMemory = bytes;
}

/// What the processes at work take with their pictures.
static std::atomic<qint64> bytesAtWork = 0;

ScriptProcess::ScriptProcess(const QSize& size)
    : m_bytes(ScriptPictures::bytes(size) + PROCESS_BYTES)
{
    if ((bytesAtWork += m_bytes) > HVUtils::largestImageMemory()) return;
    m_child = HVUtils::HelperProcess::take("scripts");
    if (m_child->isAlive()) m_pictures = std::make_unique<ScriptPictures>(m_child->memory(), size);
}

ScriptProcess::~ScriptProcess()
{
    bytesAtWork -= m_bytes;
    if (!m_child || !*this) return;
    // Gives the memory back, unless the next preview will need it.
    constexpr qint64 PREVIEW_BYTES = 1 << 20;
    const qint64 rest = ScriptPictures::bytes(m_pictures->size()) - PREVIEW_BYTES;
    if (rest > 0)
        fallocate(m_child->memory(), FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE, PREVIEW_BYTES,
                  rest);
    HVUtils::HelperProcess::giveBack(std::move(m_child));
}

ScriptProcess::Result ScriptProcess::run(ScriptJob job, HVUtils::StatusObserver* observer,
                                         const Listener& listener, int patience)
{
    // In milliseconds.
    constexpr int BETWEEN_LOOKS = 20;
    constexpr int LONGEST_WAIT = 5000; // for a busy machine that doesn't let it work
    constexpr int GRACE = 200;

    const int height = m_pictures->size().height();
    job.size = m_pictures->size();
    job.memory = largestMemory;
    m_pictures->isCancelled() = false;
    m_pictures->rowsDone() = 0;
    Result result = Done;
    int rows = 0;
    QElapsedTimer timer; // since the last row or, once it has to end, since then
    timer.start();
    qint64 workBefore = m_child->workDone();
    const auto isEndless = [&] {
        return timer.elapsed() > LONGEST_WAIT ||
               (timer.elapsed() > patience && m_child->workDone() - workBefore > patience);
    };
    bool isAtWork = sendMessage(m_child->socket(), job);
    while (isAtWork) {
        pollfd news{m_child->socket(), POLLIN, 0};
        if (poll(&news, 1, BETWEEN_LOOKS) > 0) {
            const std::optional<QByteArray> message = receiveMessage(m_child->socket());
            if (!message) break;
            QDataStream stream(*message);
            ScriptNews kind{};
            stream >> kind;
            if (kind != ScriptNews::End) {
                listener(kind, stream);
            } else {
                bool isDone = false;
                stream >> isDone;
                return result != Done ? result : isDone ? Done : Failed;
            }
        }
        if (result != Done) {
            isAtWork = timer.elapsed() < GRACE;
            continue;
        }
        const int rowsNow = std::clamp(int(m_pictures->rowsDone()), 0, height);
        if (std::exchange(rows, rowsNow) != rowsNow) {
            timer.restart();
            workBefore = m_child->workDone();
            const double part = double(rows) / height;
            if (observer) observer->completePercentChanged(part, part);
        }
        if (observer ? observer->cancelationRequested() : isEndless()) {
            result = observer ? Cancelled : TooSlow;
            m_pictures->isCancelled() = true;
            timer.restart();
        }
    }
    m_child.reset();
    return result != Done ? result : Failed;
}

} // namespace HVKYXNodes
