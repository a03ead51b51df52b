#include "tools/view/Scale.h"

#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_transform.h"
#include "options/DiscretValueComboBoxOption.h"
#include "style/HVStyleValues.h"
#include "subsystems/ViewportGeometrySubsystem.h"
#include "tools/Command.h"
#include "tools/PaintMouseEvent.h"
#include "tools/PanelSwitch.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/view/NavigatorWidget.h"
#include "tools/view/ScaleOption.h"
#include "tools/view/ZoomSteps.h"
#include "vector/GenericRectItem.h"
#include "vector/VectorLayer.h"
#include "widgets/DefaultCursor.h"

#include <QApplication>
#include <QIcon>
#include <QWheelEvent>

using namespace HVUtils;

namespace {

constexpr int WHEEL_STEP = 120;
/// Documents up to this size need no frame in the navigator.
constexpr int TINY_DOCUMENT = 30;

int limited(int scale)
{
    return std::clamp(scale, ScaleOption::DEFAULT_MIN, ScaleOption::DEFAULT_MAX);
}

/// Up to 100 % every other step is left out: from 12 % it passes 25, 50 and 100.
int stepUp(int scale)
{
    const int next = ZoomSteps::above(scale);
    return next < 100 ? ZoomSteps::above(next) : limited(next);
}

QList<int> menuValues()
{
    QList<int> values = {ScaleOption::DEFAULT_MIN};
    while (values.last() < ScaleOption::DEFAULT_MAX) values.append(ZoomSteps::above(values.last()));
    return values;
}

/// Both corners belong to the rectangle, whichever comes first.
QRect rectBetween(const QPoint& a, const QPoint& b)
{
    return {QPoint(std::min(a.x(), b.x()), std::min(a.y(), b.y())),
            QPoint(std::max(a.x(), b.x()), std::max(a.y(), b.y()))};
}

} // namespace

Scale::Scale(QObject* parent)
    : Tool(parent)
    , m_navigatorOption(std::make_unique<ScaleOption>(QString()))
    , m_zoomValueOption(std::make_unique<ScaleIntOption>(100, QString(), nullptr))
    , m_zoomMenuOption(
          std::make_unique<DiscretValueComboBoxOption>(QString(), nullptr, QList<int>()))
    , m_zoomMenuGroup(std::make_unique<Option>())
    , m_cursor(new DefaultCursor(HVStyleValues::pixmap("open_hand_cursor"), this))
{
    m_zoomValueOption->setMiddle(ScaleOption::DEFAULT_MIDDLE);
    m_zoomValueOption->setMaximum(ScaleOption::DEFAULT_MAX);
    m_zoomValueOption->setMinimum(ScaleOption::DEFAULT_MIN);
    m_zoomMenuOption->setName("Zoom");
    m_zoomMenuOption->setDiscretValues(menuValues());
    m_zoomMenuGroup->addSuboption(m_zoomMenuOption.get());
    m_zoomModel.addItem(m_zoomValueOption.get());
    m_zoomModel.addItem(m_navigatorOption.get());
    m_zoomModel.addItem(m_zoomMenuOption.get());
    connect(m_navigatorOption.get(), &ScaleOption::changedScale, this, &Scale::setScale);
    connect(m_navigatorOption.get(), &ScaleOption::visibleRectChanged, this,
            &Scale::slotSetVisibleArea);
    connect(&m_loan, &PointerLoan::changed, this, &Scale::onLoanChanged);
    createActions();
}

Scale::~Scale() = default;

QString Scale::toolName() const
{
    return tr("Navigation");
}

QPixmap Scale::toolIcon() const
{
    return HVStyleValues::pixmap("scale_icon");
}

QString Scale::category() const
{
    return "Core tools";
}

QWidget* Scale::toolSettings()
{
    constexpr int minimumWidth = 288;
    constexpr int height = 110;
    QWidget* panel = m_navigatorOption->widget();
    panel->setMinimumWidth(minimumWidth);
    panel->setFixedHeight(height);
    return panel;
}

WidgetList Scale::toolWidgets()
{
    return {{ToolWidgetFlags::RightPanelPage, toolSettings()},
            {ToolWidgetFlags::SettingsBarBack, m_zoomValueOption->widget()},
            {ToolWidgetFlags::TitleBarItem, m_zoomMenuGroup->widget()}};
}

void Scale::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerCanvasImageListener(
        this, [this](const QImage& image) { onCanvasImageChanged(image); });
    handler->registerOption(m_navigatorOption.get());
    handler->registerEventLink(UUID, &m_loan);
    handler->registerEventEndPoint(UUID, this);
    handler->registerCursor(UUID, m_cursor);
    handler->wantVisualizeOnTop(UUID, this);
    handler->registerViewportModifier(UUID, this, true);
    handler->registerViewportListener(this);
}

