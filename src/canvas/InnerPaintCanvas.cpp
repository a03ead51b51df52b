#include "canvas/InnerPaintCanvas.h"

#include "canvas/CanvasVisualisationLayer.h"
#include "canvas/VisibleSizeLayer.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "tools/AbstractEventListener.h"
#include "widgets/CursorBuilder.h"
#include "widgets/StatusTip.h"

#include <QApplication>
#include <QClipboard>
#include <QDebug>
#include <QGuiApplication>
#include <QInputMethod>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QWheelEvent>

using namespace HVUtils;

namespace {

/// The line in which the widget with the focus takes what is typed, or null. Number fields and
/// editable lists hold one.
QLineEdit* typingLine(QWidget* focus)
{
    auto* line = qobject_cast<QLineEdit*>(focus);
    if (line || !focus) return line;
    return focus->findChild<QLineEdit*>(QString(), Qt::FindDirectChildrenOnly);
}

} // namespace

InnerPaintCanvas::InnerPaintCanvas(QWidget* parent)
    : QWidget(parent)
    , m_zoomed(&m_image)
    , m_visualisation(new CanvasVisualisationLayer(this))
    , m_visibleSizeLayer(new VisibleSizeLayer(this))
{
    setObjectName("canvas");
    setAccessibleName(tr("Canvas"));
    setFixedSize(0, 0);
    setFocusPolicy(Qt::StrongFocus);
    setAcceptDrops(true);
    setMouseTracking(true);
    setAttribute(Qt::WA_OpaquePaintEvent);
    connect(m_visualisation, &CanvasVisualisationLayer::updated, this,
            &InnerPaintCanvas::onVisualisationLayerUpdate);
    connect(m_visibleSizeLayer, &VisibleSizeLayer::realSizeDataUpdated, this,
            qOverload<const QRect&>(&QWidget::update));
    connect(&m_heldKey, &HeldKey::released, this, &InnerPaintCanvas::onKeyReleased);
    // Number fields leave the mark of their typing behind.
    connect(qApp, &QApplication::focusChanged, this, [](QWidget* left) {
        if (QLineEdit* line = typingLine(left)) line->setModified(false);
    });
    qApp->installEventFilter(this);
}

InnerPaintCanvas::~InnerPaintCanvas()
{
    delete m_contextMenu;
}

void InnerPaintCanvas::resize(QSize size)
{
    m_image = HVUtils::transparentImage(size.expandedTo({0, 0}));
    m_visualisation->resize(size);
    updateWidgetSize();
    if (!m_image.isNull()) return;
    // The pointer has no place any more.
    m_drag.reset();
    showStatusTip(QString());
}

void InnerPaintCanvas::setScale(int scale)
{
    m_percent = scale;
    m_scale = scale / 100.0;
    updateWidgetSize();
}

void InnerPaintCanvas::updateWidgetSize()
{
    setFixedSize(roundHalfUp(m_image.width() * m_scale), roundHalfUp(m_image.height() * m_scale));
    m_zoomed.setZoom(m_percent, size());
    m_visibleSizeLayer->setCurrentVisibleSize(size());
    drawCursor();
    update();
}

void InnerPaintCanvas::clearVisualisation()
{
    m_visualisation->clear();
}

void InnerPaintCanvas::setCursorBuilder(CursorBuilder* builder)
{
    if (m_cursorBuilder) m_cursorBuilder->disconnect(this);
    m_cursorBuilder = builder;
    if (builder) connect(builder, &CursorBuilder::updated, this, &InnerPaintCanvas::drawCursor);
    drawCursor();
}

void InnerPaintCanvas::drawCursor()
{
    setCursor(m_cursorBuilder ? m_cursorBuilder->makeCursor(m_scale, this)
                              : QCursor(Qt::ArrowCursor));
}

void InnerPaintCanvas::showAxis(QPoint pos)
{
    m_axisPos = mapFromParent(pos);
    m_axisVisible = true;
    update();
}

void InnerPaintCanvas::hideAxis()
{
    m_axisVisible = false;
    update();
}

void InnerPaintCanvas::setContextMenu(QMenu* menu)
{
    if (m_contextMenu == menu) return;
    if (m_contextMenu) {
        // It may be open right now: one of its actions can have led here.
        m_contextMenu->hide();
        const QList<QAction*> actions = m_contextMenu->actions();
        for (QAction* action : actions) m_contextMenu->removeAction(action);
        m_contextMenu->deleteLater();
    }
    m_contextMenu = menu;
}

