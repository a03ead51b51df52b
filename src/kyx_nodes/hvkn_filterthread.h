#pragma once

#include "kyx_nodes/hvkn_generators.h"

#include <QHash>

#include <functional>
#include <memory>
#include <vector>

namespace HVUtils {
class StatusObserver;
}

namespace HVKYXNodes {

/// Calls `work` with every row from 0 to rows - 1, on all cores or on as many threads as given, and
/// waits for the end. Returns -1 when the observer, if any, wanted to cancel: then some rows are
/// missing. Throws what `work` has thrown first. Nodes use it for passes over the whole image in
/// onFilterStart(); `work` samples their inputs as a run does.
int forEachRow(int rows, HVUtils::StatusObserver* observer, const std::function<void(int)>& work,
               int threads = 0);

/// Whether the rows that this thread works on are no longer wanted. Whatever computes for more than
/// some milliseconds without taking new samples asks now and then and returns anything.
bool isSamplingCancelled();

/// The samples that a generator gave last.
template <class Sample>
struct RecentSamples
{
    int x = 0;
    int y = 0;
    int count = 0;
    Sample samples[ROW_LENGTH];
};

/// One of the threads that share the rows of an image. It lives for one forEachRow() and keeps what
/// it computed last.
class FilterThread
{
public:
    struct Rows;

    FilterThread(Rows* rows, int band);
    void run();

    /// The one that runs in this thread, or null.
    static FilterThread* current();
    bool isCancelled();
    /// The memory of this number, empty at first.
    template <class Sample>
    RecentSamples<Sample>& recent(int number)
    {
        auto& memories = std::get<Memories<Sample>>(m_memories);
        if (number >= int(memories.size())) memories.resize(number + 1);
        // Without brackets: clearing the samples would take longer than some of them.
        if (!memories[number]) memories[number].reset(new RecentSamples<Sample>);
        return *memories[number];
    }

    /// What a node keeps from one row to the next, made when it is first asked for. It is null when
    /// these memories would take too much, with the given size.
    template <class Memory>
    Memory* memoryOf(const void* node, qint64 bytes)
    {
        constexpr qint64 MOST_BYTES = 64 * 1024 * 1024;
        auto memory = m_nodeMemories.find(node);
        if (memory == m_nodeMemories.end()) {
            if (m_nodeBytes + bytes > MOST_BYTES) return nullptr;
            m_nodeBytes += bytes;
            memory = m_nodeMemories.insert(node, std::make_shared<Memory>());
        }
        return static_cast<Memory*>(memory->get());
    }

private:
    template <class Sample>
    using Memories = std::vector<std::unique_ptr<RecentSamples<Sample>>>;

    Rows* m_rows;
    int m_band;
    unsigned m_calls = 0;
    std::tuple<Memories<unsigned char>, Memories<unsigned int>> m_memories;
    QHash<const void*, std::shared_ptr<void>> m_nodeMemories;
    qint64 m_nodeBytes = 0;
};

} // namespace HVKYXNodes
