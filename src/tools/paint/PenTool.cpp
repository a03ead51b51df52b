#include "tools/paint/PenTool.h"

#include "hv_utils/RefinedCurve.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "style/HVStyleValues.h"
#include "tools/GlobalSettings.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"

#include <QPainter>
#include <QToolButton>

#include <cmath>
#include <numeric>

namespace {

constexpr QMargins BAR_MARGINS(5, 0, 5, 0);
constexpr QSize PREVIEW_SIZE(30, 30);

/// A white dot of the pen's width.
QImage createPreview(QPen pen)
{
    QImage image(PREVIEW_SIZE, QImage::Format_ARGB32);
    image.fill(Qt::black);
    pen.setColor(Qt::white);
    pen.setStyle(Qt::SolidLine);
    QPainter painter(&image);
    painter.setPen(pen);
    painter.drawPoint(image.rect().center());
    return image;
}

/// What the points after the first `shown` have changed of a stroke: their segments and the one
/// before, for the joint's sake.
QPainterPath newestPart(const QPainterPath& stroke, int shown)
{
    const int first = std::max(0, shown - 2);
    QPainterPath part;
    // Not by the constructor: a path of one point alone would have no place then.
    part.moveTo(stroke.elementAt(first));
    for (int i = first + 1; i < stroke.elementCount(); ++i) part.lineTo(stroke.elementAt(i));
    return part;
}

/// What a pen of some width covers. `start` says how far along the whole line the path begins,
/// which matters to dashes.
QPainterPath outline(const QPainterPath& path, const QPen& pen, double start)
{
    if (path.elementCount() > 1) {
        QPainterPathStroker stroker(pen);
        stroker.setDashOffset(start / pen.width());
        return stroker.createStroke(path);
    }
    QPainterPath dot;
    const double half = pen.width() / 2.0;
    const QRectF box = QRectF(path.elementAt(0), QSizeF(0, 0)).adjusted(-half, -half, half, half);
    pen.capStyle() == Qt::RoundCap ? dot.addEllipse(box) : dot.addRect(box);
    return dot;
}

/// The pixels of a thin line but for the first: one in each column, or in each row when it is
/// steep.
QList<QPoint> pixelsAlong(const QLineF& line)
{
    const bool isSteep = std::abs(line.dy()) > std::abs(line.dx());
    const QPointF start = isSteep ? line.p1().transposed() : line.p1();
    const QPointF end = isSteep ? line.p2().transposed() : line.p2();
    const double slope = start == end ? 0 : (end.y() - start.y()) / (end.x() - start.x());
    const int last = HVUtils::roundHalfUp(end.x());
    QList<QPoint> pixels;
    for (int x = HVUtils::roundHalfUp(start.x()); x != last;) {
        x += last > x ? 1 : -1;
        const QPoint pixel(x, HVUtils::roundHalfUp(start.y() + (x - start.x()) * slope));
        pixels.append(isSteep ? pixel.transposed() : pixel);
    }
    return pixels;
}

/// Whether a line is drawn there, so many pixels from its beginning. Solid lines have no dashes.
bool isOnDash(const QList<qreal>& dashes, int way)
{
    if (dashes.isEmpty()) return true;
    double rest = std::fmod(way, std::accumulate(dashes.begin(), dashes.end(), 0.0));
    qsizetype i = 0;
    while (rest >= dashes[i]) rest -= dashes[i++];
    return i % 2 == 0;
}

} // namespace

PenTool::PenTool(QObject* parent)
    : StrokeTool(parent)
{
    createOptions();
    createPredefinedPens();
    onPenChanged();
    createToolboxAction(toolName(), tr("Pen"), ACTIVATE_SHORTCUT);
}

PenTool::~PenTool()
{
    delete m_pensButton;
}

void PenTool::createOptions()
{
    m_lineStyle.initialize(LineStyleOption::Width | LineStyleOption::Style |
                           LineStyleOption::CapStyle);
    m_options.addSuboption(&m_lineStyle);
    m_options.addSuboption(&m_opacity);
    m_options.addSuboption(&m_useOptimization);
    m_options.addSuboption(&m_refinement, &m_useOptimization);

    m_barLineStyle.initialize(LineStyleOption::Width);
    m_barLineStyle.setLayoutMargins(BAR_MARGINS);
    m_opacityBar.addSuboption(&m_barOpacity);
    m_opacityBar.setLayoutMargins(BAR_MARGINS);
    for (IntOption* opacity : {&m_opacity, &m_barOpacity}) {
        opacity->setSuffix(tr(" %"));
        m_opacityModel.addItem(opacity);
    }

    m_penModel.setValue(pen());
    for (LineStyleOption* option : {&m_lineStyle, &m_barLineStyle}) {
        m_penModel.addItem(option);
        connect(option, &LineStyleOption::changed, this, &PenTool::onPenChanged);
    }
}