VectorPaintTarget* InnerPaintCanvas::visualisation() const
{
    return m_visualisation;
}

// Chain root

QImage InnerPaintCanvas::input()
{
    return m_image;
}

QRect InnerPaintCanvas::inputRect() const
{
    return m_image.rect();
}

void InnerPaintCanvas::chain(const QImage& image, const QRect& rect)
{
    if (!rect.isValid()) return;
    if (!m_visibleSizeLayer->image().isNull()) {
        m_visibleSizeLayer->chain(QImage(), QRect());
        update();
    }
    if (image.isNull()) {
        qDebug() << "Image is null" << rect;
    } else if (!m_image.isNull()) {
        const QRect area = rect & m_image.rect();
        const auto copy = [&](QImage* band, int top) {
            QPainter painter(band);
            painter.setCompositionMode(QPainter::CompositionMode_Source);
            painter.drawImage(rect.translated(-area.left(), -area.top() - top), image);
        };
        if (!area.isEmpty())
            HVUtils::drawInBands(&m_image, area, HVUtils::largeBand(area.width()), copy);
        m_zoomed.markChanged(rect);
    }
    updateDocumentRect(rect);
}

QImage InnerPaintCanvas::output(const QRect&)
{
    return {};
}

QList<QRect> InnerPaintCanvas::affectedArea()
{
    return {QWidget::rect()};
}

QByteArray InnerPaintCanvas::vectorInput()
{
    return m_vectorLayer.serealize();
}

void InnerPaintCanvas::vectorChain(const QByteArray& data, const QRect&)
{
    // The same overlay arrives with every change of the picture.
    if (m_vectorData == data) return;
    m_vectorData = data;
    m_vectorLayer.deserealize(data);
    update();
}

QList<QRect> InnerPaintCanvas::vectorAffectedArea()
{
    return {};
}

QByteArray InnerPaintCanvas::vectorOutput()
{
    return {};
}

void InnerPaintCanvas::updateDocumentRect(const QRectF& rect)
{
    // A pixel may be seen a little beside its place: it goes to whole pixels of the screen, and
    // reaches into its neighbours where the picture is drawn smoothly.
    update((rect * m_scale).toAlignedRect().adjusted(-2, -2, 2, 2));
}

void InnerPaintCanvas::onVisualisationLayerUpdate(QRect rect)
{
    if (rect.width() >= 2 && rect.height() >= 2) updateDocumentRect(rect);
}

// Events

QTransform InnerPaintCanvas::toScreen() const
{
    const double ratio = devicePixelRatioF();
    const QPointF corner = QPointF(mapTo(window(), QPoint())) * ratio;
    const QPointF within = corner - toPoint4(corner);
    return {ratio, 0, 0, ratio, within.x(), within.y()};
}

QPointF InnerPaintCanvas::preparePosition(const QPointF& pos) const
{
    return m_zoomed.placeAt(toScreen().map(pos), devicePixelRatioF()) - QPointF(0.5, 0.5);
}

PaintMouseEvent InnerPaintCanvas::inDocument(const QMouseEvent& event) const
{
    PaintMouseEvent result(event);
    // Qt 6.4 rounds the place on the widget, whose units may be several pixels of the screen.
    result.setRealPos(mapFrom(window(), event.scenePosition()));
    // A press that has closed a panel comes once more, as if from the mouse.
    const bool isAgain = event.button() & m_penButtons &&
                         (event.globalPosition() - m_penPlace).manhattanLength() < 2;
    if (isAgain || (event.pointingDevice() == m_pen && (event.button() | event.buttons())))
        result.setPressure(m_pressure);
    result.setPosF(preparePosition(result.realPos()));
    return result;
}

InnerPaintCanvas::Identity InnerPaintCanvas::identity(const QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove: {
        const auto mouse = static_cast<const QMouseEvent*>(event);
        return {mouse->type(), mouse->timestamp(), mouse->globalPosition()};
    }
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        return {event->type(), static_cast<const QKeyEvent*>(event)->timestamp(), {}};
    default:
        return {};
    }
}

void InnerPaintCanvas::setTyping(bool typing)
{
    setAttribute(Qt::WA_InputMethodEnabled, typing);
}

