/*
 * Edits the shape of the current layer on a copy, m_overlay, and writes it back in finished steps.
 * load() reads the copy from the canvas, mouse events and menu actions change it, display() shows
 * it through m_preview, and commit() stores it if drawing() differs from m_committed. The layer
 * answers through generatedEvent(): a Redone during commitVector() confirms the commit, while one
 * at another time makes the tool load again. m_vectorEditMode chooses between editing points and
 * adding a polyline, and has to be set before load() runs.
 */
#include "tools/shapes/ArrowTool.h"

#include "documents/OpenDocuments.h"
#include "documents/TEDocument.h"
#include "documents/UndoSettings.h"
#include "hv_utils/hvu_stream.h"
#include "options/ComboBoxOption.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/LayerEvent.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/VectorInteractor.h"
#include "tools/VectorPaintChain.h"
#include "tools/shapes/ArrowToolSettings.h"
#include "tools/shapes/ArrowToolTopSettings.h"
#include "vector/Shape.h"
#include "vector/TransformItem.h"

#include <QAction>
#include <QDebug>
#include <QMenu>
#include <QPainter>

namespace {

/// How far from the pointer a point is hit, and the shape makes itself known.
constexpr double POINT_REACH = 5;
constexpr double HOVER_REACH = 10;

/// Marks a point that belongs to no curve, which the shape's bytes do not hold.
QByteArray overlayOfPoint(const QPointF& position)
{
    QPixmap mark(6, 6);
    mark.fill(Qt::gray);
    QPainter painter(&mark);
    painter.fillRect(1, 1, 4, 4, Qt::white);
    painter.fillRect(2, 2, 2, 2, Qt::black);
    painter.end();

    VectorLayer overlay;
    auto* item = new TransformItem(mark, TransformItem::OwnSize);
    item->setPos(position);
    overlay.addGenericItem(item);
    return overlay.serealize();
}

/// The one that the current layer itself holds.
const VectorLayer* storedOverlay()
{
    // The result serves only to tell layers apart: onPolylineMode() keeps the pointer and load()
    // compares it, without reading through it.
    const TEDocument* document = UndoSettings::layerManager()->currentDocument();
    return document ? document->selectedLayer().vectorLayer() : nullptr;
}

} // namespace

ArrowTool::ArrowTool(QObject* parent)
    : CanvasTool(parent)
    , m_overlay(this)
    , m_settings(new ArrowToolSettings(nullptr))
    , m_topSettings(new ArrowToolTopSettings(nullptr))
{
    constexpr unsigned context = ToolActionFlags::ContextAction;
    // It has no slot of its own: setVectorInteractor() gives it a menu, and onChooseTool() handles
    // the choice made there.
    m_applyAction = addAction(context, tr("Apply Tool"), nullptr);
    addAction(context, tr("Remove Selected Curve"), &ArrowTool::onRemoveSelectedCurve);
    addAction(context, tr("Remove Selected Point"), &ArrowTool::onRemovePoint);
    addAction(context, tr("Join Points"), &ArrowTool::onJoinPoints);
    addAction(context, tr("Make Straight Line"), &ArrowTool::onHidePoints);
    addAction(context, tr("Make Curve"), &ArrowTool::onShowPoints);
    m_polylineAction =
        addModeAction(tr("Polyline"), HVStyleValues::pixmap("vector_controls_add_icon"),
                      &ArrowTool::onPolylineMode);
    m_arrowAction = addModeAction(toolName(), toolIcon(), &ArrowTool::onVectorEditMode);

    m_receiver.addItem(m_settings->tools());
    m_receiver.addItem(m_topSettings->tools());
    connect(m_settings, &ArrowToolSettings::applyPath, this, &ArrowTool::applyTool);
    connect(m_topSettings, &ArrowToolTopSettings::applyPath, this, &ArrowTool::applyTool);
    connect(m_topSettings, &ArrowToolTopSettings::useSelectChanged, &m_overlay,
            &VectorLayer::setSelectMode);
    // Changes that the overlay reports by itself are stored at once; commit() ignores those that
    // leave the drawing as it was.
    connect(&m_overlay, &VectorLayer::shapeUpdated, this, &ArrowTool::commit);
}

ArrowTool::~ArrowTool()
{
    // Both were made without a parent, so the tool deletes them itself.
    delete m_settings;
    delete m_topSettings;
}

QAction* ArrowTool::addAction(unsigned int flags, const QString& text, Slot slot)
{
    auto* action = new QAction(text, this);
    if (slot) connectCommand(action, this, slot);
    m_toolActions.append({flags, action});
    return action;
}

