#include "graph_editor/HVTimelineWidget.h"

#include "graph_editor/HVTimeline.h"
#include "hv_utils/hvu_paramcontainer.h"
#include "style/HVStyleValues.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>
#include <cmath>

using namespace HVStyleValues;
using HVUtils::IParameterContainer;

namespace {

constexpr int LEFT = 7; ///< of the first visible frame
constexpr int KEY_WIDTH = 12;

QFont timelineFont()
{
    return HVStyleConfig::instance()->value<QFont>("HVTimeline.timelineFont");
}

/// Frames between two numbers of the ruler.
int labelStep(double pixelsPerFrame)
{
    static constexpr std::pair<double, int> STEPS[] = {
        {0.04, 10000}, {0.1, 1000}, {0.4, 500}, {1.0, 100}, {2.4, 50}};
    for (const auto& [limit, step] : STEPS)
        if (pixelsPerFrame < limit) return step;
    return 10;
}

int leastBarWidth()
{
    int width = 0;
    for (const char* key : {"timelineLeftScalebar", "timelineMovebar", "timelineRightScalebar"})
        width += sizeOf(pixmap(key)).width();
    return width;
}

} // namespace

HVTimelineWidget::HVTimelineWidget(QWidget* parent)
    : QWidget(parent)
{
    setMouseTracking(true);
}

IParameterContainer* HVTimelineWidget::container() const
{
    return m_timeline ? m_timeline->selectedContainer() : nullptr;
}

void HVTimelineWidget::reset()
{
    m_offset = 0;
    m_hoveredKey = -1;
    update();
}

void HVTimelineWidget::setPercentVisible(double percent)
{
    m_percentVisible = std::clamp(percent, 0.001, 100.0);
    setOffset(m_offset);
}

/// 0 while nothing can be shown.
double HVTimelineWidget::pixelsPerFrame() const
{
    const IParameterContainer* params = container();
    if (!params) return 0;
    return usableWidth() / (params->numFrames() + 1.0) * 100 / m_percentVisible;
}

int HVTimelineWidget::barWidth() const
{
    constexpr double ROUNDING = 1e-6; // the percentage came from a width
    return int(usableWidth() * m_percentVisible / 100 + ROUNDING);
}

int HVTimelineWidget::barTop() const
{
    return height() - 2 - sizeOf(pixmap("timelineMovebar")).height();
}

int HVTimelineWidget::firstVisible() const
{
    const double scale = pixelsPerFrame();
    if (scale <= 0 || width() <= 9) return 0;
    const double visibleFrames = (width() - 9) / scale;
    return int(m_offset / scale * (container()->numFrames() / visibleFrames));
}

int HVTimelineWidget::lastVisible() const
{
    const double scale = pixelsPerFrame();
    return scale > 0 ? firstVisible() + int(std::ceil((width() - 9) / scale)) - 1 : -1;
}

int HVTimelineWidget::positionOf(int frame) const
{
    return int((frame - firstVisible()) * pixelsPerFrame() + LEFT);
}

int HVTimelineWidget::frameAt(int x) const
{
    constexpr double PIXEL = 0.999; // a frame's line may stand anywhere in it
    const double scale = pixelsPerFrame();
    return scale > 0 ? int(firstVisible() + (x - LEFT + PIXEL) / scale) : 0;
}

void HVTimelineWidget::setOffset(double offset)
{
    m_offset = std::clamp(offset, 0.0, double(std::max(0, usableWidth() - barWidth())));
    update();
}

void HVTimelineWidget::resizeEvent(QResizeEvent*)
{
    setOffset(m_offset);
}

void HVTimelineWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setFont(timelineFont());
    painter.fillRect(rect(), color("HVTimeline.fillColor"));
    drawBorders(&painter);
    const IParameterContainer* params = container();
    if (!params || pixelsPerFrame() <= 0) return;
    drawBar(&painter);
    drawTicks(&painter);
    for (const int key : params->keyframes()) drawMarker(&painter, key, true, key == m_hoveredKey);
    drawMarker(&painter, params->currentFrame(), false, false);
}

void HVTimelineWidget::drawBorders(QPainter* painter)
{
    const int w = width();
    const int h = height();
    painter->setPen(pen("HVTimeline.borderPen"));
    painter->drawLine(0, 0, w, 0);
    painter->drawLine(0, 0, 0, h - 1);
    painter->drawLine(w - 1, 0, w - 1, h - 1);
    painter->drawLine(LEFT, 15, w - 1, 15);
    painter->setPen(pen("HVTimeline.borderPen2"));
    painter->drawLine(1, h - 1, w - 1, h - 1);
    painter->drawLine(1, 1, w - 2, 1);
    painter->drawLine(1, 1, 1, h - 1);

    const QPixmap strip = pixmap("timelineMovebarBackground");
    fillRectWithPixmap(painter, corners(2, h - 1 - sizeOf(strip).height(), w - 2, h - 2), &strip);
}

