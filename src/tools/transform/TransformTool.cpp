#include "tools/transform/TransformTool.h"

#include "documents/UndoMacro.h"
#include "documents/UndoStep.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_transform.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/LayerEvent.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintMouseEvent.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/TransformReceiver.h"
#include "tools/VectorPaintChain.h"

#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QToolButton>

TransformTool::TransformTool(QObject* parent)
    : TransformRoles(parent)
    , m_frame(addItem(new TransformItem(QPolygonF())))
{
    m_frame->setPen(QPen(QColor(128, 128, 128), 1, Qt::SolidLine, Qt::FlatCap, Qt::BevelJoin));
}

TransformTool::~TransformTool()
{
    for (const QPointer<QWidget>& button : std::as_const(m_buttons)) delete button;
}

void TransformTool::setup(ToolHandler* handler)
{
    TransformRoles::setup(handler);
    handler->registerViewportListener(this);
    if (m_cursor) return;
    m_cursor = new TransformCursorBuilder(this);
    handler->registerCursor(uuid(), m_cursor);
}

// Actions

QAction* TransformTool::createAction(const QString& text, const char* picture,
                                     const std::function<void()>& run, const QString& tip)
{
    QAction* action = createTippedAction(text, tip.isEmpty() ? text : tip, this);
    if (picture) action->setIcon(HVStyleValues::icon(picture));
    connectCommand(action, this, run);
    return action;
}

void TransformTool::addCanvasAction(const QString& text, const char* picture,
                                    const std::function<void()>& run, const QString& tip)
{
    m_actions.append({ToolActionFlags::ImageMenu, createAction(text, picture, run, tip)});
}

void TransformTool::addButton(const QString& text, const char* picture,
                              const std::function<void()>& run, const QString& tip)
{
    auto* button = new QToolButton;
    button->setFixedSize(30, 30);
    button->setIconSize({32, 32});
    button->setDefaultAction(createAction(text, picture, run, tip));
    button->setAccessibleName(text);
    m_buttons.append(button);
    m_widgets.append({ToolWidgetFlags::SettingsBarBack, button});
}

// The frame

TransformItem* TransformTool::addItem(TransformItem* item)
{
    m_scene.addGenericItem(item);
    return item;
}

TransformItem* TransformTool::addHandle(const char* picture)
{
    // Frames are handed on without their screen's ratio: more pixels would make handles larger.
    return addItem(new TransformItem(QPixmap::fromImage(HVStyleValues::image(picture)),
                                     TransformItem::OwnSize));
}

QPolygonF TransformTool::corners(const QRectF& rect)
{
    return {rect.topLeft(), rect.topRight(), rect.bottomRight(), rect.bottomLeft()};
}

void TransformTool::createScene()
{
    reset();
    m_isPressed = false;
    if (m_targets.receiver)
        initializeControls(m_baseTransform.map(corners(m_targets.receiver->workingRect())));
    updateScene();
}

void TransformTool::updateScene()
{
    const QRectF rect = m_targets.receiver ? m_targets.receiver->workingRect() : QRect();
    if (!m_targets.overlay) return;
    m_overlay.setCanvas(m_targets.overlay);
    if (rect.isEmpty()) return m_overlay.clear();
    const QPolygonF outline = wholeTransform().map(corners(rect));
    QPolygonF frame = useBoundingBox() ? corners(outline.boundingRect()) : outline;
    frame.append(frame.first());
    m_frame->setPolygon(frame);
    updateControls();
    const QRect document = m_targets.overlay->documentRect();
    m_scene.setSceneRect(document);
    m_overlay.show(m_scene.serealize(0), document);
}

bool TransformTool::isAt(const QPointF& point, const QPointF& handle) const
{
    const QPointF way = onScreen(point - handle);
    return std::max(std::abs(way.x()), std::abs(way.y())) <= REACH;
}

// The transform

QTransform TransformTool::wholeTransform() const
{
    const QTransform whole = HVUtils::withoutNoise(m_baseTransform * transform());
    if (whole.type() > QTransform::TxTranslate) return whole;
    const QPoint way = HVUtils::toPoint4({whole.dx(), whole.dy()});
    return QTransform::fromTranslate(way.x(), way.y());
}

QPointF TransformTool::currentCenter() const
{
    const QRectF rect = m_targets.receiver ? m_targets.receiver->workingRect() : QRect();
    return wholeTransform().map(corners(rect)).boundingRect().center();
}

void TransformTool::showChange()
{
    preview();
    updateScene();
}

void TransformTool::preview()
{
    const QTransform whole = wholeTransform();
    if (whole.isIdentity()) return takePreviewBack();
    if (!m_targets.receiver) return;
    m_targets.isPreviewed = true;
    emit editPending(true);
    m_targets.receiver->visualize(whole, m_viewScale < 1 ? m_targets.visibleSize
                                                         : m_targets.visualisation);
}

void TransformTool::takePreviewBack()
{
    if (!std::exchange(m_targets.isPreviewed, false)) return;
    emit editPending(false);
    if (!m_targets.receiver) return;
    m_targets.receiver->visualize({}, m_viewScale < 1 ? m_targets.visibleSize
                                                      : m_targets.visualisation);
}

