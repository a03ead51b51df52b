#include "tools/paint/BaseBrushTool.h"

#include "canvas/PaintChain.h"
#include "canvas/PaintMouseEvent.h"
#include "canvas/ToolHandler.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "style/HVStyleValues.h"
#include "style/ToolWidgetFlags.h"
#include "tools/paint/BaseBrushOption.h"
#include "tools/paint/BrushCursor.h"
#include "tools/paint/BrushSettings.h"

#include <QLabel>

#include <cmath>

namespace {

/// The pixel of a tip that lies on the pointer's. The falloff is measured from there.
QPoint middleOf(const QSize& tip)
{
    return {tip.width() / 2, tip.height() / 2};
}

/// About its middle.
QRectF shrunk(const QRect& rect, double scale)
{
    QRectF result(QPointF(0, 0), QSizeF(rect.size()) * scale);
    const QPointF middle = rect.topLeft() + middleOf(rect.size()) + QPointF(0.5, 0.5);
    result.moveTopLeft(middle - (middle - rect.topLeft()) * scale);
    return result;
}

qint64 area(const QRect& rect)
{
    return qint64(rect.width()) * rect.height();
}

/// Joins a dab to the last rectangle unless much would be redrawn in vain: a quick slanted stroke
/// changes only a narrow part of its bounds.
void addArea(QList<QRect>* areas, const QRect& dab)
{
    if (!areas->isEmpty()) {
        const QRect joined = areas->last() | dab;
        if (area(joined) <= area(areas->last()) + area(dab)) {
            areas->last() = joined;
            return;
        }
    }
    areas->append(dab);
}

} // namespace

BaseBrushTool::BaseBrushTool(const Look& look, BaseBrushOption* settings, QObject* parent)
    : StrokeTool(parent)
    , m_look(look)
    , m_falloffCurve({{{0, 0}, Qt::white}, {{1, 1}, QColor(255, 255, 255, 0)}})
    , m_sizeOption(50, tr("Size"))
    , m_opacityOption(50, tr("Opacity"))
    , m_falloffOption(50, tr("Falloff"))
    , m_settings(settings)
    , m_toolButton(new ToolButton(nullptr))
{
    m_settings->setParent(this);
    m_sizeOption.setMinimum(1);
    m_sizeOption.setMaximum(500);
    m_falloffOption.setMinimum(1);
    m_toolButton->setText(toolName());
    m_toolButton->setToolTip(tr("%1 Settings").arg(toolName()));
    m_toolButton->setAccessibleName(m_toolButton->toolTip());
    m_toolButton->setIcon(toolIcon());

    m_size.addItem(&m_sizeOption);
    m_opacity.addItem(&m_opacityOption);
    m_falloff.addItem(&m_falloffOption);
    const auto bind = [this](auto& model, ModelRole role) {
        m_settings->setModel(&model, role);
        m_toolButton->panel()->setModel(&model, role);
    };
    bind(m_size, SizeRole);
    bind(m_falloff, FalloffRole);
    bind(m_offset, OffsetRole);
    bind(m_opacity, OpacityRole);
    bind(m_falloffShape, FalloffShapeRole);
    bind(m_falloffCurve, FalloffCurveRole);
    createToolboxAction(toolName(), m_look.actionName, m_look.shortcut);
}

BaseBrushTool::~BaseBrushTool()
{
    delete m_toolButton;
    for (const QPointer<QWidget>& caption : std::as_const(m_captions)) delete caption;
}

QPixmap BaseBrushTool::toolIcon() const
{
    return HVStyleValues::pixmap(m_look.icon);
}

QWidget* BaseBrushTool::toolSettings()
{
    return m_settings->widget();
}