/// Whatever the mouse changes beside the picture, the next letters are for the text. Only a click
/// among the letters of a field takes the keys there.
bool InnerPaintCanvas::eventFilter(QObject* receiver, QEvent* event)
{
    const auto type = event->type();
    if (type == QEvent::TabletPress || type == QEvent::TabletMove || type == QEvent::TabletRelease)
        followPen(*static_cast<QTabletEvent*>(event));
    if (!testAttribute(Qt::WA_InputMethodEnabled)) return false;
    const bool isPress = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    if (!isPress && type != QEvent::Wheel) return false;
    const auto* control = qobject_cast<QWidget*>(receiver);
    if (!control || control->window() != window() || qobject_cast<QLineEdit*>(receiver))
        return false;
    // The wheel takes the keys to a number that it changes, not to a list that it scrolls.
    if (isPress || control->hasFocus()) setFocus();
    return false;
}

bool InnerPaintCanvas::isMeantForText(const QEvent* event) const
{
    if (event->type() != QEvent::ShortcutOverride || !testAttribute(Qt::WA_InputMethodEnabled))
        return false;
    const auto& key = *static_cast<const QKeyEvent*>(event);
    return key.matches(QKeySequence::SelectAll) ||
           (m_lettersSelected &&
            (key.matches(QKeySequence::Copy) || key.matches(QKeySequence::Cut))) ||
           (key.matches(QKeySequence::Paste) &&
            QGuiApplication::clipboard()->mimeData()->hasText());
}

bool InnerPaintCanvas::event(QEvent* event)
{
    if (isMeantForText(event)) {
        // It comes as a key instead of triggering the menu's entry.
        event->accept();
        return true;
    }
    if (event->type() == QEvent::ShortcutOverride) {
        m_heldKey.press(*static_cast<QKeyEvent*>(event));
        // It may undo a step.
        deliverMoves();
    }
    // A button that was down when a dialog opened is forgotten: neither moves nor the release come
    // here, even if it is held until the dialog has closed. Queued, since a tool may have opened
    // it.
    if (event->type() == QEvent::WindowUnblocked)
        QMetaObject::invokeMethod(this, &InnerPaintCanvas::endDrag, Qt::QueuedConnection);
    const Identity handled = identity(event);
    if (handled.type != QEvent::None) m_handled = handled;
    return QWidget::event(event);
}

bool InnerPaintCanvas::takeHandled(const QEvent* event)
{
    if (m_handled != identity(event)) return false;
    m_handled = {};
    return true;
}

bool InnerPaintCanvas::acceptsEvents()
{
    m_heldKey.letGo();
    deliverMoves();
    return acceptsMoves();
}

void InnerPaintCanvas::gather(const PaintMouseEvent& move)
{
    m_moves.append(move);
    if (m_moves.size() == 1)
        QMetaObject::invokeMethod(this, &InnerPaintCanvas::deliverMoves, Qt::QueuedConnection);
}

void InnerPaintCanvas::deliverMoves()
{
    QList<PaintMouseEvent> moves = std::exchange(m_moves, {});
    if (moves.isEmpty() || !acceptsMoves()) return;
    PaintMouseEvent last = moves.takeLast();
    for (PaintMouseEvent& move : moves) m_listener->mousePassedEvent(move);
    showPosition(last.pos());
    m_listener->mouseMoveEvent(last);
}

void InnerPaintCanvas::send(QMouseEvent* event, Handler handler)
{
    checkShift(event->modifiers());
    PaintMouseEvent sent = inDocument(*event);
    follow(sent);
    (m_listener->*handler)(sent);
    event->setAccepted(sent.isAccepted());
}

/// An input method may have kept its release for itself.
void InnerPaintCanvas::checkShift(Qt::KeyboardModifiers held)
{
    if (!m_shiftDown || held & Qt::ShiftModifier) return;
    QKeyEvent release(QEvent::KeyRelease, Qt::Key_Shift, held);
    onKeyReleased(&release);
}

void InnerPaintCanvas::follow(const PaintMouseEvent& event)
{
    m_drag = event.buttons() ? std::optional(event) : std::nullopt;
}

void InnerPaintCanvas::endDrag()
{
    if (!m_drag) return;
    const PaintMouseEvent last = *std::exchange(m_drag, std::nullopt);
    deliverMoves();
    const auto button = last.buttons() & Qt::LeftButton ? Qt::LeftButton : Qt::RightButton;
    // The others of a kept event are no longer its own: newer Qt writes the next one's into them.
    const QPointF place = last.realPos();
    PaintMouseEvent release(QMouseEvent(QEvent::MouseButtonRelease, place, mapTo(window(), place),
                                        mapToGlobal(place), button, Qt::NoButton,
                                        last.modifiers()));
    release.setPosF(last.posF());
    m_listener->mouseReleaseEvent(release);
}

