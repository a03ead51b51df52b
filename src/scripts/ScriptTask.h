#pragma once

#include "kyx_nodes/hvkn_scriptmessages.h"

namespace HVKYXNodes {

/// What the program wants from a script, and the way to tell it how that goes. All threads that run
/// the script share it.
class ScriptTask
{
public:
    ScriptTask(const ScriptJob& job, const ScriptPictures& pictures, int program)
        : job(job)
        , pictures(pictures)
        , m_program(program)
    {
    }

    const ScriptJob& job;
    const ScriptPictures& pictures;

    /// Whether nobody waits for the script any longer.
    bool isCancelled() const { return pictures.isCancelled().load(std::memory_order_relaxed); }

    template <class... Parts>
    void tell(ScriptNews kind, const Parts&... parts) const
    {
        sendMessage(m_program, kind, parts...);
    }
    /// For what a script may say without end: the first texts of all threads together.
    template <class... Parts>
    void say(ScriptNews kind, const QString& text, const Parts&... parts) const
    {
        constexpr int LONGEST = 10'000;
        if (++m_texts <= MOST_SCRIPT_TEXTS) tell(kind, text.left(LONGEST), parts...);
    }

private:
    int m_program;
    mutable std::atomic<int> m_texts = 0;
};

} // namespace HVKYXNodes
