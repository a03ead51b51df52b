#pragma once

#include "hv_utils/hvu_progress.h"

#include <QString>

#include <functional>
#include <type_traits>

/// Does work in a thread of its own while the program waits for it: nobody can change anything
/// meanwhile. Work that takes longer than half a second gets a WaitPanel that says how far it is,
/// and all windows stay painted.
///
///     const QImage result = LongWork::run(tr("Turning..."), [&] { return turned(image); });
///
/// Work that knows how far it is takes an HVUtils::Progress and calls it from any thread; else the
/// panel only shows that work goes on. Work must not touch widgets, nor documents that others can
/// reach: it is given what it needs.
class LongWork
{
public:
    /// For work that may never end: after two seconds the panel gets a button, and Escape does the
    /// same.
    struct Stop
    {
        QString text;                  ///< of the button
        std::function<void()> request; ///< has the work end soon
    };

    template <class Work>
    static auto run(const QString& text, const Work& work, const Stop& stop = {})
    {
        if constexpr (std::is_invocable_v<Work, HVUtils::Progress>) {
            std::invoke_result_t<Work, HVUtils::Progress> result{};
            wait(
                text, [&](const HVUtils::Progress& report) { result = work(report); }, stop);
            return result;
        } else {
            return run(
                text, [&](const HVUtils::Progress&) { return work(); }, stop);
        }
    }

    /// Work on documents, which belong to this thread: step by step, with the windows painted in
    /// between.
    static void runSteps(const QString& text, int count, const std::function<void()>& step);

private:
    static void wait(const QString& text, const std::function<void(const HVUtils::Progress&)>& work,
                     const Stop& stop);
};