void HVTimelineWidget::drawBar(QPainter* painter)
{
    const QPixmap leftEnd = pixmap("timelineLeftScalebar");
    const QPixmap middle = pixmap("timelineMovebar");
    const QPixmap rightEnd = pixmap("timelineRightScalebar");
    const int top = barTop();
    const int left = int(m_offset) + 2;
    const int right = left + barWidth() - 1;
    const int inner = left + sizeOf(leftEnd).width();
    const int end = right + 1 - sizeOf(rightEnd).width();
    painter->drawPixmap(left, top, leftEnd);
    fillRectWithPixmap(painter, QRect(inner, top, end - inner, sizeOf(middle).height()), &middle);
    painter->drawPixmap(end, top, rightEnd);

    // The frames of the ruler above the ends of the bar.
    const double scale = pixelsPerFrame();
    const int first = firstVisible();
    const bool isAtStart = m_offset < 1 && first < 1;
    const int from = isAtStart ? 0 : int((m_offset + 2) / scale + first);
    const int to = std::min(container()->numFrames(), int(first + right / scale));
    const QRect text(inner, top, end - inner, sizeOf(middle).height());
    painter->setPen(pen("HVTimeline.textMovebarPen"));
    painter->drawText(text, Qt::AlignLeft | Qt::AlignVCenter, QString::number(from));
    painter->drawText(text, Qt::AlignRight | Qt::AlignVCenter, QString::number(to));
}

void HVTimelineWidget::drawTicks(QPainter* painter)
{
    const double scale = pixelsPerFrame();
    const int first = firstVisible();
    const int last = lastVisible();
    const int step = labelStep(scale);
    const int minorStep = step / 5;
    const int count = container()->numFrames();
    int lastMinor = 0;
    for (int frame = (first + minorStep - 1) / minorStep * minorStep; frame <= last;
         frame += minorStep) {
        const int x = int(LEFT + (frame - first) * scale);
        painter->setPen(pen("HVTimeline.frameLinePen"));
        if (frame % step == 0) {
            painter->drawLine(x, 15, x, 26);
            painter->setPen(pen("HVTimeline.textPen"));
            if (frame <= count)
                painter->drawText(QRect(x - 19, 2, 40, 13), Qt::AlignCenter,
                                  QString::number(frame));
        } else if (x > lastMinor + 1) {
            painter->drawLine(x, 20, x, 26);
            lastMinor = x;
        }
    }
}

void HVTimelineWidget::drawMarker(QPainter* painter, int frame, bool isKey, bool highlighted)
{
    const bool isBefore = frame < firstVisible();
    if (isBefore || frame > lastVisible()) {
        if (!isKey) drawFlag(painter, frame, isBefore);
        return;
    }
    const int x = positionOf(frame);
    const QColor line = color(isKey ? "HVTimeline.keyMarkerColor" : "HVTimeline.currentFrameColor");
    painter->setPen(line);
    if (isKey && !highlighted) {
        painter->drawLine(x, 16, x, 28);
        painter->fillRect(corners(x, 2, x + 10, 13), line);
        return;
    }
    painter->drawLine(x, 1, x, 30);
    painter->drawLine(x + 1, 1, x + 1, 30);
    const QString number = QString::number(frame);
    const QSize size = painter->fontMetrics().boundingRect(number).size() + QSize(4, 4);
    const QRect box(QPoint(x + 2, 1), size);
    painter->setBrush(color("HVTimeline.markerBackgroundColor"));
    painter->drawRect(box);
    painter->drawText(box, Qt::AlignCenter, number);
}

/// Points to the current frame beyond an edge.
void HVTimelineWidget::drawFlag(QPainter* painter, int frame, bool isBefore)
{
    const QString number = QString::number(frame);
    const int text = painter->fontMetrics().boundingRect(number).width();
    const int edge = isBefore ? 2 : width() - 1;
    const int inner = isBefore ? text + 7 : width() - text - 6;
    const int tip = isBefore ? text + 14 : width() - text - 13;
    const QRect box =
        isBefore ? corners(3, 2, text + 6, 13) : corners(width() - text - 6, 2, width() - 3, 13);
    painter->fillRect(box, color("HVTimeline.markerBackgroundColor"));
    painter->setPen(color("HVTimeline.currentFrameHiddenBorderColor"));
    painter->drawLine(edge, 1, edge, 15);
    painter->drawLine(edge, 1, inner, 1);
    painter->drawLine(edge, 15, inner, 15);
    painter->drawLine(inner, 1, tip, 8);
    painter->drawLine(inner, 15, tip, 8);
    painter->setPen(color("HVTimeline.currentFrameColor"));
    if (isBefore)
        painter->drawText(box, Qt::AlignRight | Qt::AlignVCenter, number);
    else
        painter->drawText(box.translated(4, 0), Qt::AlignLeft | Qt::AlignVCenter, number);
}