WidgetList BaseBrushTool::toolWidgets()
{
    WidgetList widgets = {
        {ToolWidgetFlags::ToolWidgetPage, toolSettings()},
        {ToolWidgetFlags::SettingsBarBack, m_toolButton},
        {ToolWidgetFlags::SettingsBarBack, m_settings->widgetPresets()},
    };
    const QList<IntOption*> options = {&m_sizeOption, &m_opacityOption, &m_falloffOption};
    if (m_captions.isEmpty())
        for (const IntOption* option : options) m_captions.append(new QLabel(option->name()));
    for (int i = 0; i < options.size(); ++i) {
        widgets.append({ToolWidgetFlags::SettingsBarBack, nullptr});
        widgets.append({ToolWidgetFlags::SettingsBarBack, m_captions.at(i)});
        widgets.append({ToolWidgetFlags::SettingsBarBack, options.at(i)->widget()});
    }
    return widgets;
}

void BaseBrushTool::setup(ToolHandler* handler)
{
    handler->registerTool(uuid(), this, true);
    handler->registerEventEndPoint(uuid(), this);
    handler->wantDraw(uuid(), this);
    handler->wantVisualize(uuid(), this);
    handler->registerPathReceiver(uuid(), this);
    m_settings->setGlobalSettings(globalSettings());
    handler->registerCursor(uuid(), m_settings->brushCursor());
}

void BaseBrushTool::onDeactivate()
{
    StrokeTool::onDeactivate();
    dropMark();
}

// The stroke

void BaseBrushTool::markPointEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton);
    if (!event.isAccepted() || isStroking() || !canvas() || !visualisation()) return;
    dropMark();
    prepareBrush(true);
    startBuffer(canvas());
    startPath(event.posF(), 1.0);
    preview();
    m_mark = event.posF();
}

void BaseBrushTool::beginStroke(const PaintMouseEvent& event)
{
    beginPainting();
    m_settings->brushCursor()->setShowOnlyCursor(true);
    const bool isLeft = event.button() == Qt::LeftButton;
    if (!isLeft || m_mark != event.posF()) {
        dropMark();
        startBuffer(canvas());
    }
    m_mark.reset();
    prepareBrush(isLeft);
    startPath(event.posF(), event.pressure());
    preview();
}

void BaseBrushTool::continueStroke(const PaintMouseEvent& event)
{
    m_path.lineTo({event.posF().x(), event.posF().y(), event.pressure()});
    preview();
}

QRect BaseBrushTool::finishStroke()
{
    const QRect drawn = submit(canvas());
    m_settings->brushCursor()->setShowOnlyCursor(false);
    finishPainting();
    return drawn;
}

void BaseBrushTool::dropMark()
{
    if (!m_mark) return;
    m_mark.reset();
    wipePreview();
    m_buffer = StretchImage();
}

void BaseBrushTool::receviePath(const QPainterPath& path, PaintChain* canvas)
{
    dropMark();
    prepareBrush(true);
    startBuffer(canvas);
    m_path = PainterPath(path);
    layDabs(canvas);
    submit(canvas);
    canvas->updateChain();
}

void BaseBrushTool::prepareBrush(bool foreground)
{
    m_settings->setUseForeground(foreground);
    m_tips = {m_settings->brushTemplate()};
}

void BaseBrushTool::startBuffer(PaintChain* canvas)
{
    m_buffer = StretchImage(canvas->documentRect().size());
    m_nextDab = 0;
}

void BaseBrushTool::startPath(const QPointF& point, double pressure)
{
    // A way of some length, so that the first dab falls due at once.
    constexpr double SOME_LENGTH = 0.001;
    m_path = PainterPath();
    m_path.moveTo({point.x(), point.y(), pressure});
    m_path.lineTo({point.x() + SOME_LENGTH, point.y(), pressure});
}

// Dabs

int BaseBrushTool::step(double pressure) const
{
    const double offset = m_offset.value() / 100.0;
    return std::max(
        1, HVUtils::roundHalfUp(m_size.value() * ((1 - offset) * 0.1 + offset) * pressure));
}

