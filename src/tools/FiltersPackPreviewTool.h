#pragma once

#include "tools/Command.h"

#include <QPointer>
#include <QVariant>

class PaintChain;

/// A canvas tool whose actions the filters browser lists: those with the flag BasicFilter,
/// GraphFilter or GraphEffect. To show a filter, the browser triggers its action with isPreview()
/// true. The tool then opens no dialog, activates nothing and makes no undo step: it filters
/// the preview canvas's topTarget() with default settings, commits the result there and calls the
/// canvas's updateChain().
class FiltersPackPreviewTool
{
public:
    /// What the browser's picture is while it is dragged. The canvas takes it; the browser then
    /// applies the filter itself.
    static constexpr const char* DRAGGED_FILTER = "tessaro/filterpackitem";
    /// Set on an action for the time of one trigger.
    static constexpr const char* PREVIEW_PROPERTY = "use_default_filter_settings";

    static bool isPreview(const QAction* action)
    {
        return action && action->property(PREVIEW_PROPERTY).toBool();
    }
    /// Has the action's filter show itself on the preview canvas.
    static void preview(const QPointer<QAction>& action)
    {
        action->setProperty(PREVIEW_PROPERTY, true);
        action->trigger();
        if (action) action->setProperty(PREVIEW_PROPERTY, false);
    }

    /// The browser's chain, kept for the whole run.
    virtual void setPreviewCanvas(PaintChain* canvas) = 0;

protected:
    ~FiltersPackPreviewTool() = default;

    /// Has the action show its filter in a preview, and otherwise apply it, which is a command that
    /// opens a dialog (see queueCommand()).
    static void connectFilter(QAction* action, QObject* tool, const std::function<void()>& show,
                              const std::function<void()>& apply)
    {
        QObject::connect(action, &QAction::triggered, tool, [=] {
            if (isPreview(action)) return show();
            queueCommand(tool, apply);
        });
    }
};
