#pragma once

#include "adjustments/FilterPreview.h"

#include <QCoreApplication>
#include <QMetaObject>

#include <functional>

class CanvasTool;
class NormalLayer;
class PaintChain;

/// One run of a filter or an adjustment on the selected layer. It takes the layer's pixels once,
/// and ends as one undo step or without a trace; then the tool is deactivated:
///
///     FilterRun run(this, m_canvas);
///     if (run) run.apply(inverted);
///
/// The run is false when there is nothing to filter; where the layer can't be changed, the user has
/// been told why. A dialog takes one FilterPreview and filters its source at every move of a
/// slider:
///
///     const FilterPreview preview = run.overview(dialog.previewSize());
///     const auto show = [&] { dialog.show(preview.result(filter(preview.source()))); };
class FilterRun
{
    Q_DECLARE_TR_FUNCTIONS(FilterRun)

public:
    /// `canvas` is the main chain as the active tool has it.
    FilterRun(CanvasTool* tool, PaintChain* canvas);
    ~FilterRun();
    Q_DISABLE_COPY_MOVE(FilterRun)

    explicit operator bool() const { return !m_source.isNull(); }
    /// The layer, as large as the document, in Format_ARGB32_Premultiplied. What the layer holds
    /// beyond the document's edges belongs to it, unless only a selection is filtered.
    const QImage& source() const { return m_source; }
    QImage source(const QRect& part) const;

    /// All that the layer holds, made to fit: for filters that look at each pixel alone.
    FilterPreview overview(const QSize& size) const;
    /// The same for a part of the source.
    FilterPreview overview(const QSize& size, const QRect& part) const;
    /// The middle of what will change, at its own size, or what is selected nearest to it: for
    /// filters that look at neighbours, at most `reach` pixels away.
    FilterPreview detail(const QSize& size, int reach) const;

    /// Commits what `filter` makes of the source. It runs in a thread of its own, so that the user
    /// sees when it takes long.
    void apply(const std::function<QImage(const QImage& source)>& filter,
               const QString& label = QString());
    /// Writes the result, as large as the source, and ends the run. Without a label the undo step
    /// is called by the tool's name. A result equal to the source leaves no step.
    void commit(const QImage& result, const QString& label = QString());
    /// The same for a result that takes the place of a part of the source.
    void commit(const QImage& result, const QString& label, const QRect& part);

private:
    void takeSource(const NormalLayer* layer, const QImage& shown);

    CanvasTool* m_tool;
    PaintChain* m_canvas;
    QImage m_source;
    /// Where the source lies in the document.
    QRect m_area;
    /// Where the layer holds pixels.
    QRect m_filled;
    QMetaObject::Connection m_deactivation;
};