QAction* ArrowTool::addModeAction(const QString& text, const QPixmap& icon, Slot slot)
{
    QAction* action = addAction(ToolActionFlags::ToolBoxButton, text, slot);
    action->setIcon(icon);
    action->setToolTip(text);
    action->setStatusTip(text);
    action->setCheckable(true);
    return action;
}

QString ArrowTool::toolName() const
{
    return "Arrow Tool";
}

QPixmap ArrowTool::toolIcon() const
{
    return HVStyleValues::pixmap("vector_pen_controls_icon");
}

QWidget* ArrowTool::toolSettings()
{
    return m_settings;
}

WidgetList ArrowTool::toolWidgets()
{
    return {{ToolWidgetFlags::ToolWidgetPage, m_settings},
            {ToolWidgetFlags::SettingsBarBack, m_topSettings}};
}

QString ArrowTool::category() const
{
    return "Shape tools";
}

void ArrowTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventEndPoint(UUID, this);
    handler->wantVector(UUID, this);
    handler->wantVisualizeOnTop(UUID, this);
    handler->registerPathSource(UUID, this);
    handler->registerCursor(UUID, &m_cursor);
    handler->registerViewportListener(this);
}

/// Points have to be hit as easily on a photo that is shown small as on an icon that is shown large,
/// where two of them may lie some pixels apart.
void ArrowTool::scaleChanged(int percent)
{
    m_scale = percent / 100.0;
    // A loaded shape holds its own reach and must be told of the new scale. Shapes loaded later
    // get theirs in load().
    if (m_overlay.hasShape()) m_overlay.shape()->setReach(reach(POINT_REACH));
}

// The copy and its display

void ArrowTool::onActivate()
{
    load();
}

void ArrowTool::onDeactivate()
{
    // This has to come first, since empty() throws away the copy that would be committed.
    finishEdit();
    empty();
}

/// In the middle of a drag: what it has moved so far counts.
void ArrowTool::finishEdit()
{
    // The flag is cleared before the commit, so a release that arrives afterwards finds no drag
    // and does nothing.
    if (std::exchange(m_pressed, false)) commit();
}

void ArrowTool::load()
{
    // A reload in the middle of a drag ends it: further moves and the release are ignored until
    // the next press.
    m_pressed = false;
    m_pressedOnShape = false;
    if (!m_vectorCanvas) return;
    QEvent activation(QEvent::WindowActivate);
    m_overlay.setFocus(Qt::OtherFocusReason);
    m_overlay.event(&activation);

    const QByteArray stored = m_vectorCanvas->topVectorTarget();
    m_overlay.deserealize(stored.isEmpty() ? emptyOverlay() : stored);
    m_overlay.createShape();
    // Undo has taken back all of the line.
    const qsizetype finished = m_finishedOn == storedOverlay() ? m_finishedCurves : 0;
    // Curves beyond `finished` belong to the line being drawn. If the mode began with 3 curves and
    // 4 are there, the line goes on; if undo leaves 3, the next click has to begin a new one. On
    // another layer `finished` is 0, so only a shape without curves starts afresh.
    if (!m_vectorEditMode && m_overlay.shape()->impl()->m_curves.size() <= finished)
        m_overlay.shape()->beginNewLine();
    m_overlay.shape()->setReach(reach(POINT_REACH));
    m_overlay.setSelectMode(m_vectorEditMode);
    m_overlay.m_shapeEditing = true;
    setMarksShown(true);
    if (m_arrowAction) m_arrowAction->setChecked(m_vectorEditMode);
    if (m_polylineAction) m_polylineAction->setChecked(!m_vectorEditMode);

    // Reading makes new points, and drawing() holds their addresses, so the state to compare with
    // must be taken anew after each load.
    m_committed = drawing();
    display();
}

void ArrowTool::empty()
{
    QEvent deactivation(QEvent::WindowDeactivate);
    m_overlay.clearFocus();
    m_overlay.event(&deactivation);
    // A display that is still queued then finds nothing due and does not bring the preview back.
    m_displayDue = false;
    m_preview.clear();
    m_overlay.deserealize(emptyOverlay());
    if (m_arrowAction) m_arrowAction->setChecked(false);
    if (m_polylineAction) m_polylineAction->setChecked(false);
}

/// Moves may come faster than a large shape can be shown: one display for each pass of the event
/// loop is enough.
void ArrowTool::scheduleDisplay()
{
    // Only the first call in a pass queues anything. If display() runs directly in the meantime,
    // it clears the flag and the queued call does nothing.
    if (std::exchange(m_displayDue, true)) return;
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (m_displayDue) display();
        },
        Qt::QueuedConnection);
}

