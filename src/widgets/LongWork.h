#pragma once

#include <QString>

#include <functional>
#include <type_traits>

/// Does work in a thread of its own while the program waits for it: nobody can change anything
/// meanwhile. Work that takes longer than half a second gets a small window that says how far it
/// is, and all windows stay painted.
///
///     const QImage result = LongWork::run(tr("Turning..."), [&] { return turned(image); });
///
/// Work that knows how far it is takes a Report. It must not touch widgets, nor documents that
/// others can reach: it is given what it needs.
class LongWork
{
public:
    /// Takes 0 to 100, from any thread. Without it the window only shows that work goes on.
    using Report = std::function<void(int percent)>;

    template <class Work>
    static auto run(const QString& text, const Work& work)
    {
        if constexpr (std::is_invocable_v<Work, Report>) {
            std::invoke_result_t<Work, Report> result{};
            wait(text, [&](const Report& report) { result = work(report); });
            return result;
        } else {
            return run(text, [&](const Report&) { return work(); });
        }
    }

    /// Work on documents, which belong to this thread: step by step, with the windows painted in
    /// between.
    static void runSteps(const QString& text, int count, const std::function<void()>& step);

private:
    static void wait(const QString& text, const std::function<void(const Report&)>& work);
};
