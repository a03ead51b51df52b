#include "canvas/ScrollCanvas.h"

#include "canvas/CanvasVisualisationLayer.h"
#include "canvas/HorizontalRulerBar.h"
#include "canvas/PaintableScrollArea.h"
#include "canvas/VerticalRulerBar.h"
#include "hv_utils/hvu_rounding.h"
#include "widgets/CursorBuilder.h"

#include <QDebug>
#include <QGridLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QScrollBar>

using namespace HVUtils;

ScrollCanvas::ScrollCanvas(QWidget* parent)
    : QWidget(parent)
    , m_scrollArea(new PaintableScrollArea(this))
    , m_pos0Changer(new QLabel(this))
    , m_layout(new QGridLayout(this))
    , m_visualisation(new CanvasVisualisationLayer(this))
{
    m_layout->setContentsMargins(0, 0, 0, 0);
    m_layout->setSpacing(0);
    m_layout->addWidget(m_pos0Changer, 0, 0);
    m_layout->addWidget(m_scrollArea, 1, 1);
    m_pos0Changer->hide();

    m_scrollArea->setScene(m_visualisation->scene());
    m_scrollArea->setInnerPaintCanvas(&m_canvas);
    m_scrollArea->setAlignment(Qt::AlignCenter);
    m_scrollArea->setWidget(&m_canvas);
    m_scrollArea->setMouseTracking(true);
    setMouseTracking(true);
    connect(m_visualisation, &CanvasVisualisationLayer::updated, m_scrollArea,
            &PaintableScrollArea::visualize);
    connect(&m_canvas, &InnerPaintCanvas::geometryChanged, this, &ScrollCanvas::onCanvasMoved);
    for (QScrollBar* bar :
         {m_scrollArea->horizontalScrollBar(), m_scrollArea->verticalScrollBar()}) {
        bar->setCursor(Qt::ArrowCursor);
        connect(bar, &QScrollBar::valueChanged, this, &ScrollCanvas::announceVisibleRect);
    }
}

ScrollCanvas::~ScrollCanvas()
{
    m_canvas.disconnect();
    m_canvas.setMouseEventListener(nullptr);
    m_scrollArea->takeWidget();
}

VectorPaintTarget* ScrollCanvas::scrollCanvasVisualisation() const
{
    return m_visualisation;
}

void ScrollCanvas::setCanvasSize(const QSize& size)
{
    m_canvas.resize(size);
}

QRect ScrollCanvas::visibleViewportArea() const
{
    return m_canvas.visibleRegion().boundingRect();
}

QSize ScrollCanvas::viewportSize() const
{
    return m_scrollArea->isVisible() ? m_scrollArea->maximumViewportSize() : QSize();
}

QPoint ScrollCanvas::mousePos() const
{
    return m_mousePos - QPoint(m_vRuler ? m_vRuler->width() : 0, m_hRuler ? m_hRuler->height() : 0);
}

// Rulers

void ScrollCanvas::setRulers(HorizontalRulerBar* horizontal, VerticalRulerBar* vertical,
                             QWidget* pos0Changer)
{
    if (m_pos0Changer != pos0Changer) delete m_pos0Changer;
    m_hRuler = horizontal;
    m_vRuler = vertical;
    m_pos0Changer = pos0Changer;
    m_layout->addWidget(pos0Changer, 0, 0);
    m_layout->addWidget(horizontal, 0, 1);
    m_layout->addWidget(vertical, 1, 0);
    for (QWidget* widget :
         {pos0Changer, static_cast<QWidget*>(horizontal), static_cast<QWidget*>(vertical)})
        widget->setCursor(Qt::ArrowCursor);
    documentChanged();
    update();
}

void ScrollCanvas::documentChanged()
{
    if (m_hRuler) m_hRuler->translate(m_canvas.x());
    if (m_vRuler) m_vRuler->translate(m_canvas.y());
    // Rulers keep an origin for each document.
    if (m_hRuler && m_vRuler) m_canvas.setOrigin({m_hRuler->origin(), m_vRuler->origin()});
}

bool ScrollCanvas::isPos0ChangerContains(const QPoint& pos) const
{
    return m_pos0Changer && m_pos0Changer->isVisible() && m_pos0Changer->rect().contains(pos);
}

bool ScrollCanvas::isHRulerContains(const QPoint& pos) const
{
    return m_hRuler && m_hRuler->isVisible() && m_hRuler->geometry().contains(pos);
}

bool ScrollCanvas::isVRulerContains(const QPoint& pos) const
{
    return m_vRuler && m_vRuler->isVisible() && m_vRuler->geometry().contains(pos);
}

// View

void ScrollCanvas::changeView(const std::function<void()>& change)
{
    {
        const QScopedValueRollback changing(m_changingView, true);
        change();
    }
    announceVisibleRect();
}

void ScrollCanvas::announceVisibleRect()
{
    if (!m_changingView) emit visibleRectChanged(m_canvas.rect(), visibleViewportArea());
}

void ScrollCanvas::setScale(int scale)
{
    if (roundHalfUp(m_canvas.scaleFactor() * 100) == scale) return;
    changeView([this, scale] {
        m_canvas.setScale(scale);
        if (m_hRuler) m_hRuler->scale(scale);
        if (m_vRuler) m_vRuler->scale(scale);
    });
    m_scrollArea->setScale(scale);
    drawCursor();
}

