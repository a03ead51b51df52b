#include "tools/select/Selector.h"

#include "documents/UndoStack.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/LayerEvent.h"
#include "tools/PaintMouseEvent.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/select/SelectionChangedCommand.h"
#include "tools/select/SelectionToolSettings.h"
#include "widgets/ArrowKeys.h"

#include <QActionGroup>
#include <QElapsedTimer>
#include <QToolButton>

Selector::Selector(QObject* parent, SelectionToolSettings* settings)
    : Tool(parent)
    , m_settings(settings)
{
    m_pause.setSingleShot(true);
    connect(&m_pause, &QTimer::timeout, this, &Selector::showShape);
    createWidgets();
}

Selector::~Selector()
{
    for (const QPointer<QWidget>& widget : std::as_const(m_ownWidgets)) delete widget;
}

QWidget* Selector::toolSettings()
{
    return m_settings->widget();
}

QString Selector::category() const
{
    return "Selection tools";
}

void Selector::createWidgets()
{
    constexpr int ALL_MODES = 15;
    m_widgets.append({ToolWidgetFlags::ToolWidgetPage, toolSettings()});
    addSelectionModesSwicher(&m_widgets, this, m_mode.value(), ALL_MODES,
                             [this](TESelection::Mode mode) {
                                 m_mode.choose(mode);
                                 announceMode();
                             });
    auto* row = new Option(Option::Horizontal, QString(), this);
    SizeOption* position = m_settings->createPositionCopy();
    position->setParent(row);
    row->addSuboption(position);
    row->setLayoutMargins({});
    m_widgets.append({ToolWidgetFlags::SettingsBarBack, row->widget()});
    for (const auto& [flags, widget] : std::as_const(m_widgets))
        if (widget != toolSettings()) m_ownWidgets.append(widget);
}

void Selector::addSelectionModesSwicher(WidgetList* widgets, QObject* parent,
                                        TESelection::Mode current, int which,
                                        const std::function<void(TESelection::Mode)>& choose)
{
    struct Entry
    {
        TESelection::Mode mode;
        QString text;
        QString tip;
        const char* picture;
    };
    const Entry entries[] = {
        {TESelection::Replace, tr("Creation"), tr("Replace current selection"),
         "selection_replace"},
        {TESelection::Union, tr("Union"), tr("Unite with current selection"), "selection_union"},
        {TESelection::Subtraction, tr("Subtraction"), tr("Subtract from current selection"),
         "selection_subtract"},
        {TESelection::Intersection, tr("Intersection"), tr("Intersect with current selection"),
         "selection_intersect"},
    };
    auto* group = new QActionGroup(parent);
    for (const Entry& entry : entries) {
        if (!(which & entry.mode)) continue;
        QAction* action = group->addAction(HVStyleValues::pixmap(entry.picture), entry.text);
        action->setToolTip(entry.tip);
        action->setStatusTip(entry.tip);
        action->setCheckable(true);
        action->setChecked(entry.mode == current);
        connect(action, &QAction::toggled, parent, [choose, mode = entry.mode](bool on) {
            if (on) choose(mode);
        });
        auto* button = new QToolButton;
        button->setFixedSize(30, 30);
        button->setIconSize({32, 32});
        button->setDefaultAction(action);
        button->setAccessibleName(entry.text);
        widgets->append({ToolWidgetFlags::SettingsBarBack, button});
    }
}

// Actions

QAction* Selector::addMenuAction(unsigned flags, const QString& text, const QKeySequence& shortcut,
                                 void (Selector::*slot)())
{
    QAction* action = createTippedAction(text, text, this);
    action->setShortcut(shortcut);
    connectCommand(action, this, slot);
    m_actions.append({flags | ToolActionFlags::Grouped | ToolActionFlags::NeedsPicture, action});
    return action;
}