void Scale::setViewportSubsystem(ViewportGeometrySubsystem* subsystem)
{
    m_viewportSubsystem = subsystem;
}

// Modes

void Scale::createActions()
{
    const QPixmap icon = HVStyleValues::pixmap("navigation_switch");
    m_actions.append(
        {ToolActionFlags::RightPanelSwitch, createPanelSwitch(tr("Navigation"), icon, true, this)});
    m_zoomAction = addMode(tr("Zoom Tool"), "zoom_icon", ZOOM_KEY, &Scale::activateZoom);
    m_handAction = addMode(tr("Hand Tool"), "hand_icon", HAND_KEY, &Scale::activateHand);
    addShortcut(CTRL_MINUS, &Scale::decZoom);
    // Plus needs Shift on many keyboards.
    addShortcut(CTRL_PLUS, &Scale::incZoom)->setShortcuts({CTRL_PLUS, CTRL_EQUAL});
    addShortcut(TEMPORALLY_HAND_KEY, &Scale::lendHand)->setAutoRepeat(false);
    addShortcut(TEMPORALLY_IN_ZOOM_KEY, &Scale::lendInZoom)->setAutoRepeat(false);
    addShortcut(TEMPORALLY_OUT_ZOOM_KEY, &Scale::lendOutZoom)->setAutoRepeat(false);
}

QAction* Scale::addMode(const QString& text, const QString& icon, const QKeySequence& key,
                        void (Scale::*slot)())
{
    const QString tip = QString("%1 (%2)").arg(text, key.toString());
    QAction* action = createTippedAction(text, tip, this);
    action->setIcon(HVStyleValues::icon(icon));
    action->setShortcut(key);
    action->setCheckable(true);
    connectCommand(action, this, slot);
    constexpr unsigned place =
        ToolActionFlags::ToolBoxButton | ToolActionFlags::EditMenu | ToolActionFlags::ShortcutOnly;
    m_actions.append({place, action});
    return action;
}

QAction* Scale::addShortcut(const QKeySequence& key, void (Scale::*slot)())
{
    auto action = new QAction(this);
    action->setShortcut(key);
    connect(action, &QAction::triggered, this, slot);
    m_actions.append({ToolActionFlags::ShortcutOnly, action});
    return action;
}

void Scale::setCursorPixmap(const QString& key)
{
    m_cursor->setPixmap(HVStyleValues::pixmap(key));
}

void Scale::showCursor()
{
    setCursorPixmap(isHand()    ? "open_hand_cursor"
                    : m_zoomOut ? "zoom_out_cursor"
                                : "zoom_in_cursor");
}

void Scale::setZoomFieldVisible(bool visible)
{
    // Until somebody has placed it, it would open a window of its own.
    QWidget* field = m_zoomValueOption->widget();
    if (field->parentWidget()) field->setVisible(visible);
}

void Scale::activateHand()
{
    choose(Hand);
}

void Scale::activateZoom()
{
    choose(Zoom);
}

void Scale::choose(Mode mode)
{
    m_chosenMode = mode;
    activate();
}

void Scale::onActivate()
{
    if (m_handAction) m_handAction->setChecked(m_chosenMode == Hand);
    if (m_zoomAction) m_zoomAction->setChecked(m_chosenMode == Zoom);
    setZoomFieldVisible(m_chosenMode == Zoom);
    showCursor();
}

void Scale::onDeactivate()
{
    if (!m_loan.isOpen()) reset();
    if (m_handAction) m_handAction->setChecked(false);
    if (m_zoomAction) m_zoomAction->setChecked(false);
}

void Scale::reset()
{
    m_frame.clear();
    m_capturedArea = QRect();
    m_zoomOut = false;
    m_pressed = false;
}

void Scale::lendHand()
{
    lend(Hand);
}

void Scale::lendInZoom()
{
    lend(Zoom);
}

void Scale::lendOutZoom()
{
    lend(ZoomOut);
}

void Scale::lend(Mode mode)
{
    // Without a picture no key's release comes here.
    if (m_documentSize.isEmpty()) return;
    if (!m_loan.isOpen()) m_lentMode = mode;
    m_loan.begin();
}

void Scale::onLoanChanged(bool isLent)
{
    reset();
    m_zoomOut = isLent && m_lentMode == ZoomOut;
    showCursor();
    emit pointerLent(isLent);
}

// The pointer and the keys, while the tool is active or has them on loan

void Scale::mousePressEvent(PaintMouseEvent& event)
{
    m_pressed = true;
    m_grabPoint = toPoint4(event.realPos());
    if (isHand()) {
        setCursorPixmap("fisted_hand_cursor");
    } else if (drawsFrame()) {
        m_captureStart = event.pos();
        if (isAtLimit()) setCursorPixmap("zoom_impossible_cursor");
    }
}

