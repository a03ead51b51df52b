#include "adjustments/FilterRun.h"

#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/OpenDocuments.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoSettings.h"
#include "hv_utils/AutoCrop.h"
#include "hv_utils/hvu_file.h"
#include "tools/CanvasTool.h"
#include "tools/PaintChain.h"
#include "widgets/Information.h"
#include "widgets/LongWork.h"

#include <QApplication>

namespace {

/// Why a filter would do nothing or something strange. Painting on a group reaches its top layer,
/// as the brush shows at once; a filter of that one alone would look broken.
QString refusal(const TEDocument* document, const QImage& layer)
{
    if (!document->selectedLayer().isValid())
        return FilterRun::tr("No layer is selected. Choose one in the Layer Manager.");
    if (document->selectedLayer().isGroup())
        return FilterRun::tr("Filters change one layer at a time. Ungroup the selected group, then "
                             "choose one of its layers, or select them all and make one layer of "
                             "them with \"Merge Selected Layers\".");
    if (!layer.isNull() && AutoCrop::boxOfPixels(layer, 0).isNull())
        return FilterRun::tr("The selected layer is empty. Choose the one that you want to change "
                             "in the Layer Manager.");
    return document->refusal();
}

/// The selected pixel nearest to a point; the point itself when nothing in the area is selected.
QPoint nearestSelected(const QImage& stencil, const QRect& area, const QPoint& point)
{
    constexpr int HALF = 128;
    const QImage mask = stencil.convertToFormat(QImage::Format_Alpha8);
    QPoint nearest = point;
    qint64 least = std::numeric_limits<qint64>::max();
    const auto look = [&](qint64 dx, qint64 dy) {
        const QPoint place = point + QPoint(int(dx), int(dy));
        if (!area.contains(place) || mask.constScanLine(place.y())[place.x()] < HALF) return;
        least = dx * dx + dy * dy;
        nearest = place;
    };
    for (qint64 dy = 0; dy <= area.height() && dy * dy < least; ++dy) {
        for (qint64 dx = 0; dx <= area.width() && dx * dx + dy * dy < least; ++dx) {
            for (const qint64 x : {-dx, dx})
                for (const qint64 y : {-dy, dy}) look(x, y);
        }
    }
    return nearest;
}

} // namespace

FilterRun::FilterRun(CanvasTool* tool, PaintChain* canvas)
    : m_tool(tool)
    , m_canvas(canvas)
{
    // Whatever deactivates the tool in between ends the run, and the canvas is gone.
    m_deactivation = QObject::connect(tool, &Tool::deactivated, [this] {
        m_tool = nullptr;
        m_source = QImage();
    });
    const OpenDocuments* layers = UndoSettings::layerManager();
    const TEDocument* document = layers ? layers->currentDocument() : nullptr;
    if (!canvas || !document) return;
    // Before the first dialog, not after the last slider.
    const QImage layer = canvas->topTarget();
    const QString reason = refusal(document, layer);
    if (reason.isEmpty()) {
        takeSource(document->selectedLayer().item()->toLayer(), layer);
    } else {
        showInformation(reason);
    }
}

void FilterRun::takeSource(const NormalLayer* layer, const QImage& shown)
{
    m_source = shown;
    m_area = m_canvas->documentRect();
    m_filled = layer->realLayerRect();
    if (m_area.contains(m_filled) || !m_canvas->stencil().isNull()) return;
    const QImage whole = layer->dataForRect(m_area | m_filled);
    if (whole.isNull()) return;
    m_source = whole;
    m_area |= m_filled;
}

FilterRun::~FilterRun()
{
    QObject::disconnect(m_deactivation);
    if (m_tool) m_tool->deactivate();
}

QImage FilterRun::source(const QRect& part) const
{
    return part == m_source.rect() ? m_source : m_source.copy(part);
}

FilterPreview FilterRun::overview(const QSize& size) const
{
    // A few strokes on a large canvas would be specks.
    const QRect filled = AutoCrop::calculateCropFromAlpha(m_source, 0);
    return overview(size, filled.width() > 1 && filled.height() > 1 ? filled : m_source.rect());
}

FilterPreview FilterRun::overview(const QSize& size, const QRect& part) const
{
    const double pixelRatio = qApp->devicePixelRatio();
    const QSize fitting =
        part.size().scaled(size * pixelRatio, Qt::KeepAspectRatio).expandedTo({1, 1});
    return {FilterPreview::reduced(m_source, part, fitting),
            FilterPreview::reduced(m_canvas->stencil(), part, fitting),
            QRect(QPoint(0, 0), fitting), pixelRatio};
}

FilterPreview FilterRun::detail(const QSize& size, int reach) const
{
    const QImage stencil = m_canvas->stencil();
    QRect changing = AutoCrop::calculateCropFromAlpha(m_source, 0);
    if (!stencil.isNull()) changing &= AutoCrop::calculateCropFromAlpha(stencil, 0);

    const QRect all = m_source.rect();
    QRect shown(QPoint(0, 0), size.boundedTo(all.size()));
    const QPoint middle = changing.isValid() ? changing.center() : all.center();
    shown.moveCenter(stencil.isNull() ? middle : nearestSelected(stencil, changing, middle));
    shown.moveLeft(std::clamp(shown.left(), 0, all.width() - shown.width()));
    shown.moveTop(std::clamp(shown.top(), 0, all.height() - shown.height()));

    const QRect read = shown.adjusted(-reach, -reach, reach, reach) & all;
    return {m_source.copy(read), stencil.isNull() ? stencil : stencil.copy(read),
            shown.translated(-read.topLeft())};
}

void FilterRun::apply(const std::function<QImage(const QImage&)>& filter, const QString& label)
{
    if (m_source.isNull()) return;
    const QString name = label.isEmpty() ? m_tool->toolName() : label;
    // A statement of its own: a layer whose pixels the work still holds copies all to change some.
    const QImage result =
        LongWork::run(name, [&filter, source = m_source] { return filter(source); });
    if (result.isNull()) return showInformation(HVUtils::outOfMemory());
    commit(result, label);
}

void FilterRun::commit(const QImage& result, const QString& label)
{
    commit(result, label, m_source.rect());
}

void FilterRun::commit(const QImage& result, const QString& label, const QRect& part)
{
    if (m_source.isNull() || result.isNull()) return;
    const QImage pixels = result.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const bool isChanged = pixels != source(part);
    m_source = QImage();
    if (!isChanged) return;
    const QRect area = part.translated(m_area.topLeft());
    const UndoMacro macro(label.isEmpty() ? m_tool->toolName() : label);
    m_tool->beginPainting();
    // The layer grows only by what the filter has put around it.
    const QRect changed =
        (AutoCrop::boxOfPixels(pixels, 0).translated(area.topLeft()) | m_filled) & area;
    if (changed == area)
        m_canvas->commit(pixels, area);
    else
        m_canvas->commit(pixels.copy(changed.translated(-area.topLeft())), changed);
    m_tool->finishPainting();
}