void Selector::addKeyAction(const QList<QKeySequence>& shortcuts, void (Selector::*slot)())
{
    auto* action = new QAction(this);
    action->setShortcuts(shortcuts);
    action->setEnabled(false);
    connectCommand(action, this, slot);
    m_actions.append({ToolActionFlags::ShortcutOnly, action});
    m_keyActions.append(action);
}

void Selector::createActions()
{
    constexpr unsigned edit = ToolActionFlags::EditMenu | ToolActionFlags::ContextAction;
    constexpr unsigned select = ToolActionFlags::SelectionMenu | ToolActionFlags::ContextAction;
    addMenuAction(edit, tr("Cut"), QKeySequence::Cut, &Selector::cutRequest);
    addMenuAction(edit, tr("Copy"), QKeySequence::Copy, &Selector::copyRequest);
    addMenuAction(select, tr("Select All"), QKeySequence::SelectAll, &Selector::selectAllRequest);
    addMenuAction(select, tr("Remove Selection"), Qt::CTRL | Qt::Key_D, &Selector::cancelSelection);
    addMenuAction(select, tr("Invert Selection"), Qt::CTRL | Qt::Key_I, &Selector::invertRequest);
    addMenuAction(select, tr("Reselect"), Qt::CTRL | Qt::SHIFT | Qt::Key_R,
                  &Selector::reselectRequest);
    m_actions.append({ToolActionFlags::ToolBoxButton,
                      createToolboxAction(toolName(), description(), activationShortcut())});
    addKeyAction({Qt::Key_Enter, Qt::Key_Return}, &Selector::applyRequest);
    addKeyAction({Qt::Key_Escape}, &Selector::cancelSelection);
    addKeyAction({Qt::Key_Delete, Qt::Key_Backspace}, &Selector::clearRegionRequest);
}

ActionList Selector::toolActions()
{
    // Not in the constructor: the names are those of the class that derives from this one.
    if (m_actions.isEmpty()) createActions();
    return m_actions;
}

void Selector::setup(ToolHandler* handler)
{
    handler->registerTool(uuid(), this, true);
    handler->registerEventEndPoint(uuid(), this);
    handler->keepsShift(uuid());
    announceMode();
}

void Selector::onActivate()
{
    m_drag = Drag::None;
    for (QAction* action : std::as_const(m_keyActions)) action->setEnabled(true);
    emit ready(uuid());
    announceMode();
}

void Selector::onDeactivate()
{
    m_drag = Drag::None;
    m_pause.stop();
    m_mode.letGo();
    for (QAction* action : std::as_const(m_keyActions)) action->setEnabled(false);
}

// The selection

TESelection Selector::selection() const
{
    return m_settings->currentSelection();
}

void Selector::setSelection(const TESelection& selection, int flags)
{
    emit selectionChanged(selection, flags);
}

void Selector::record(const TESelection& after, const TESelection& before, int flags,
                      const QString& label)
{
    UndoStack::instance()->stack()->push(
        new SelectionChangedCommand(this, after, before, flags, label));
}

void Selector::changeSelection(const TESelection& selection, int flags)
{
    emit aboutToChange();
    record(selection, this->selection(), flags, tr("Selection changed"));
}

void Selector::cancelSelection()
{
    emit aboutToChange();
    const TESelection before = selection();
    emit cancelRequest();
    if (before.isValid())
        record(TESelection(QPainterPath(), before.margin()), before, Reshaped,
               tr("Selection canceled"));
}

// The mouse

void Selector::mousePressEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton);
    if (!event.isAccepted()) return;
    if (m_mode.follow(event.modifiers())) announceMode();
    // Another window may have taken the last release.
    if (m_drag == Drag::None) m_before = selection();
    const bool isMoving = m_mode.value() == TESelection::Replace && m_before.contains(event.pos());
    m_drag = isMoving ? Drag::Moving : Drag::Drawing;
    m_start = isMoving ? event.pos() : event.corner();
    m_shape = QPainterPath();
    if (m_drag == Drag::Drawing) m_shape.moveTo(m_start);
}