void PenTool::createPredefinedPens()
{
    QList<QImage> previews;
    for (Qt::PenCapStyle cap : {Qt::RoundCap, Qt::SquareCap})
        for (int width : {1, 3, 5, 7, 10, 15, 20, 30})
            m_predefinedPens.append(QPen(Qt::white, width, Qt::SolidLine, cap, Qt::RoundJoin));
    for (const QPen& pen : std::as_const(m_predefinedPens)) previews.append(createPreview(pen));
    m_pensPopup = std::make_unique<PopupImages>(4, previews);
    connect(m_pensPopup.get(), &PopupImages::chosen, this, &PenTool::onCurrentStyleChanged);

    m_pensButton = new QToolButton;
    m_pensButton->setIconSize({24, 24});
    m_pensButton->setAccessibleName(tr("Choose Pen"));
    m_pensButton->setToolTip(tr("Choose Pen"));
    connect(m_pensButton, &QToolButton::pressed, this, &PenTool::showPredefinedPens);
}

QString PenTool::toolName() const
{
    return tr("Pen");
}

QPixmap PenTool::toolIcon() const
{
    return HVStyleValues::pixmap("pen_icon");
}

WidgetList PenTool::toolWidgets()
{
    return {
        {ToolWidgetFlags::SettingsBarBack, m_pensButton},
        {ToolWidgetFlags::ToolWidgetPage, m_options.widget()},
        {ToolWidgetFlags::SettingsBarBack, m_barLineStyle.widget()},
        {ToolWidgetFlags::SettingsBarBack, m_opacityBar.widget()},
    };
}

void PenTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventEndPoint(UUID, this);
    handler->wantDraw(UUID, this);
    handler->wantVisualize(UUID, this);
    handler->registerOption(&m_options);
    handler->registerPathReceiver(UUID, this);
    handler->registerCursor(UUID, &m_cursor);
}

void PenTool::onActivate()
{
    onPenChanged();
}

// The choice of the pen

void PenTool::showPredefinedPens()
{
    m_pensPopup->showBelow(m_pensButton);
}

void PenTool::onCurrentStyleChanged(int index)
{
    if (index < 0 || index >= m_predefinedPens.size()) return;
    m_penModel.setValue(m_predefinedPens.at(index));
    onPenChanged();
}

void PenTool::onPenChanged()
{
    if (m_pensButton) m_pensButton->setIcon(QPixmap::fromImage(createPreview(m_penModel.value())));
    m_cursor.setPen(pen());
    m_cursor.update();
}

QPen PenTool::pen() const
{
    if (!globalSettings()) return {Qt::black, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin};
    QColor color =
        m_useBackground ? globalSettings()->backgroundColor() : globalSettings()->foregroundColor();
    color.setAlphaF(float(m_opacityModel.value() / 100.0));
    QPen pen = m_penModel.value();
    pen.setBrush(color);
    return pen;
}

// The stroke

void PenTool::beginStroke(const PaintMouseEvent& event)
{
    wipePreview();
    m_useBackground = event.button() != Qt::LeftButton;
    m_stroke = QPainterPath();
    m_stroke.moveTo(event.pos());
    m_shownPoints = 0;
    preview();
}

void PenTool::passThrough(const PaintMouseEvent& event)
{
    m_stroke.lineTo(event.pos());
}

void PenTool::endStrokeAt(const QPoint& pos)
{
    m_stroke.lineTo(pos);
}

void PenTool::markPointEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!isStroking() && visualisation()) beginStroke(event);
}

void PenTool::receviePath(const QPainterPath& path, PaintChain* canvas)
{
    m_stroke = throughPixels(path);
    draw(canvas);
}

QRect PenTool::finishStroke()
{
    const QRect drawn = draw(canvas());
    m_useBackground = false;
    return drawn;
}

// Drawing

/// How far a line's end may reach from its last point. A square end does so at its corners.
double PenTool::reach() const
{
    const int width = m_penModel.value().width();
    return m_penModel.value().capStyle() == Qt::SquareCap ? std::ceil(width * 0.7072) + 1
                                                          : width / 2 + 1;
}

QRect PenTool::rect(const QPainterPath& path) const
{
    const double margin = reach();
    return HVUtils::toRect4(path.boundingRect().adjusted(-margin, -margin, margin, margin));
}