void ArrowTool::display()
{
    m_displayDue = false;
    QByteArray bytes = m_overlay.serealize(0);
    QRect area = m_overlay.shapeBoundingRect();
    if (const te_vector::PointPtr first = firstPoint()) {
        bytes = joinedOverlays(bytes, overlayOfPoint(first->m_pos));
        // The point gets a size of one pixel because uniting with an empty rectangle would leave
        // it out of the area.
        area |= QRect(first->m_pos.toPoint(), QSize(1, 1));
    }
    // On a picture that is shown small, marks cover more of it.
    const int margin = int(std::ceil(reach(POINT_REACH)));
    // The margin is rounded up, so a reach of 2.5 adds 3 pixels on each side and no mark is cut
    // off.
    m_preview.show(bytes, area.marginsAdded({margin, margin, margin, margin}));
}

// Finds the point that a polyline's first click has set: the current point, as long as no curve
// starts or ends there. The result is null in edit mode, without a shape, or once the point has a
// curve; display() then adds no mark.
te_vector::PointPtr ArrowTool::firstPoint() const
{
    if (m_vectorEditMode || !m_overlay.hasShape()) return {};
    const QSharedPointer<te_vector::Impl> impl = m_overlay.shape()->impl();
    for (const te_vector::Curve& curve : std::as_const(impl->m_curves))
        if (curve.start() == impl->m_currentPoint || curve.end() == impl->m_currentPoint) return {};
    return impl->m_currentPoint;
}

void ArrowTool::setMarksShown(bool shown)
{
    m_overlay.setVisualisationMode(shown);
    m_overlay.setShowBasePoints(shown);
}

/// All that can be seen of the shape and which points its curves share, but not what is selected.
QByteArray ArrowTool::drawing() const
{
    QByteArray bytes;
    if (!m_overlay.hasShape()) return bytes;
    HVUtils::OutStream stream(&bytes);
    for (const te_vector::Curve& curve : std::as_const(m_overlay.shape()->impl()->m_curves)) {
        // The address tells a shared point from two that merely coincide. Joining two ends that
        // both lie at (10, 10) moves nothing, yet the bytes differ and the join is committed. Such
        // bytes are good only for comparing, not for storing.
        for (const te_vector::PointPtr& point : {curve.start(), curve.end()})
            stream << quint64(quintptr(point.data())) << point->m_pos;
        stream << curve.m_startVector << curve.m_endVector;
    }
    return bytes;
}

void ArrowTool::commit()
{
    if (!m_vectorCanvas) return;
    // A click may have changed nothing.
    const QByteArray now = drawing();
    if (now == m_committed) return;
    m_committed = now;
    // The layer must hold the shape without the marks for editing, whereas display() writes its
    // bytes with them.
    setMarksShown(false);
    const QByteArray bytes = m_overlay.serealize();
    setMarksShown(true);

    // Redone has to arrive before commitVector() returns, as it is the only sign that the layer
    // took the bytes. If it came later, this commit would count as refused and the copy would be
    // loaded again.
    m_committing = true;
    m_stored = false;
    m_vectorCanvas->commitVector(bytes, m_overlay.shapeBoundingRect());
    m_committing = false;
    // A locked layer refuses: the copy must not show what the layer does not hold.
    if (!m_stored) load();
}

void ArrowTool::generatedEvent(QEvent& event)
{
    if (event.type() == LayerEvent::StateChanged) {
        qDebug() << "Vector changed event received!";
        load();
    } else if (event.type() == LayerEvent::Deselected) {
        // Unlike onDeactivate(), this drops a drag under way instead of committing it.
        m_pressed = false;
        empty();
    } else if (event.type() == LayerEvent::Redone) {
        // The step that a commit pushes is the copy itself; a polyline's first point is only there.
        m_stored = true;
        if (!m_committing) load();
    }
}

// Mouse

bool ArrowTool::isOverShape(const PaintMouseEvent& event) const
{
    const double side = reach(HOVER_REACH);
    // With a reach of 10 and the pointer at (50, 50), the square runs from 40 to 60 both ways.
    const QRectF square(event.overlayPos() - QPointF(side, side), 2 * QSizeF(side, side));
    return m_overlay.hasShape() && m_overlay.shape()->hasItemInside(square);
}

void ArrowTool::passToShape(PaintMouseEvent event)
{
    // The event was passed by value, so the caller's keeps its own position and can still be asked
    // for overlayPos().
    event.setPosF(event.overlayPos());
    m_overlay.event(&event);
}

