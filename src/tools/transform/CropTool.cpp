#include "tools/transform/CropTool.h"

#include "hv_utils/hvu_transform.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/VectorPaintChain.h"
#include "tools/transform/CropItem.h"

#include <QAction>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QSpinBox>

namespace {

/// How wide the handles along the edges are on screen; less on a small rectangle.
constexpr int HANDLE_SIZE = 15;

constexpr TransformCursorBuilder::CursorId CURSORS[] = {
    TransformCursorBuilder::Default,   TransformCursorBuilder::Move,
    TransformCursorBuilder::TopBottom, TransformCursorBuilder::TopRight,
    TransformCursorBuilder::LeftRight, TransformCursorBuilder::BottomRight,
    TransformCursorBuilder::TopBottom, TransformCursorBuilder::BottomLeft,
    TransformCursorBuilder::LeftRight, TransformCursorBuilder::TopLeft,
};

/// With both inside, in whatever order they come; also lines, which have no width.
QRect around(const QRect& a, const QRect& b)
{
    return {QPoint(std::min(a.left(), b.left()), std::min(a.top(), b.top())),
            QPoint(std::max(a.right(), b.right()), std::max(a.bottom(), b.bottom()))};
}

/// What stays of a rectangle while an edge or corner of it is dragged, also past there.
QRect oppositeOf(CropTool::Area area, QRect rect)
{
    using enum CropTool::Area;
    if (area == TopLeft || area == Top || area == TopRight) rect.setTop(rect.bottom());
    if (area == BottomLeft || area == Bottom || area == BottomRight) rect.setBottom(rect.top());
    if (area == TopLeft || area == Left || area == BottomLeft) rect.setLeft(rect.right());
    if (area == TopRight || area == Right || area == BottomRight) rect.setRight(rect.left());
    return rect;
}

} // namespace

CropTool::CropTool(QObject* parent)
    : Tool(parent)
    , m_positionRow(Option::Horizontal, QString(), nullptr)
    , m_sizeRow(Option::Horizontal, QString(), nullptr)
    , m_item(new CropItem)
{
    m_overlay.addGenericItem(m_item);
    createPanel();
    createActions();
}

QString CropTool::toolName() const
{
    return tr("Crop Tool");
}

QPixmap CropTool::toolIcon() const
{
    return HVStyleValues::pixmap("crop_icon");
}

void CropTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantVisualizeOnTop(UUID, this);
    handler->registerCanvasModifier(UUID, this);
    handler->registerEventEndPoint(UUID, this);
    handler->registerCursor(UUID, &m_cursor);
    handler->registerViewportListener(this);
}

void CropTool::setTopVisualisationCanvas(VectorPaintChain* canvas)
{
    m_canvas = canvas;
    m_preview.setCanvas(canvas);
}

// Panel and actions

void CropTool::createPanel()
{
    SizeOption* position = createFields(&m_panel, tr("Position"), &m_position);
    SizeOption* size = createFields(&m_panel, tr("Size"), &m_size);
    connect(position, &SizeOption::changed, this, &CropTool::onPositionOptionChanged);
    connect(size, &SizeOption::changed, this, &CropTool::onSizeOptionChanged);

    auto* buttons = new QWidget;
    auto* layout = new QHBoxLayout(buttons);
    layout->setContentsMargins(0, 0, 0, 0);
    const auto addButton = [&](const QString& text, void (CropTool::*slot)()) {
        auto* button = new QPushButton(text);
        layout->addWidget(button);
        connect(button, &QPushButton::clicked, this, slot);
    };
    addButton(tr("Apply"), &CropTool::apply);
    addButton(tr("Cancel"), &CropTool::cancel);
    m_panel.addWidget(buttons);

    createFields(&m_positionRow, QString(), &m_position);
    createFields(&m_sizeRow, QString(), &m_size);
    for (Option* row : {&m_positionRow, &m_sizeRow}) row->setLayoutMargins({5, 0, 5, 0});
}

SizeOption* CropTool::createFields(Option* row, const QString& name, Model<SizeOptionConfig>* model)
{
    const bool isPosition = model == &m_position;
    auto* fields = new SizeOption(name, this);
    fields->setLabels(isPosition ? tr("X") : tr("W"), isPosition ? tr("Y") : tr("H"));
    fields->setWidthSuffix(tr(" px"));
    fields->setHeightSuffix(tr(" px"));
    const QList<QSpinBox*> boxes = fields->widget()->findChildren<QSpinBox*>();
    boxes.first()->setAccessibleName(isPosition ? tr("Left edge") : tr("Width"));
    boxes.last()->setAccessibleName(isPosition ? tr("Top edge") : tr("Height"));
    row->addSuboption(fields);
    model->addItem(fields);
    return fields;
}