void Scale::mouseMoveEvent(PaintMouseEvent& event)
{
    const QPoint pos = toPoint4(event.realPos());
    if (!m_pressed || pos == m_grabPoint) return;
    if (isHand()) {
        if (m_viewportSubsystem) m_viewportSubsystem->moveVisibleArea(m_grabPoint - pos);
    } else if (drawsFrame()) {
        // A click may shake a little.
        if (!m_capturedArea.isValid() &&
            (pos - m_grabPoint).manhattanLength() < QApplication::startDragDistance())
            return;
        if (isAtLimit()) setCursorPixmap("zoom_impossible_cursor");
        m_capturedArea = rectBetween(m_captureStart, event.pos());
        drawCapturedRect();
    }
}

void Scale::mouseReleaseEvent(PaintMouseEvent& event)
{
    m_pressed = false;
    if (isHand()) {
        setCursorPixmap("open_hand_cursor");
    } else if (m_capturedArea.isValid()) {
        m_capturedArea = rectBetween(m_captureStart, event.pos());
        zoomToCapturedArea();
    } else {
        const bool out = event.button() == (m_zoomOut ? Qt::LeftButton : Qt::RightButton);
        zoomStep(!out, toPoint4(event.realPos()));
        if (isAtLimit()) setCursorPixmap("zoom_impossible_cursor");
    }
}

void Scale::mouseDoubleClickEvent(PaintMouseEvent&)
{
    if (isHand()) fitToVisible();
}

void Scale::wheelEvent(QWheelEvent& event)
{
    event.setAccepted(!isHand());
    if (isHand()) return;
    const QPoint delta = event.angleDelta();
    const int moved = delta.y() ? delta.y() : delta.x();
    // Touchpads send many small moves; turning back starts anew.
    if ((moved > 0) != (m_wheelDelta > 0)) m_wheelDelta = 0;
    m_wheelDelta += moved;
    for (; std::abs(m_wheelDelta) >= WHEEL_STEP;
         m_wheelDelta -= m_wheelDelta > 0 ? WHEEL_STEP : -WHEEL_STEP)
        zoomStep((m_wheelDelta > 0) != m_zoomOut, toPoint4(event.position()));
}

void Scale::keyPressEvent(QKeyEvent& event)
{
    const bool alt = !isHand() && event.key() == Qt::Key_Alt;
    event.setAccepted(alt);
    if (!alt) return;
    m_zoomOut = true;
    setCursorPixmap("zoom_out_cursor");
}

void Scale::keyReleaseEvent(QKeyEvent& event)
{
    const bool alt = !isHand() && event.key() == Qt::Key_Alt;
    event.setAccepted(alt);
    if (!alt) return;
    m_zoomOut = false;
    setCursorPixmap("zoom_in_cursor");
}

// Zoom

int Scale::scaleValue() const
{
    return m_navigatorOption->valueScale();
}

bool Scale::isAtLimit() const
{
    return scaleValue() == ScaleOption::DEFAULT_MIN || scaleValue() == ScaleOption::DEFAULT_MAX;
}

/// What lies in the middle of the view stays there.
void Scale::setScale(int scale)
{
    if (!m_viewportSubsystem) return;
    m_fitWhenShown = false;
    const int before = m_shownScale;
    const QPointF centre = QRectF(m_visibleArea).center();
    m_viewportSubsystem->setScale(scale);
    if (m_shownScale == before || m_visibleArea.isEmpty()) return;
    const QPointF half(m_visibleArea.width() / 2.0, m_visibleArea.height() / 2.0);
    moveVisibleAreaTo(toPoint4(centre * m_shownScale / before - half));
}

void Scale::incZoom()
{
    setScale(stepUp(scaleValue()));
}

void Scale::decZoom()
{
    setScale(ZoomSteps::below(scaleValue()));
}

/// One step in or out; what lies under the pointer stays there.
void Scale::zoomStep(bool in, const QPoint& canvasPos)
{
    const int oldScale = scaleValue();
    in ? incZoom() : decZoom();
    fitVisibleArea(canvasPos, oldScale);
}

void Scale::fitToVisible()
{
    if (!m_viewportSubsystem || m_documentSize.isEmpty()) return;
    // The canvas may be smaller than the room it has.
    const QSize room = m_viewportSubsystem->viewportSize().expandedTo(m_visibleArea.size());
    m_fitWhenShown = room.isEmpty();
    if (m_fitWhenShown) return;
    const double factor = std::min({double(room.width()) / m_documentSize.width(),
                                    double(room.height()) / m_documentSize.height(), 1.0});
    setScale(std::max(int(factor * 100), ScaleOption::DEFAULT_MIN));
}