void ArrowTool::followPointer(const PaintMouseEvent& event)
{
    // During a drag the cursor stays as it is, even if the pointer runs ahead of the shape.
    if (!m_pressedOnShape)
        m_cursor.setState(isOverShape(event) ? ArrowCursor::OverShape : ArrowCursor::Elsewhere);
}

void ArrowTool::mousePressEvent(PaintMouseEvent& event)
{
    m_pressed = true;
    passToShape(event);
    // This is asked after the shape has had the press, so it goes by the state that the press has
    // left.
    if (isOverShape(event)) {
        m_pressedOnShape = true;
        m_cursor.setState(ArrowCursor::Moving);
    }
    scheduleDisplay();
}

/// The second press of a double click edits nothing by itself, but may begin a drag.
void ArrowTool::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    m_pressed = true;
    event.ignore();
}

void ArrowTool::mouseMovedEvent(PaintMouseEvent& event)
{
    if (!m_pressed) return;
    passToShape(event);
    scheduleDisplay();
}

// Changes only the cursor; the shape gets its moves from mouseMovedEvent().
void ArrowTool::mouseMoveEvent(PaintMouseEvent& event)
{
    followPointer(event);
}

void ArrowTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    // The right button's release opens the context menu unless somebody takes it.
    event.ignore();
    if (!m_pressed) return;
    passToShape(event);
    // If another button is still down, the drag goes on, and its release commits again.
    m_pressed = event.buttons() != Qt::NoButton;
    m_pressedOnShape = false;
    followPointer(event);
    commit();
    // commit() returns early if only the selection has changed, and that has to be shown too.
    display();
}

// Actions

void ArrowTool::edit(void (VectorLayer::*change)())
{
    (m_overlay.*change)();
    // The change may already have been committed through shapeUpdated; then the drawing is the
    // same and no second undo step follows.
    commit();
    display();
}

void ArrowTool::onRemoveSelectedCurve()
{
    edit(&VectorLayer::removeSelectedCurve);
}

void ArrowTool::onJoinPoints()
{
    edit(&VectorLayer::joinPoints);
}

void ArrowTool::onRemovePoint()
{
    edit(&VectorLayer::removeSelectedPoints);
}

void ArrowTool::onHidePoints()
{
    edit(&VectorLayer::hidePoints);
}

void ArrowTool::onShowPoints()
{
    edit(&VectorLayer::showPoints);
}

void ArrowTool::onShowHidePoints()
{
    m_controlsShown ? onShowPoints() : onHidePoints();
    m_controlsShown = !m_controlsShown;
}

void ArrowTool::onPolylineMode()
{
    // The mode is set first, so that a load() during activation already goes by it.
    m_vectorEditMode = false;
    activate();
    if (!m_overlay.hasShape()) return;
    // Curves present now count as finished. load() uses this number, together with the layer it
    // was taken on, to see whether undo has removed the whole new line.
    m_finishedCurves = m_overlay.shape()->impl()->m_curves.size();
    m_finishedOn = storedOverlay();
    m_overlay.shape()->beginNewLine();
    display();
}

void ArrowTool::onVectorEditMode()
{
    m_vectorEditMode = true;
    activate();
}

// Other tools

void ArrowTool::setVectorInteractor(VectorInteractor* interactor)
{
    // Until this has been called, applyTool() does nothing. A second call replaces the menu, but
    // does not take the earlier entries out of the two settings widgets.
    m_interactor = interactor;
    m_receiversMenu = std::make_unique<QMenu>(tr("Rasterize"));
    for (const auto& [uuid, description] : interactor->availableReceivers()) {
        m_settings->addTool(description, uuid);
        m_topSettings->addTool(description, uuid);
        m_receiversMenu->addAction(description)->setData(uuid);
    }
    connect(m_receiversMenu.get(), &QMenu::triggered, this, &ArrowTool::onChooseTool);
    m_applyAction->setMenu(m_receiversMenu.get());
}

void ArrowTool::onChooseTool(QAction* action)
{
    // The data is the uuid that setVectorInteractor() stored with the entry.
    if (action && mayStartCommand()) applyTool(action->data().toString());
}

void ArrowTool::applyTool(const QString& uuid)
{
    if (!m_interactor || !m_vectorCanvas) return;
    // The path comes from the copy, so it includes what a drag has moved but not yet committed.
    const QPainterPath path = m_overlay.currentShapePath();
    if (path.isEmpty()) return;
    m_interactor->sendPath(uuid, m_vectorCanvas, path);
    m_vectorCanvas->updateChain();
}
