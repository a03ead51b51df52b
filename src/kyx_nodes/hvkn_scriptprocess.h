#pragma once

#include "hv_utils/hvu_helperprocess.h"
#include "kyx_nodes/hvkn_scriptmessages.h"

#include <functional>

namespace HVUtils {
class StatusObserver;
}

namespace HVKYXNodes {

/// Has a script do one job in a process of its own (src/scripts), where it may crash, hang or fill
/// the memory: then the job has failed, and nothing else. The process starts with the first job and
/// waits a while for further ones; jobs at the same time have one each.
class ScriptProcess
{
public:
    enum Result {
        Done,
        Failed, ///< the process ended, or the script has errors
        TooSlow,
        Cancelled
    };
    /// Hears of all news but the end.
    using Listener = std::function<void(ScriptNews, QDataStream&)>;

    /// For a picture of this size, or for none. All processes at work and their pictures may take
    /// a quarter of the machine's memory.
    explicit ScriptProcess(const QSize& size);
    ~ScriptProcess();
    ScriptProcess(const ScriptProcess&) = delete;
    ScriptProcess& operator=(const ScriptProcess&) = delete;

    /// False when there is no process or not enough memory.
    explicit operator bool() const { return m_pictures && *m_pictures; }
    /// The source has to be there before the job begins.
    const ScriptPictures& pictures() const { return *m_pictures; }

    /// How long a script may work until its next row is done, in milliseconds.
    static constexpr int PATIENCE = 1000;
    /// Waits for the script, whose size and memory are set here. The patience is for jobs without
    /// an observer, which nobody can cancel.
    Result run(ScriptJob job, HVUtils::StatusObserver* observer, const Listener& listener,
               int patience = PATIENCE);

    /// By how much a process may grow: a quarter of the machine's memory unless a test wants less.
    static void setLargestMemory(qint64 bytes);

private:
    const qint64 m_bytes;
    std::unique_ptr<HVUtils::HelperProcess> m_child;
    std::unique_ptr<ScriptPictures> m_pictures;
};

} // namespace HVKYXNodes