void Scale::zoomToCapturedArea()
{
    const QRect area = std::exchange(m_capturedArea, {});
    m_frame.clear();
    const double factor = std::max(double(m_visibleArea.width()) / area.width(),
                                   double(m_visibleArea.height()) / area.height());
    setScale(int(std::clamp(100 * factor, double(ScaleOption::DEFAULT_MIN),
                            double(ScaleOption::DEFAULT_MAX))));
    fitVisibleArea(area);
}

void Scale::fitVisibleArea(const QPoint& pos, int oldScale)
{
    const double factor = double(scaleValue()) / oldScale;
    if (factor == 1.0 || !m_viewportSubsystem) return;
    moveVisibleAreaTo(toPoint4(QPointF(pos) * factor) - m_viewportSubsystem->mousePosInViewport());
}

void Scale::fitVisibleArea(const QRect& area)
{
    const QPoint centre((area.left() + area.right()) / 2, (area.top() + area.bottom()) / 2);
    QRect visible = m_visibleArea;
    visible.moveCenter(toPoint4(QPointF(centre) * scaleValue() / 100));
    moveVisibleAreaTo(visible.topLeft());
}

/// Never asks for a place that the canvas cannot scroll to: every listener would believe it.
void Scale::moveVisibleAreaTo(const QPoint& topLeft)
{
    if (!m_viewportSubsystem) return;
    const QSize hidden = canvasSize().expandedTo(m_visibleArea.size()) - m_visibleArea.size();
    m_viewportSubsystem->setVisibleArea({QPoint(std::clamp(topLeft.x(), 0, hidden.width()),
                                                std::clamp(topLeft.y(), 0, hidden.height())),
                                         m_visibleArea.size()});
}

QSize Scale::canvasSize() const
{
    return {roundHalfUp(m_documentSize.width() * scaleValue() / 100.0),
            roundHalfUp(m_documentSize.height() * scaleValue() / 100.0)};
}

// The frame that is dragged in zoom mode

void Scale::drawCapturedRect()
{
    auto* frame = new GenericRectItem(m_capturedArea);
    VectorLayer overlay;
    overlay.addGenericItem(frame);
    m_frame.show(overlay.serealize(0), frame->boundingRect().toAlignedRect());
}

// The navigator

void Scale::onCanvasImageChanged(const QImage& image)
{
    // Only the thumbnail is kept: whoever keeps the picture makes the next stroke copy all of it.
    const QSize size = thumbnailSize() * qApp->devicePixelRatio();
    if (image.isNull() || size.isEmpty()) return;
    // The chain is updated more often than the picture changes.
    if (std::exchange(m_pictureKey, image.cacheKey()) == image.cacheKey()) return;
    m_navigatorOption->setImage(HVUtils::thumbnail(image, size));
}

QSize Scale::thumbnailSize() const
{
    const double ratio = m_navigatorOption->ratioForPreview();
    return {roundHalfUp(m_documentSize.width() * ratio),
            roundHalfUp(m_documentSize.height() * ratio)};
}

void Scale::scaleChanged(int scale)
{
    m_shownScale = scale;
    m_navigatorOption->setValueScale(scale);
    showVisibleArea();
}

void Scale::sizeChanged(const QSize& size)
{
    m_documentSize = size;
    if (size.isEmpty()) m_loan.end();
    const int longest = std::max(size.width(), size.height());
    m_navigatorOption->setRatioForPreview(
        std::min(1.0, double(NavigatorWidget::DEFAULT_SIZE) / std::max(longest, 1)));
    m_navigatorOption->resize(thumbnailSize());
    // The navigator keeps its size, but not the picture of a closed document.
    if (size.isEmpty()) m_navigatorOption->setImage({});
    if (longest <= TINY_DOCUMENT) m_navigatorOption->setVisibleNavigationRect(false);
    slotSetVisibleArea(m_navigatorOption->navigationRectDeserialized());
}

void Scale::visibleAreaChanged(const QRect& rect)
{
    m_visibleArea = rect;
    showVisibleArea();
    if (m_fitWhenShown && !rect.isEmpty()) fitToVisible();
}

void Scale::showVisibleArea()
{
    if (m_visibleArea.size() == canvasSize()) {
        // All of it: the navigator then draws no frame.
        m_navigatorOption->setNavigationRect(QRectF(QPointF(0, 0), thumbnailSize()));
        return;
    }
    const double ratio = m_navigatorOption->ratioForPreview() / (scaleValue() / 100.0);
    m_navigatorOption->setNavigationRect(m_visibleArea * ratio);
}

void Scale::slotSetVisibleArea(QRectF visibleArea)
{
    if (!m_viewportSubsystem) return;
    const double ratio = scaleValue() / 100.0 / m_navigatorOption->ratioForPreview();
    m_viewportSubsystem->setVisibleArea(toRect4(visibleArea * ratio));
}
