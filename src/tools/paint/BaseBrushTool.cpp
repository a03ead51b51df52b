#include "tools/paint/BaseBrushTool.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "style/HVStyleValues.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/paint/BaseBrushOption.h"
#include "tools/paint/BrushCursor.h"
#include "tools/paint/BrushSettings.h"

#include <QLabel>

#include <cmath>

namespace {

constexpr int QUARTERS = 4;

/// More than calculated places are off by, and less than anybody can see.
constexpr double ROUNDING = 1e-6;

/// A place in quarters of a pixel: the pixel, and what is left of it.
std::pair<QPoint, QPoint> split(const QPoint& quarters)
{
    const QPoint pixel(quarters.x() >> 2, quarters.y() >> 2);
    return {pixel, quarters - pixel * QUARTERS};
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
    handler->registerViewportListener(this);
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
    startPath(event, 1.0);
    preview();
    m_mark = event.posF();
}

void BaseBrushTool::beginStroke(const PaintMouseEvent& event)
{
    beginPainting();
    m_settings->brushCursor()->setShowOnlyCursor(true);
    const bool isLeft = event.button() == Qt::LeftButton;
    // A pen's own line may be thinner than the mark.
    if (!isLeft || m_mark != event.posF() || event.pressure() < 1) {
        dropMark();
        startBuffer(canvas());
    }
    m_mark.reset();
    prepareBrush(isLeft);
    startPath(event, event.pressure());
    preview();
}

void BaseBrushTool::passThrough(const PaintMouseEvent& event)
{
    const double start = m_path.length();
    const PointEx last = m_path.end();
    const QPointF place = placeOnPath(event);
    m_path.lineTo({place.x(), place.y(), event.pressure()});
    if (m_isOnPixels && step(1.0) == 1) {
        addPixels(start, place - QPointF(last.x, last.y));
    } else {
        addDueDabs();
    }
    pressLastDab(event.pressure());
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

void BaseBrushTool::receviePath(const QPainterPath& shape, PaintChain* canvas)
{
    const QPainterPath path = throughPixels(shape);
    dropMark();
    prepareBrush(true);
    startBuffer(canvas);
    m_path = PainterPath(path);
    m_toPixel = QPointF();
    const bool hasEnd = !path.isEmpty() && path.currentPosition() != path.elementAt(0);
    if (hasEnd) m_nextDab -= ROUNDING;
    addDueDabs();
    layDabs(hasEnd);
    submit(canvas);
    canvas->updateChain();
}

QPoint BaseBrushTool::firstPixel() const
{
    const PointEx start = m_path.pointAtLength(0);
    return HVUtils::toPoint4({start.x, start.y});
}

void BaseBrushTool::prepareBrush(bool foreground)
{
    m_settings->setUseForeground(foreground);
    m_tip = ScalableTip(m_settings->brushTemplate(), isHard());
    m_wholePrints = {};
    m_blend.start(m_opacity.value() / 100.0);
}

void BaseBrushTool::startBuffer(PaintChain* canvas)
{
    m_buffer = StretchImage(canvas->documentRect().size());
    m_underEnd = QImage();
    m_dabs.clear();
    m_count = 0;
    m_nextDab = 0;
}

void BaseBrushTool::startPath(const PaintMouseEvent& event, double pressure)
{
    // A way of some length, so that the first dab falls due at once.
    constexpr double SOME_LENGTH = 0.001;
    m_isOnPixels = m_isEnlarged && isHard();
    const QPointF place = placeOnPath(event);
    const PointEx start{place.x(), place.y(), pressure};
    m_toPixel = m_isOnPixels ? QPointF(ROUNDING, ROUNDING) : HVUtils::toPoint4(place) - place;
    m_path = PainterPath();
    m_path.moveTo(start);
    m_path.lineTo({start.x + SOME_LENGTH, start.y, pressure});
    addDueDabs();
    // Pixels are counted from the very place.
    if (m_isOnPixels) m_path.moveTo(start);
    // A dab that falls due just where the way ends isn't lost to rounding.
    m_nextDab -= ROUNDING;
}

/// With Shift a line runs straight from one click to the next: on pixels it is even when it does so
/// from the middle of one to the middle of the other.
QPointF BaseBrushTool::placeOnPath(const PaintMouseEvent& event) const
{
    const bool isStraight = event.modifiers() & Qt::ShiftModifier;
    return m_isOnPixels && isStraight ? QPointF(event.pos()) : event.posF();
}

// Dabs

/// How large a dab is, as a part of the tip.
double BaseBrushTool::scaleAt(double pressure) const
{
    return m_settings->pressureChangeSize() ? pressure : 1.0;
}

/// How far apart dabs lie in a line, as a part of their size. Light ones with hard edges would show
/// singly: they lie closer, unless their pattern is to be seen.
double BaseBrushTool::spacing(double pressure) const
{
    constexpr double USUAL = 0.1;
    constexpr double CLOSEST = USUAL / 8;
    const bool fadesInFullSize =
        m_settings->pressureChangeOpacity() && !m_settings->pressureChangeSize();
    if (pressure == 1 || !fadesInFullSize || !m_settings->isPlain()) return USUAL;
    return std::clamp(m_falloff.value() / 200.0, CLOSEST, USUAL);
}

/// Smaller dabs lie closer together.
int BaseBrushTool::step(double pressure) const
{
    const double offset = m_offset.value() / 100.0;
    const double size = m_size.value() * scaleAt(pressure);
    return std::max(1, HVUtils::roundHalfUp(size * ((1 - offset) * spacing(pressure) + offset)));
}

/// How many dabs lie on one another in a line.
double BaseBrushTool::overlap(double pressure) const
{
    return std::max(1.0, m_size.value() * scaleAt(pressure) / step(pressure));
}

BaseBrushTool::Dab BaseBrushTool::dabAt(double length) const
{
    const PointEx point = m_path.pointAtLength(length);
    const QPointF place = QPointF(point.x, point.y) + m_toPixel;
    // A hard tip would get soft edges between the pixels.
    return {isHard() ? HVUtils::toPoint4(place) * QUARTERS : HVUtils::toPoint4(place * QUARTERS),
            point.z};
}

void BaseBrushTool::addDab(const Dab& dab)
{
    m_dabs.append(dab);
    m_lastPlace = dab.place;
    ++m_count;
}

void BaseBrushTool::addDueDabs()
{
    while (m_path.length() > m_nextDab) {
        addDab(dabAt(m_nextDab));
        m_nextDab += step(m_dabs.last().pressure);
    }
}

/// A dab for each pixel on the path's last piece, where the pointer may rest for many moves.
void BaseBrushTool::addPixels(double start, const QPointF& way)
{
    const double length = m_path.length() - start;
    const double pixels = std::max(std::abs(way.x()), std::abs(way.y()));
    const int count = int(std::ceil(pixels - ROUNDING));
    for (int i = 1; i <= count; ++i) {
        const Dab dab = dabAt(start + length * i / count);
        if (dab.place != m_lastPlace) addDab(dab);
    }
}

/// A pen comes down lightly and is pressed only then. What it presses before the next dab falls due
/// counts for the last one, or a tap would leave next to nothing.
void BaseBrushTool::pressLastDab(double pressure)
{
    if (m_dabs.isEmpty() || m_dabs.last().pressure >= pressure) return;
    m_nextDab += step(pressure) - step(m_dabs.last().pressure);
    m_dabs.last().pressure = pressure;
}

/// Lays all that are due. Of a pen the last one is laid only for the time being, as it may still be
/// pressed harder, and so are the first few until they are as many as in a line. A thin stroke then
/// gets one more, so that it always ends at the pointer. Returns the areas that changed.
QList<QRect> BaseBrushTool::layDabs(bool toTheEnd)
{
    QList<QRect> changed;
    if (!m_underEnd.isNull()) {
        QPainter painter(&m_buffer.image());
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(m_buffer.toImage(m_endArea.topLeft()), std::exchange(m_underEnd, {}));
        changed.append(m_endArea);
    }
    const auto mayChange = [this](const Dab& dab) {
        const bool isLast = &dab == &m_dabs.constLast();
        return dab.pressure < 1 && (isLast || m_count < overlap(dab.pressure));
    };
    const auto open = std::find_if(m_dabs.cbegin(), m_dabs.cend(), mayChange);
    QList<Dab> ends(open, m_dabs.cend());
    m_dabs.erase(open, m_dabs.cend());
    changed += lay(std::exchange(m_dabs, ends), m_count);
    constexpr int HALF_PIXEL = QUARTERS / 2;
    const Dab end = dabAt(m_path.length());
    const QPoint gap = end.place - m_lastPlace;
    const bool isFar = std::max(std::abs(gap.x()), std::abs(gap.y())) >= HALF_PIXEL;
    const bool hasEnd = toTheEnd && isFar && step(end.pressure) == 1;
    if (hasEnd) ends.append(end);
    m_endArea = QRect();
    for (const Dab& dab : std::as_const(ends)) m_endArea |= areaOf(dab);
    if (ends.isEmpty() || !m_buffer.ensureRects({m_endArea})) return changed;
    m_underEnd =
        m_buffer.image().copy(QRect(m_buffer.toImage(m_endArea.topLeft()), m_endArea.size()));
    return changed + lay(ends, m_count + hasEnd);
}

/// Light dabs pile up. Where fewer lie on one another than in a broad line, as in thin ones and in
/// a stroke of only `count` dabs, they are together as dark.
double BaseBrushTool::opacityOf(double pressure, int count) const
{
    // Those of a line meet with their soft edges, too, but so few with their middles.
    const double middle = 1 - m_falloff.value() / 200.0;
    const double own = std::min(overlap(pressure), count / middle);
    return 1 - std::pow(1 - pressure, overlap(1) / own);
}

QRect BaseBrushTool::areaOf(const Dab& dab) const
{
    const auto [pixel, fraction] = split(dab.place);
    const QSize tip = m_tip.size();
    return {pixel - QPoint(tip.width() / 2, tip.height() / 2),
            tip + QSize(fraction.x() > 0, fraction.y() > 0)};
}

/// Returns the areas that changed.
QList<QRect> BaseBrushTool::lay(const QList<Dab>& dabs, int count)
{
    QList<QRect> changed;
    for (const Dab& dab : dabs) addArea(&changed, areaOf(dab));
    if (dabs.isEmpty() || !m_buffer.ensureRects(changed)) return {};

    for (const Dab& dab : dabs) {
        const double opacity =
            m_settings->pressureChangeOpacity() ? opacityOf(dab.pressure, count) : 1;
        const ScalableTip::Print print = printOf(dab);
        m_buffer.lay(print.image, split(dab.place).first + print.corner, opacity);
    }
    return changed;
}

ScalableTip::Print BaseBrushTool::printOf(const Dab& dab)
{
    const QPoint fraction = split(dab.place).second;
    const double scale = scaleAt(dab.pressure);
    if (scale < 1) return m_tip.print(scale, QPointF(fraction) / QUARTERS);
    ScalableTip::Print& whole = m_wholePrints[fraction.y() * QUARTERS + fraction.x()];
    if (whole.image.isNull()) whole = m_tip.print(1, QPointF(fraction) / QUARTERS);
    return whole;
}

// From the buffer to the document

/// The way's bounds and half a tip around them: what the stroke claims of the layer.
QRect BaseBrushTool::strokeRect() const
{
    const int half = m_tip.size().width() / 2;
    const QRect rect = HVUtils::toRect4(m_path.boundingRect())
                           .adjusted(-half, -half, half + 1, half + 1)
                           .united(m_buffer.paintedRect());
    return HVUtils::isUsableImageSize(rect.size())
               ? rect
               : rect & QRect(QPoint(0, 0), m_buffer.canvasSize());
}

void BaseBrushTool::preview()
{
    QList<QRect> changed;
    for (const QRect& rect : layDabs(true)) addArea(&changed, rect);
    for (const QRect& rect : std::as_const(changed)) {
        const QImage image = painted(rect, visualisation());
        if (!image.isNull()) showPreview(visualisation(), image, rect);
    }
    if (!changed.isEmpty()) visualisation()->updateChain();
}

StrokePaint BaseBrushTool::paint(PaintChain*) const
{
    return {.kind = StrokePaint::Color, .color = m_settings->color().rgb()};
}

QImage BaseBrushTool::painted(const QRect& rect, PaintChain* canvas) const
{
    QImage image = canvas->pixels(rect);
    if (image.isNull()) return image;
    const StrokePaint stroke = paint(canvas);
    for (const QRect& part : m_buffer.paintedRegion() & rect)
        m_blend.lay(&image, rect.topLeft(), part, m_buffer.image(), -m_buffer.toImage(QPoint(0, 0)),
                    stroke);
    return image;
}

QRect BaseBrushTool::submit(PaintChain* canvas)
{
    const QRect rect = strokeRect();
    // A stroke beside the picture leaves no step.
    const bool isInside = m_buffer.paintedRegion().intersects(canvas->documentRect());
    const QImage image = isInside ? painted(rect, canvas) : QImage();
    m_buffer = StretchImage();
    if (image.isNull()) return {};
    canvas->commit(image, rect);
    return rect;
}