void InnerPaintCanvas::showPosition(const QPoint& documentPos)
{
    const QPoint shown = documentPos - m_origin;
    showStatusTip(tr("Position  x:%1 y:%2").arg(shown.x()).arg(shown.y()));
}

// Every mouse event stays unaccepted: the scroll canvas follows the pointer too.

void InnerPaintCanvas::mousePressEvent(QMouseEvent* event)
{
    m_pressTime = event->timestamp();
    if (acceptsEvents()) send(event, &AbstractEventListener::mousePressEvent);
    event->ignore();
}

void InnerPaintCanvas::mouseDoubleClickEvent(QMouseEvent* event)
{
    // Qt 6.4 takes each second tap of a pen at a place for one, however late it comes.
    const bool isLate = event->timestamp() > m_pressTime + QApplication::doubleClickInterval();
    if (isLate) return mousePressEvent(event);
    if (acceptsEvents()) send(event, &AbstractEventListener::mouseDoubleClickEvent);
    event->ignore();
}

void InnerPaintCanvas::mouseMoveEvent(QMouseEvent* event)
{
    // A mouse that is touched leaves a pen's stroke alone. X11 takes the pen's button for one of
    // the mouse's, too.
    const bool isOther = m_drag && m_drag->pointingDevice() != event->pointingDevice() &&
                         (m_drag->pointingDevice() == m_pen || event->buttons() == Qt::NoButton);
    if (acceptsMoves() && !isOther) {
        // The release got lost, as it can when a panel closes at the press.
        if (event->buttons() == Qt::NoButton) endDrag();
        const PaintMouseEvent move = inDocument(*event);
        follow(move);
        gather(move);
    }
    event->ignore();
}

void InnerPaintCanvas::mouseReleaseEvent(QMouseEvent* event)
{
    if (acceptsEvents()) send(event, &AbstractEventListener::mouseReleaseEvent);
    if (!event->isAccepted() && event->button() == Qt::RightButton && m_contextMenu)
        m_contextMenu->exec(event->globalPosition().toPoint());
    event->ignore();
}

/// No widget takes a pen's events, and so Qt makes a mouse's of them: a pen can do what a mouse
/// can, with all its buttons, and nothing below a dialog. Only when it is pressed harder without a
/// move, none comes. A panel that closes at a press still gets all until the pen is lifted, which
/// is why the canvas looks at those of all widgets.
void InnerPaintCanvas::followPen(const QTabletEvent& event)
{
    const bool isStill = event.globalPosition() == m_penPlace;
    const bool isChanged = event.pressure() != std::exchange(m_pressure, event.pressure());
    m_pen = event.pointingDevice();
    m_penButtons = event.buttons();
    m_penPlace = event.globalPosition();
    if (event.type() != QEvent::TabletMove || !isStill || !isChanged || !m_drag) return;
    if (QApplication::activeModalWidget()) return;
    const QPointF place = m_drag->realPos();
    QMouseEvent move(QEvent::MouseMove, place, mapTo(window(), place), m_penPlace, Qt::NoButton,
                     m_penButtons, event.modifiers(), m_pen);
    mouseMoveEvent(&move);
}

void InnerPaintCanvas::wheelEvent(QWheelEvent* event)
{
    // What no tool takes scrolls the picture.
    if (acceptsEvents()) {
        m_listener->wheelEvent(*event);
    } else {
        event->ignore();
    }
}

void InnerPaintCanvas::keyPressEvent(QKeyEvent* event)
{
    if (acceptsEvents()) {
        m_shiftDown |= event->key() == Qt::Key_Shift;
        m_listener->keyPressEvent(*event);
    } else {
        event->ignore();
    }
}

void InnerPaintCanvas::keyReleaseEvent(QKeyEvent* event)
{
    m_heldKey.release(*event);
}

void InnerPaintCanvas::onKeyReleased(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Shift) m_shiftDown = false;
    deliverMoves();
    if (acceptsMoves()) m_listener->keyReleaseEvent(*event);
}

void InnerPaintCanvas::inputMethodEvent(QInputMethodEvent* event)
{
    event->accept();
    if (!event->commitString().isEmpty()) {
        // It takes the place of what was composed.
        emit composed({}, {});
        QKeyEvent typed(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, event->commitString());
        keyPressEvent(&typed);
    }
    emit composed(event->preeditString(), event->attributes());
}

void InnerPaintCanvas::setCaret(const QRect& place)
{
    m_caret = place;
    if (hasFocus()) QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
}