WidgetList CropTool::toolWidgets()
{
    return {{ToolWidgetFlags::ToolWidgetPage, toolSettings()},
            {ToolWidgetFlags::SettingsBarBack, m_positionRow.widget()},
            {ToolWidgetFlags::SettingsBarBack, m_sizeRow.widget()}};
}

void CropTool::createActions()
{
    m_actions.append({ToolActionFlags::ToolBoxButton,
                      createToolboxAction(toolName(), tr("Crop"), ACTIVATE_SHORTCUT)});
    const auto add = [this](const QString& text, Qt::Key key, void (CropTool::*slot)()) {
        auto* action = new QAction(text, this);
        action->setShortcut(key);
        connectCommand(action, this, slot);
        m_actions.append({ToolActionFlags::ContextAction, action});
        return action;
    };
    m_applyAction = add(tr("Apply"), Qt::Key_Enter, &CropTool::apply);
    m_cancelAction = add(tr("Cancel"), Qt::Key_Escape, &CropTool::cancel);
    setActionsEnabled(false);
}

void CropTool::setActionsEnabled(bool enabled)
{
    for (QAction* action : {m_applyAction.data(), m_cancelAction.data()})
        if (action) action->setEnabled(enabled);
}

// Life

void CropTool::onActivate()
{
    setActionsEnabled(true);
    cancel();
}

void CropTool::onDeactivate()
{
    setActionsEnabled(false);
    cancel();
}

void CropTool::apply()
{
    const QRect rect = m_cropRect;
    if (!m_mutableCanvas || rect.width() < MinimalTargetSize.width() ||
        rect.height() < MinimalTargetSize.height())
        return;
    cancel();
    m_mutableCanvas->modifyCanvas(rect, QTransform());
    deactivate();
    emit workDone(UUID);
}

void CropTool::cancel()
{
    m_dragMode = NoDrag;
    m_cropRect = QRect();
    m_outerRect = m_canvas ? m_canvas->documentRect() : QRect();
    updateModels();
    updateOverlay();
}

/// An undo step may change the document under the rectangle.
void CropTool::sizeChanged(const QSize& size)
{
    m_outerRect = QRect(QPoint(0, 0), size);
    if (m_cropRect.isValid()) setCropRect(m_cropRect);
}

// The rectangle

QRect CropTool::keepInside(const QRect& rect, const QRect& bounds)
{
    QRect kept = rect;
    const auto isColumn = [&](int x) { return x >= bounds.left() && x <= bounds.right(); };
    const auto isRow = [&](int y) { return y >= bounds.top() && y <= bounds.bottom(); };
    if (!isColumn(kept.left())) kept.moveLeft(bounds.left());
    if (!isRow(kept.top())) kept.moveTop(bounds.top());
    if (!isColumn(kept.right())) kept.moveRight(bounds.right());
    if (!isRow(kept.bottom())) kept.moveBottom(bounds.bottom());
    if (kept.width() > bounds.width()) {
        kept.setLeft(bounds.left());
        kept.setRight(bounds.right());
    }
    if (kept.height() > bounds.height()) {
        kept.setTop(bounds.top());
        kept.setBottom(bounds.bottom());
    }
    return kept;
}

void CropTool::setCropRect(const QRect& rect)
{
    if (!m_mutableCanvas || m_outerRect.isEmpty()) return;
    m_cropRect =
        keepInside({rect.topLeft(), rect.size().expandedTo(MinimalTargetSize)}, m_outerRect);
    updateModels();
    updateOverlay();
}

void CropTool::updateModels()
{
    const QScopedValueRollback updating(m_updatingModels, true);
    const QSize document = m_outerRect.size();
    const QSize size = m_cropRect.isValid() ? m_cropRect.size() : QSize(0, 0);
    const QPoint place = m_cropRect.topLeft();
    const QSize room = document - size;
    m_size.setValue({size, MinimalTargetSize, document, SyncHidden});
    m_position.setValue({{place.x(), place.y()}, {0, 0}, room, SyncHidden});
}

void CropTool::onPositionOptionChanged(const SizeOptionConfig& config)
{
    if (m_updatingModels) return;
    const QPoint place(config.value.width(), config.value.height());
    setCropRect({place, m_cropRect.isValid() ? m_cropRect.size() : MinimalTargetSize});
}

void CropTool::onSizeOptionChanged(const SizeOptionConfig& config)
{
    if (!m_updatingModels) setCropRect({m_cropRect.topLeft(), config.value});
}