/// The parts of the stroke that may leave a trace there.
QList<PenTool::Part> PenTool::partsNear(const QRect& area) const
{
    const int count = m_stroke.elementCount();
    // A stroke that ends where it began is joined there.
    const bool isClosed = QPointF(m_stroke.elementAt(0)) == QPointF(m_stroke.elementAt(count - 1));
    if (isClosed) return {{m_stroke, 0}};

    const bool isThin = m_penModel.value().width() <= 1;
    const double margin = reach() + 1;
    const QRectF near = QRectF(area).adjusted(-margin, -margin, margin, margin);
    QList<Part> parts;
    bool isJoined = false;
    double length = 0;
    for (int i = 1; i < count; ++i) {
        const QLineF segment(m_stroke.elementAt(i - 1), m_stroke.elementAt(i));
        const auto [left, right] = std::minmax({segment.x1(), segment.x2()});
        const auto [top, bottom] = std::minmax({segment.y1(), segment.y2()});
        const bool isNear = right >= near.left() && left <= near.right() && bottom >= near.top() &&
                            top <= near.bottom();
        if (isNear && !isJoined) parts.append({QPainterPath(segment.p1()), length});
        if (isNear) parts.last().path.lineTo(segment.p2());
        isJoined = isNear;
        // The dashes of thin lines are counted in pixels.
        length +=
            isThin ? std::max(std::abs(segment.dx()), std::abs(segment.dy())) : segment.length();
    }
    return parts;
}

void PenTool::preview()
{
    const QRect changed = rect(newestPart(m_stroke, m_shownPoints));
    m_shownPoints = m_stroke.elementCount();
    showPreview(visualisation(), drawn(partsNear(changed), changed, visualisation()), changed);
    visualisation()->updateChain();
}

QRect PenTool::draw(PaintChain* canvas)
{
    if (!canvas || m_stroke.elementCount() == 0) return {};
    const QPainterPath path = m_useOptimization.value()
                                  ? RefinedCurve::refined(m_stroke, m_refinement.config())
                                  : m_stroke;
    QRect area = rect(path);
    if (!HVUtils::isUsableImageSize(area.size())) area &= canvas->documentRect();
    // A stroke beside the picture leaves no step.
    if (!area.intersects(canvas->documentRect())) return {};
    canvas->commit(drawn({{path, 0}}, area, canvas), area);
    canvas->updateChain();
    return area;
}

/// The layer's pixels with these parts of a line on them, laid on at once: where they cross they
/// are no darker.
QImage PenTool::drawn(const QList<Part>& parts, const QRect& rect, PaintChain* canvas) const
{
    QImage image = canvas->pixels(rect);
    if (image.isNull()) return image;
    const QPen line = pen();
    if (line.width() <= 1) {
        drawThin(&image, rect.topLeft(), parts);
        return image;
    }
    QPainter painter(&image);
    painter.translate(-rect.topLeft());
    QPainterPath all;
    for (const Part& part : parts) all.addPath(outline(part.path, line, part.start));
    all.setFillRule(Qt::WindingFill);
    painter.setRenderHint(QPainter::Antialiasing);
    // An odd width has a pixel in its middle. Along the corners of pixels both its edges would be
    // soft.
    if (line.width() % 2) painter.translate(0.5, 0.5);
    painter.fillPath(all, line.brush());
    return image;
}

/// Pixel by pixel: which ones a painter takes depends on a line's direction and on where it is cut.
void PenTool::drawThin(QImage* image, const QPoint& origin, const QList<Part>& parts) const
{
    // On a sheet of its own, so that lines are no darker where they cross.
    QImage sheet = HVUtils::transparentImage(image->size());
    if (sheet.isNull()) return;
    const QPen line = pen();
    const QList<qreal> dashes = line.dashPattern();
    const auto put = [&](const QPoint& pixel, int way) {
        const QPoint place = pixel - origin;
        if (sheet.rect().contains(place) && isOnDash(dashes, way))
            reinterpret_cast<QRgb*>(sheet.scanLine(place.y()))[place.x()] = line.color().rgb();
    };
    for (const Part& part : parts) {
        QList<QPolygonF> polygons = part.path.toSubpathPolygons();
        // A click's path has no length.
        if (polygons.isEmpty()) polygons = {QPolygonF({part.path.currentPosition()})};
        for (const QPolygonF& polygon : std::as_const(polygons)) {
            int way = int(part.start);
            put(HVUtils::toPoint4(polygon.first()), way);
            for (qsizetype i = 1; i < polygon.size(); ++i)
                for (const QPoint& pixel : pixelsAlong({polygon[i - 1], polygon[i]}))
                    put(pixel, ++way);
        }
    }
    QPainter painter(image);
    painter.setOpacity(line.color().alphaF());
    painter.drawImage(0, 0, sheet);
}