QVariant InnerPaintCanvas::inputMethodQuery(Qt::InputMethodQuery query) const
{
    if (query != Qt::ImCursorRectangle) return QWidget::inputMethodQuery(query);
    const QRect caret = (m_caret * m_scale).toAlignedRect();
    const QRect seen = visibleRegion().boundingRect();
    if (seen.isEmpty()) return caret;
    // Where the text is scrolled away, the list stays beside what one sees of the picture.
    const auto inSight = [&](const QPoint& corner) {
        return QPoint(std::clamp(corner.x(), seen.left(), seen.right()),
                      std::clamp(corner.y(), seen.top(), seen.bottom()));
    };
    return QRect(inSight(caret.topLeft()), inSight(caret.bottomRight()));
}

void InnerPaintCanvas::focusInEvent(QFocusEvent* event)
{
    deliverMoves();
    // The menu that had the focus has taken the release.
    if (QGuiApplication::mouseButtons() == Qt::NoButton) endDrag();
    if (m_listener) {
        m_listener->focusInEvent(*event);
    } else {
        event->ignore();
    }
}

void InnerPaintCanvas::focusOutEvent(QFocusEvent* event)
{
    deliverMoves();
    if (m_listener) {
        m_listener->focusOutEvent(*event);
    } else {
        event->ignore();
    }
}

void InnerPaintCanvas::enterEvent(QEnterEvent* event)
{
    // The next keys are for the tools, unless somebody is still typing into a field.
    const QLineEdit* line = typingLine(window()->focusWidget());
    if (!line || !line->isModified()) setFocus(Qt::OtherFocusReason);
    QWidget::enterEvent(event);
}

void InnerPaintCanvas::leaveEvent(QEvent* event)
{
    deliverMoves();
    showStatusTip(QString());
    QWidget::leaveEvent(event);
}

void InnerPaintCanvas::moveEvent(QMoveEvent* event)
{
    QWidget::moveEvent(event);
    // The pointer stays where it is on the screen.
    if (m_drag) m_drag->setRealPos(m_drag->realPos() + event->oldPos() - event->pos());
    // Another place of the document lies under the pointer now.
    if (underMouse() && !m_image.isNull())
        showPosition(toPoint4(preparePosition(mapFromGlobal(QCursor::pos()))));
    emit geometryChanged(geometry());
}

void InnerPaintCanvas::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    // The event may come late, when the widget is first shown.
    if (m_visibleSizeLayer->inputRect().size() != event->size())
        m_visibleSizeLayer->setCurrentVisibleSize(event->size());
    emit geometryChanged(geometry());
}

// Painting

void InnerPaintCanvas::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    for (const QRect& rect : event->region() & QWidget::rect()) drawDocument(&painter, rect);
    drawOverlay(&painter, event->rect());
    m_visualisation->render(&painter, event->rect(), m_scale);
    if (m_axisVisible && QWidget::rect().contains(m_axisPos)) drawAxis(&painter);
}

void InnerPaintCanvas::drawDocument(QPainter* painter, const QRect& rect)
{
    painter->save();
    painter->setClipRect(rect);
    painter->save();
    painter->setTransform(toScreen().inverted(), true);
    m_zoomed.draw(painter, toScreen().mapRect(QRectF(rect)).toAlignedRect(), devicePixelRatioF());
    painter->restore();
    if (m_percent < 100) {
        // A finer screen enlarges them, and would mix in the clear pixels beside them.
        painter->setRenderHint(QPainter::SmoothPixmapTransform);
        for (const QRect& preview : m_visibleSizeLayer->covered()) {
            painter->fillRect(preview, m_zoomed.ground());
            painter->drawImage(preview, m_visibleSizeLayer->image(), preview);
        }
    }
    painter->restore();
}

void InnerPaintCanvas::drawOverlay(QPainter* painter, const QRect& rect)
{
    if (m_vectorLayer.items().isEmpty()) return;
    painter->save();
    painter->setPen(QPen(Qt::black, 0));
    drawZoomed(painter, &m_vectorLayer, rect, m_scale);
    painter->restore();
}

void InnerPaintCanvas::drawAxis(QPainter* painter)
{
    painter->setPen(QPen(Qt::black, 0, Qt::DashLine));
    painter->drawLine(m_axisPos.x(), 0, m_axisPos.x(), height() - 1);
    painter->drawLine(0, m_axisPos.y(), width() - 1, m_axisPos.y());
}