QRectF Selector::dragged(const QPointF& start, const QPointF& point, bool isSquare)
{
    QRectF rect = QRectF(start, point).normalized();
    const double side = std::max(rect.width(), rect.height());
    if (isSquare) rect.setSize({side, side});
    return rect;
}

TESelection Selector::withShape(const QPainterPath& shape) const
{
    TESelection result = m_before;
    QPainterPath closed = shape;
    closed.closeSubpath();
    result.update(closed, m_mode.value());
    return result;
}

void Selector::mouseMovedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_drag == Drag::Moving) {
        TESelection moved = m_before;
        moved.translate(event.pos() - m_start);
        setSelection(moved, Moved);
    } else if (m_drag == Drag::Drawing && event.corner() != m_start) {
        updateShape(&m_shape, m_start, event.corner());
        m_isShapeShown = false;
        if (!m_pause.isActive()) showShape();
    }
}

void Selector::showShape()
{
    if (std::exchange(m_isShapeShown, true)) return;
    QElapsedTimer clock;
    clock.start();
    setSelection(withShape(m_shape), Reshaped);
    constexpr int UNNOTICED = 10;
    const int duration = int(clock.elapsed());
    if (duration > UNNOTICED) m_pause.start(2 * duration);
}

void Selector::mousePassedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_drag == Drag::Drawing && event.corner() != m_start)
        updateShape(&m_shape, m_start, event.corner());
}

void Selector::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton);
    if (!event.isAccepted()) return;
    const Drag drag = std::exchange(m_drag, Drag::None);
    m_pause.stop();
    if (drag == Drag::Moving) {
        TESelection moved = m_before;
        moved.translate(event.pos() - m_start);
        record(moved, m_before, Moved, tr("Selection moved"));
    } else if (drag == Drag::Drawing) {
        finishShape(event.corner());
    }
    m_shape = QPainterPath();
}

void Selector::finishShape(const QPoint& point)
{
    updateShape(&m_shape, m_start, point);
    const QString label = tr("Selection changed");
    if (!m_shape.isEmpty()) {
        record(withShape(finished(m_shape)), m_before, Reshaped, label);
    } else if (m_mode.value() == TESelection::Replace && m_before.isValid()) {
        record(TESelection(QPainterPath(), m_before.margin()), m_before, Reshaped, label);
    } else if (selection().isValid() || m_before.isValid()) {
        // A drag that came back to where it began.
        setSelection(m_before, Announced);
    }
}

void Selector::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton && selection().contains(event.pos()));
    if (event.isAccepted()) emit applyRequest();
}

// The keys

void Selector::keyPressEvent(QKeyEvent& event)
{
    if (!m_mode.isHeld() && m_mode.press(event.key())) {
        announceMode();
        event.accept();
        return;
    }
    // The view would scroll.
    event.setAccepted(!ArrowKeys::step(event).isNull() && selection().isValid());
}

void Selector::keyReleaseEvent(QKeyEvent& event)
{
    event.accept();
    if (m_mode.release(event.key())) {
        announceMode();
    } else if (!ArrowKeys::step(event).isNull()) {
        moveByKey(event);
    } else {
        event.ignore();
    }
}

/// A held key moves step by step and leaves one undo step in the end.
void Selector::moveByKey(const QKeyEvent& event)
{
    TESelection moved = selection();
    if (!moved.isValid()) return;
    if (!std::exchange(m_isKeyHeld, event.isAutoRepeat())) m_before = moved;
    moved.translate(ArrowKeys::step(event));
    if (event.isAutoRepeat()) {
        setSelection(moved, Moved);
    } else {
        record(moved, m_before, Moved, tr("Selection moved"));
    }
}

void Selector::generatedEvent(QEvent& event)
{
    event.ignore();
    if (!selection().isValid()) return;
    if (event.type() == LayerEvent::Selected) setSelection(selection(), Announced);
    if (event.type() == LayerEvent::Deselected) emit applyRequest();
}