/// The areas that changed.
QList<QRect> BaseBrushTool::layDabs(PaintChain* canvas)
{
    struct Dab
    {
        QRect rect;
        double pressure;
    };
    QList<Dab> dabs;
    QList<QRect> changed;
    const QSize tipSize = m_tips.first().size();
    while (m_path.length() > m_nextDab) {
        const PointEx point = m_path.pointAtLength(m_nextDab);
        dabs.append(
            {{HVUtils::toPoint4({point.x, point.y}) - middleOf(tipSize), tipSize}, point.z});
        addArea(&changed, dabs.last().rect);
        m_nextDab += step(point.z);
    }
    if (dabs.isEmpty() || !m_buffer.ensureRects(changed)) return {};

    QPainter painter(&m_buffer.image());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.translate(m_buffer.toImage(QPoint(0, 0)));
    for (const Dab& dab : std::as_const(dabs)) {
        if (m_settings->pressureChangeOpacity()) painter.setOpacity(dab.pressure);
        paintBrushPoint(dab.rect, &painter, canvas,
                        m_settings->pressureChangeSize() ? dab.pressure : 1.0);
    }
    return changed;
}

const QImage& BaseBrushTool::tipFor(double scale)
{
    // Drawing at less than half the size would skip pixels.
    qsizetype level = 0;
    for (; scale <= 0.5 && m_tips.at(level).width() > 1; scale *= 2) {
        if (++level < m_tips.size()) continue;
        const QSize half = (m_tips.last().size() / 2).expandedTo({1, 1});
        m_tips.append(m_tips.last().scaled(half, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    }
    return m_tips.at(level);
}

QImage BaseBrushTool::brush(double scale)
{
    if (scale == 1.0) return m_tips.first();
    QImage image = HVUtils::transparentImage(m_tips.first().size());
    QPainter painter(&image);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(shrunk(image.rect(), scale), tipFor(scale));
    return image;
}

void BaseBrushTool::paintBrushPoint(const QRect& rect, QPainter* painter, PaintChain*, double scale)
{
    if (scale == 1.0) {
        painter->drawImage(rect.topLeft(), m_tips.first());
    } else {
        painter->drawImage(shrunk(rect, scale), tipFor(scale));
    }
}

// From the buffer to the document

/// The way's bounds and half a tip around them: what the stroke claims of the layer.
QRect BaseBrushTool::strokeRect() const
{
    const int half = m_tips.first().width() / 2;
    const QRect rect = HVUtils::toRect4(m_path.boundingRect())
                           .adjusted(-half, -half, half + 1, half + 1)
                           .united(m_buffer.paintedRect());
    return HVUtils::isUsableImageSize(rect.size())
               ? rect
               : rect & QRect(QPoint(0, 0), m_buffer.canvasSize());
}

void BaseBrushTool::preview()
{
    const QList<QRect> changed = layDabs(visualisation());
    for (const QRect& rect : changed) {
        const QImage image = painted(rect, visualisation());
        if (!image.isNull()) showPreview(visualisation(), image, rect);
    }
    if (!changed.isEmpty()) visualisation()->updateChain();
}

QImage BaseBrushTool::painted(const QRect& rect, PaintChain* canvas) const
{
    QImage image = canvas->topTarget().copy(rect);
    if (image.isNull()) return image;
    QPainter painter(&image);
    painter.setCompositionMode(strokeMode());
    painter.setOpacity(m_opacity.value() / 100.0);
    for (const QRect& part : m_buffer.paintedRegion() & rect)
        painter.drawImage(part.topLeft() - rect.topLeft(), m_buffer.image(),
                          QRect(m_buffer.toImage(part.topLeft()), part.size()));
    return image;
}

QRect BaseBrushTool::submit(PaintChain* canvas)
{
    const QRect rect = strokeRect();
    const QImage image = painted(rect, canvas);
    m_buffer = StretchImage();
    if (image.isNull()) return {};
    canvas->commit(image, rect);
    return rect;
}