void CropTool::updateOverlay()
{
    if (!m_cropRect.isValid()) {
        m_preview.clear();
        return;
    }
    m_overlay.setSceneRect(m_outerRect);
    m_item->setOuterRect(m_outerRect);
    m_item->setInnerRect(m_cropRect);
    m_preview.show(m_overlay.serealize(0), m_outerRect);
}

// Mouse and keys

CropTool::Area CropTool::area(const QRect& rect, const QPoint& point)
{
    const int size = std::min(HANDLE_SIZE, rect.width() / 4);
    const int begin = 1 - size / 2;
    const auto isAt = [&](int edge, int pos) {
        return pos >= edge + begin && pos < edge + begin + size;
    };
    const auto isAlong = [&](int first, int last, int pos) {
        return pos >= first + begin && pos <= last + begin + size;
    };
    const bool onRows = isAlong(rect.top(), rect.bottom(), point.y());
    const bool onColumns = isAlong(rect.left(), rect.right(), point.x());
    const bool left = onRows && isAt(rect.left(), point.x());
    const bool right = onRows && isAt(rect.right(), point.x());
    const bool top = onColumns && isAt(rect.top(), point.y());
    const bool bottom = onColumns && isAt(rect.bottom(), point.y());
    if (top && left) return TopLeft;
    if (top && right) return TopRight;
    if (bottom && left) return BottomLeft;
    if (bottom && right) return BottomRight;
    if (left) return Left;
    if (right) return Right;
    if (top) return Top;
    if (bottom) return Bottom;
    return rect.contains(point) ? Inside : Outside;
}

CropTool::Area CropTool::areaAt(const PaintMouseEvent& event) const
{
    if (!m_cropRect.isValid()) return Outside;
    const QTransform toScreen = QTransform::fromScale(m_viewScale, m_viewScale);
    const QPointF pos = toScreen.map(event.overlayPos());
    return area(HVUtils::onWholePixels(toScreen.mapRect(QRectF(m_cropRect))),
                {int(std::floor(pos.x())), int(std::floor(pos.y()))});
}

void CropTool::mousePressEvent(PaintMouseEvent& event)
{
    if (event.button() != Qt::LeftButton) {
        event.ignore();
        return;
    }
    event.accept();
    m_pressPoint = event.pos();
    m_pressArea = areaAt(event);
    m_dragMode = m_pressArea == Outside ? Spanning : m_pressArea == Inside ? Moving : Resizing;
    m_start = m_dragMode == Resizing ? oppositeOf(m_pressArea, m_cropRect) : event.spot();
    if (m_dragMode == Spanning) setCropRect({m_pressPoint, m_pressPoint});
}

void CropTool::drag(const PaintMouseEvent& event)
{
    if (m_dragMode == NoDrag) return;
    QRect rect = m_cropRect;
    if (m_dragMode == Moving) {
        rect.translate(event.pos() - std::exchange(m_pressPoint, event.pos()));
    } else {
        rect = around(m_start, event.spot());
        // An edge keeps its length.
        if (m_pressArea == Top || m_pressArea == Bottom) {
            rect.setLeft(m_start.left());
            rect.setRight(m_start.right());
        } else if (m_pressArea == Left || m_pressArea == Right) {
            rect.setTop(m_start.top());
            rect.setBottom(m_start.bottom());
        }
    }
    setCropRect(rect);
}

void CropTool::mouseMovedEvent(PaintMouseEvent& event)
{
    event.accept();
    drag(event);
}

void CropTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    if (event.button() != Qt::LeftButton) {
        event.ignore();
        return;
    }
    event.accept();
    if (m_dragMode == Spanning || m_dragMode == Moving) drag(event);
    m_dragMode = NoDrag;
}

void CropTool::mouseMoveEvent(PaintMouseEvent& event)
{
    if (m_dragMode == NoDrag) m_cursor.setCursorById(CURSORS[areaAt(event)]);
    event.setAccepted(event.button() == Qt::LeftButton);
}

void CropTool::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    const bool isMeant = event.buttons() != Qt::RightButton && areaAt(event) == Inside;
    event.setAccepted(isMeant);
    if (isMeant) apply();
}

void CropTool::keyPressEvent(QKeyEvent& event)
{
    const int key = event.key();
    const bool isApply = key == Qt::Key_Return || key == Qt::Key_Enter;
    event.setAccepted(isApply || key == Qt::Key_Escape);
    if (isApply) apply();
    if (key == Qt::Key_Escape) cancel();
}
