#include "canvas/PaintableScrollArea.h"

#include "canvas/InnerPaintCanvas.h"
#include "hv_utils/hvu_rects.h"
#include "style/HVStyleValues.h"
#include "tools/FiltersPackPreviewTool.h"
#include "vector/VectorLayer.h"

#include <QDragEnterEvent>
#include <QFileInfo>
#include <QGraphicsScene>
#include <QMimeData>
#include <QPainter>
#include <QtWidgets/qdrawutil.h>

namespace {

/// How far the picture's shadow reaches, and how much lower it lies than the picture.
constexpr int SHADOW_WIDTH = 16;
constexpr int SHADOW_DROP = 3;
/// Overlay items draw marks of a fixed size on screen around their places.
constexpr double LARGEST_MARK = 16;

QStringList localFiles(const QMimeData* data)
{
    QStringList files;
    for (const QUrl& url : data->urls())
        if (url.isLocalFile()) files.append(url.toLocalFile());
    return files;
}

/// A soft square: its borders and corners are stretched around the picture.
QPixmap makeShadow()
{
    constexpr int size = 2 * SHADOW_WIDTH + 1;
    QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < size; ++y) {
        auto line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < size; ++x) {
            const double distance = std::hypot(x - SHADOW_WIDTH, y - SHADOW_WIDTH) / SHADOW_WIDTH;
            const double strength = std::max(0.0, 1 - distance);
            line[x] = qRgba(0, 0, 0, int(90 * strength * strength));
        }
    }
    return QPixmap::fromImage(image);
}

} // namespace

PaintableScrollArea::PaintableScrollArea(QWidget* parent)
    : QScrollArea(parent)
{
    setObjectName("canvasScrollArea");
    setFrameShape(QFrame::NoFrame);
    setAcceptDrops(true);
    // A press beside the picture leaves the keyboard with the canvas.
    setFocusPolicy(Qt::NoFocus);
}

void PaintableScrollArea::setScene(QGraphicsScene* scene)
{
    m_scene = scene;
}

void PaintableScrollArea::setInnerPaintCanvas(InnerPaintCanvas* canvas)
{
    m_canvas = canvas;
    if (!canvas) return;
    connect(this, &PaintableScrollArea::dropFiles, canvas, &InnerPaintCanvas::dropFiles);
    connect(canvas, &InnerPaintCanvas::geometryChanged, this, &PaintableScrollArea::visualize);
}

void PaintableScrollArea::visualize()
{
    QRegion margin = viewport()->rect();
    if (m_canvas) margin -= m_canvas->geometry();
    viewport()->update(margin);
}

void PaintableScrollArea::setScale(int scale)
{
    m_scale = scale / 100.0;
    visualize();
}

void PaintableScrollArea::dragEnterEvent(QDragEnterEvent* event)
{
    if (event->mimeData()->hasFormat(FiltersPackPreviewTool::DRAGGED_FILTER)) {
        event->acceptProposedAction();
        return;
    }
    const QStringList files = localFiles(event->mimeData());
    const auto isPicture = [this](const QString& file) {
        return QFileInfo(file).isFile() &&
               m_canvas->supportSufixes().contains(QFileInfo(file).suffix(), Qt::CaseInsensitive);
    };
    if (m_canvas && std::any_of(files.begin(), files.end(), isPicture)) {
        // Whoever hears that they were moved may delete them.
        event->setDropAction(Qt::CopyAction);
        event->accept();
    } else {
        event->ignore();
    }
}

void PaintableScrollArea::dropEvent(QDropEvent* event)
{
    if (event->mimeData()->hasFormat(FiltersPackPreviewTool::DRAGGED_FILTER)) {
        // The filter's own window runs it when the drag ends accepted.
        event->acceptProposedAction();
        return;
    }
    event->ignore();
    const QStringList files = localFiles(event->mimeData());
    if (!files.isEmpty()) emit dropFiles(files);
}

bool PaintableScrollArea::viewportEvent(QEvent* event)
{
    if (!m_canvas) return QScrollArea::viewportEvent(event);
    if (QWidget::keyboardGrabber() == m_canvas) m_canvas->releaseKeyboard();
    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
        if (forwardMouse(static_cast<QMouseEvent*>(event))) return false;
        break;
    case QEvent::KeyPress:
        if (!m_canvas->takeHandled(event)) m_canvas->keyPressEvent(static_cast<QKeyEvent*>(event));
        return false;
    case QEvent::KeyRelease:
        if (!m_canvas->takeHandled(event))
            m_canvas->keyReleaseEvent(static_cast<QKeyEvent*>(event));
        return false;
    default:
        break;
    }
    return QScrollArea::viewportEvent(event);
}

bool PaintableScrollArea::forwardMouse(QMouseEvent* event)
{
    // The second of two quick strokes begins with a double click.
    const bool press =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (m_canvas->takeHandled(event)) return !press;
    const QPointF pos = m_canvas->mapFromGlobal(event->globalPosition());
    QMouseEvent copy(press ? QEvent::MouseButtonPress : event->type(), pos, event->scenePosition(),
                     event->globalPosition(), event->button(), event->buttons(), event->modifiers(),
                     event->pointingDevice());
    copy.setTimestamp(event->timestamp());
    if (press) {
        if (m_canvas->rect().contains(pos.toPoint())) return false;
        m_pressedInMargin = true;
        // The area itself does nothing with the next keys.
        m_canvas->setFocus(Qt::MouseFocusReason);
        m_canvas->mousePressEvent(&copy);
    } else if (event->type() == QEvent::MouseMove) {
        m_canvas->mouseMoveEvent(&copy);
    } else if (m_pressedInMargin) {
        // The viewport keeps the mouse until the last button is up, so the canvas needs no grab.
        m_pressedInMargin = event->buttons() != Qt::NoButton;
        m_canvas->mouseReleaseEvent(&copy);
    }
    return true;
}

void PaintableScrollArea::paintEvent(QPaintEvent* event)
{
    QPainter painter(viewport());
    painter.fillRect(event->rect(), HVStyleValues::color("Palette.ground"));
    if (!m_canvas || m_canvas->size().isEmpty()) return;
    drawShadow(&painter);
    if (m_scene && !m_scene->items().isEmpty()) drawOverlay(&painter, event->rect());
}

void PaintableScrollArea::drawShadow(QPainter* painter)
{
    if (m_shadow.isNull()) m_shadow = makeShadow();
    const QRect shadow = m_canvas->geometry()
                             .translated(0, SHADOW_DROP)
                             .adjusted(-SHADOW_WIDTH, -SHADOW_WIDTH, SHADOW_WIDTH, SHADOW_WIDTH);
    constexpr int border = SHADOW_WIDTH;
    qDrawBorderPixmap(painter, shadow, {border, border, border, border}, m_shadow);
}

void PaintableScrollArea::drawOverlay(QPainter* painter, const QRect& rect)
{
    // Most overlays lie inside the document, where the canvas shows them.
    const double reach = LARGEST_MARK / m_scale;
    const QRectF document(QPointF(0, 0), QSizeF(m_canvas->size()) / m_scale);
    if (document.contains(m_scene->itemsBoundingRect().adjusted(-reach, -reach, reach, reach)))
        return;
    painter->setPen(QPen(Qt::black, 0));
    painter->translate(m_canvas->pos());
    drawZoomed(painter, m_scene, rect.translated(-m_canvas->pos()), m_scale);
}