void ScrollCanvas::setVisibleRect(QRect visibleRect)
{
    QScrollBar* horizontal = m_scrollArea->horizontalScrollBar();
    QScrollBar* vertical = m_scrollArea->verticalScrollBar();
    if (visibleRect.topLeft() == QPoint(horizontal->value(), vertical->value())) return;
    changeView([&] {
        vertical->setValue(visibleRect.y());
        horizontal->setValue(visibleRect.x());
    });
}

void ScrollCanvas::moveVisibleArea(QPoint offset)
{
    QScrollBar* horizontal = m_scrollArea->horizontalScrollBar();
    QScrollBar* vertical = m_scrollArea->verticalScrollBar();
    changeView([&] {
        vertical->setValue(vertical->value() + offset.y());
        horizontal->setValue(horizontal->value() + offset.x());
    });
}

void ScrollCanvas::onCanvasMoved()
{
    announceVisibleRect();
    documentChanged();
}

void ScrollCanvas::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    announceVisibleRect();
}

void ScrollCanvas::showEvent(QShowEvent* event)
{
    // Until now nothing of the canvas was visible.
    QWidget::showEvent(event);
    announceVisibleRect();
}

void ScrollCanvas::setCursorBuilder(CursorBuilder* builder)
{
    if (m_cursorBuilder) m_cursorBuilder->disconnect(this);
    m_cursorBuilder = builder;
    if (builder) connect(builder, &CursorBuilder::updated, this, &ScrollCanvas::drawCursor);
    drawCursor();
}

void ScrollCanvas::drawCursor()
{
    setCursor(m_cursorBuilder ? m_cursorBuilder->makeCursor(m_canvas.scaleFactor(), this)
                              : QCursor(Qt::ArrowCursor));
}

// The pointer on rulers, handle and canvas. Every event but the double click stays unaccepted.

QPoint ScrollCanvas::documentPos(const QPoint& pos) const
{
    return toPoint4(QPointF(m_canvas.mapFrom(this, pos)) / m_canvas.scaleFactor());
}

void ScrollCanvas::mousePressEvent(QMouseEvent* event)
{
    const QPoint pos = event->position().toPoint();
    const bool onHandle = isPos0ChangerContains(pos);
    const bool onHRuler = isHRulerContains(pos);
    const bool onVRuler = isVRulerContains(pos);
    if (event->button() == Qt::LeftButton) {
        m_movingOrigin |= onHandle;
        m_addingHGuide |= onHRuler;
        m_addingVGuide |= onVRuler;
    } else if (event->button() == Qt::RightButton && !onHandle && (onHRuler || onVRuler)) {
        emit showRulersMenu(event->globalPosition().toPoint());
    }
    event->ignore();
}

void ScrollCanvas::mouseMoveEvent(QMouseEvent* event)
{
    // The window may have come to another screen, even with the pointer held over it.
    if (m_cursorRatio != devicePixelRatioF()) {
        m_cursorRatio = devicePixelRatioF();
        drawCursor();
        m_canvas.drawCursor();
    }
    const QPoint pos = event->position().toPoint();
    const QPoint areaPos = pos - m_scrollArea->pos();
    if (m_hRuler) m_hRuler->setCurrentPos(areaPos.x());
    if (m_vRuler) m_vRuler->setCurrentPos(areaPos.y());
    if (m_movingOrigin) m_canvas.showAxis(areaPos);
    if ((m_addingHGuide || m_addingVGuide) && m_scrollArea->rect().contains(pos)) {
        if (m_addingHGuide) emit addingGuide(documentPos(pos), Qt::Horizontal);
        if (m_addingVGuide) emit addingGuide(documentPos(pos), Qt::Vertical);
        m_scrollArea->visualize();
    }
    m_mousePos = pos;
    event->ignore();
}

void ScrollCanvas::mouseReleaseEvent(QMouseEvent* event)
{
    event->ignore();
    if (event->button() != Qt::LeftButton) return;
    const QPoint pos = event->position().toPoint();
    if (m_movingOrigin) {
        const QPoint areaPos = pos - m_scrollArea->pos();
        if (m_hRuler) m_hRuler->setPos0(areaPos.x());
        if (m_vRuler) m_vRuler->setPos0(areaPos.y());
        m_canvas.setOrigin(documentPos(pos));
        m_movingOrigin = false;
        m_canvas.hideAxis();
    }
    if (m_addingHGuide || m_addingVGuide) {
        qDebug() << "ScrollCanvas::mouseReleaseEvent:" << pos;
        emit endAddingGuide(documentPos(pos));
    }
    m_addingHGuide = false;
    m_addingVGuide = false;
}

void ScrollCanvas::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton || !isPos0ChangerContains(event->position().toPoint())) {
        event->ignore();
        return;
    }
    if (m_hRuler) m_hRuler->resetPos0();
    if (m_vRuler) m_vRuler->resetPos0();
    m_canvas.setOrigin(QPoint());
    m_movingOrigin = false;
}