/// Who has shown a preview takes it back; the next one knows nothing of it.
void TransformTool::setTransformReceiver(TransformReceiver* receiver)
{
    if (receiver != m_targets.receiver) takePreviewBack();
    TransformRoles::setTransformReceiver(receiver);
}

/// Once the whole view is in its new place.
void TransformTool::previewLater()
{
    if (!m_targets.isPreviewed || std::exchange(m_isPreviewDue, true)) return;
    QMetaObject::invokeMethod(
        this,
        [this] {
            m_isPreviewDue = false;
            if (m_targets.isPreviewed) preview();
        },
        Qt::QueuedConnection);
}

void TransformTool::scaleChanged(int percent)
{
    m_viewScale = percent / 100.0;
    previewLater();
}

void TransformTool::visibleAreaChanged(const QRect&)
{
    previewLater();
}

void TransformTool::apply()
{
    if (m_state != Prepared || m_isApplying) return;
    const QTransform whole = wholeTransform();
    m_baseTransform.reset();
    reset();
    // While the stack moves, nobody may push a step.
    if (whole.isIdentity() || !m_targets.receiver || UndoStep::isStackMoving())
        return takePreviewBack();
    const QScopedValueRollback applying(m_isApplying, true);
    const UndoMacro macro(tr("Transforming"));
    m_targets.receiver->save(whole, m_targets.vector);
    m_targets.isPreviewed = false;
    emit editPending(false);
}

// Life

void TransformTool::prepare()
{
    if (m_state != Idle) return;
    m_state = Prepared;
    createScene();
}

void TransformTool::restart()
{
    m_baseTransform.reset();
    reset();
    takePreviewBack();
    createScene();
    emit restarted();
}

void TransformTool::cancel()
{
    createScene();
    preview();
}

void TransformTool::finish()
{
    apply();
    deactivate();
    emit workDone(uuid());
}

void TransformTool::finishEdit()
{
    if (m_state != Prepared || m_isApplying || wholeTransform().isIdentity()) return;
    apply();
    restart();
}

void TransformTool::onActivate()
{
    if (!m_isChangingCanvas) prepare();
}

void TransformTool::onDeactivate()
{
    if (m_state == Idle) return;
    apply();
    m_overlay.clear();
    m_state = Idle;
    if (m_cursor) m_cursor->reset();
}

void TransformTool::enter(const TransformTargets& targets, const QTransform& baseTransform,
                          bool isHelper)
{
    m_targets = targets;
    m_baseTransform = baseTransform;
    m_state = Idle;
    prepare();
    if (isHelper) m_state = HandingOver;
}

QTransform TransformTool::leave()
{
    const QTransform whole = wholeTransform();
    if (m_state == Prepared) m_state = HandingOver;
    onDeactivate();
    m_baseTransform.reset();
    reset();
    m_targets = {};
    return whole;
}

void TransformTool::changeCanvas(const std::function<QTransform(const QRectF& canvas)>& transform)
{
    const QScopedValueRollback changing(m_isChangingCanvas, true);
    activateInStack();
    const QRect canvas = m_targets.canvas ? m_targets.canvas->workingRect() : QRect();
    if (!canvas.isEmpty()) m_targets.canvas->modifyCanvas(canvas, transform(canvas));
    deactivate();
}

// Events

QPointF TransformTool::placeOf(const PaintMouseEvent& event) const
{
    return event.overlayPos();
}

void TransformTool::mousePressEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton);
    if (!event.isAccepted()) return;
    m_isPressed = true;
    press(placeOf(event));
}

void TransformTool::mouseMovedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!m_isPressed) return;
    drag(placeOf(event));
    emit transformChanged(wholeTransform());
}

void TransformTool::mouseMoveEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_cursor && !m_isPressed) m_cursor->setCursorById(cursorAt(event.overlayPos()));
}

void TransformTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    // The tool may have begun anew while the button was down.
    event.setAccepted(event.button() == Qt::LeftButton && m_isPressed);
    if (!event.isAccepted()) return;
    release(placeOf(event));
    m_isPressed = false;
}

void TransformTool::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton &&
                      frame().containsPoint(event.overlayPos(), Qt::OddEvenFill));
    if (event.isAccepted()) finish();
}

void TransformTool::keyPressEvent(QKeyEvent& event)
{
    event.accept();
    switch (event.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return finish();
    case Qt::Key_Escape:
        return cancel();
    default:
        event.ignore();
    }
}

void TransformTool::generatedEvent(QEvent& event)
{
    event.accept();
    if (m_isApplying || m_state == Idle) return;
    switch (int(event.type())) {
    case LayerEvent::Deselected:
        apply();
        return m_overlay.clear();
    case LayerEvent::Selected:
        apply();
        return restart();
    case LayerEvent::Undone:
        return restart();
    case LayerEvent::Redone:
        // A new step of somebody else, such as another opacity, leaves the transform as it is.
        return UndoStep::isStackMoving() ? restart() : showChange();
    case LayerEvent::SelectionChanged:
        return restart();
    default:
        event.ignore();
    }
}