/// Lays copies side by side; the last one is stretched to the right edge.
void HVTimelineWidget::fillRectWithPixmap(QPainter* painter, const QRect& rect,
                                          const QPixmap* pixmap)
{
    const QSize size = sizeOf(*pixmap);
    if (size.isEmpty() || rect.isEmpty()) return;
    int x = rect.left();
    for (; x + size.width() < rect.right(); x += size.width())
        painter->drawPixmap(x, rect.top(), *pixmap);
    painter->drawPixmap(corners(x, rect.top(), rect.right(), rect.top() + size.height() - 1),
                        *pixmap);
}

HVTimelineWidget::Drag HVTimelineWidget::dragAt(const QPoint& position) const
{
    const double x = position.x() - m_offset;
    if (position.y() <= barTop() || x < 0 || x > barWidth()) return NoDrag;
    if (x < sizeOf(pixmap("timelineLeftScalebar")).width()) return ResizeLeft;
    if (x > barWidth() - sizeOf(pixmap("timelineRightScalebar")).width()) return ResizeRight;
    return MoveBar;
}

/// The last key whose marker is there; -1 when there is none.
int HVTimelineWidget::keyAt(const QPoint& position) const
{
    const IParameterContainer* params = container();
    int found = -1;
    if (!params || position.y() >= barTop()) return found;
    const int first = firstVisible();
    const int last = lastVisible();
    for (const int key : params->keyframes()) {
        const int x = key < first || key > last ? -KEY_WIDTH - 1 : positionOf(key);
        if (x <= position.x() && position.x() <= x + KEY_WIDTH) found = key;
    }
    return found;
}

void HVTimelineWidget::setHoveredKey(int frame)
{
    if (frame == m_hoveredKey) return;
    m_hoveredKey = frame;
    update();
}

void HVTimelineWidget::mousePressEvent(QMouseEvent* event)
{
    const QPoint position = event->position().toPoint();
    if (!container() || m_drag != NoDrag) return;
    setHoveredKey(keyAt(position));
    m_drag = dragAt(position);
    m_pressX = position.x();
    m_pressOffset = m_offset;
    m_pressBarWidth = barWidth();
    if (position.y() < barTop() && m_hoveredKey < 0)
        m_timeline->setCurrentFrame(frameAt(position.x()));
}

void HVTimelineWidget::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint position = event->position().toPoint();
    if (!container()) return;
    // Only a key that was pressed is dragged, not one that the current frame is dragged across.
    if (event->buttons() == Qt::NoButton)
        setHoveredKey(keyAt(position));
    else if (m_drag != NoDrag)
        dragBar(position.x() - m_pressX);
    else if (m_hoveredKey >= 0)
        dragKey(frameAt(position.x()));
    else
        m_timeline->setCurrentFrame(frameAt(position.x()));
}

void HVTimelineWidget::mouseReleaseEvent(QMouseEvent* event)
{
    m_drag = NoDrag;
    setHoveredKey(keyAt(event->position().toPoint()));
}

void HVTimelineWidget::leaveEvent(QEvent*)
{
    setHoveredKey(-1);
}

void HVTimelineWidget::dragBar(int distance)
{
    if (m_drag != MoveBar) {
        const int least = std::min(leastBarWidth(), usableWidth());
        const int wanted = m_pressBarWidth + (m_drag == ResizeRight ? distance : -distance);
        const int bar = std::clamp(wanted, least, usableWidth());
        if (bar <= 0) return;
        setPercentVisible(100.0 * bar / usableWidth());
        if (m_drag == ResizeLeft) setOffset(m_pressOffset + m_pressBarWidth - bar);
        return;
    }
    setOffset(m_pressOffset + distance);
}

/// A key never lands on another one, which would be lost.
void HVTimelineWidget::dragKey(int frame)
{
    IParameterContainer* params = container();
    frame = std::clamp(frame, 0, std::max(0, params->numFrames() - 1));
    if (frame == m_hoveredKey || params->keyframes().contains(frame)) return;
    if (params->moveKeyframe(m_hoveredKey, frame) < 0) return;
    setHoveredKey(frame);
    m_timeline->adjustUI();
}
