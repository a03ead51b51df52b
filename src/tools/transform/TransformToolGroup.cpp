#include "tools/transform/TransformToolGroup.h"

#include "hv_utils/hvu_transform.h"
#include "style/HVStyleValues.h"
#include "tools/LayerEvent.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/transform/DistortionTransformTool.h"
#include "tools/transform/FlipTransformTool.h"
#include "tools/transform/PerspectiveTransformTool.h"
#include "tools/transform/RotateTransformTool.h"
#include "tools/transform/ScaleTransformTool.h"

#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QSpinBox>

namespace {

const SizeOptionConfig INITIAL_SIZE{{100, 100}, {1, 1}, {10000, 10000}, SyncOn};

/// Tools that are there by their buttons only.
bool isHelper(const QString& uuid)
{
    return uuid == FlipTransformTool::UUID || uuid == RotateTransformTool::UUID;
}

/// How large a transform makes things along the document's axes; 1 is their own size.
QSizeF scaling(const QTransform& transform)
{
    return {std::hypot(transform.m11(), transform.m21()),
            std::hypot(transform.m12(), transform.m22())};
}

} // namespace

TransformToolGroup::TransformToolGroup(QObject* parent)
    : TransformRoles(parent)
    , m_row(Option::Horizontal, QString(), nullptr)
    , m_modeOption(new ComboBoxOption(tr("Mode"), this))
{
    m_actions.append(
        {ToolActionFlags::TitleBarCenter, createToolboxAction(toolName(), toolName())});
    addTool(new PerspectiveTransformTool(this));
    addTool(new ScaleTransformTool(this));
    addTool(new DistortionTransformTool(this));
    addTool(new FlipTransformTool(this));
    addTool(new RotateTransformTool(this));
    createPanel();
}

TransformToolGroup::~TransformToolGroup()
{
    // They may have a word to say to the group while they die.
    qDeleteAll(std::exchange(m_tools, {}));
}

QPixmap TransformToolGroup::toolIcon() const
{
    return HVStyleValues::pixmap("transform_icon");
}

void TransformToolGroup::addTool(TransformTool* tool)
{
    m_tools.insert(tool->uuid(), tool);
    tool->setCursorBuilder(&m_cursor);
    connect(tool, &Tool::activated, this, &TransformToolGroup::onToolActivate);
    connect(tool, &Tool::deactivated, this, &TransformToolGroup::onToolDeactivate);
    connect(tool, &Tool::workDone, this, [this] {
        if (m_currentUuid.isEmpty()) emit workDone(UUID);
    });
    connect(tool, &Tool::editPending, this, &Tool::editPending);
    connect(tool, &TransformTool::restarted, this, &TransformToolGroup::resetSize);
    connect(tool, &TransformTool::transformChanged, this, &TransformToolGroup::showSize);
}

void TransformToolGroup::createPanel()
{
    for (TransformTool* tool : std::as_const(m_tools)) {
        m_widgets += tool->toolWidgets();
        if (!isHelper(tool->uuid()))
            m_modeOption->addValue(tool->toolName(), tool->uuid(),
                                   tool->uuid() == ScaleTransformTool::UUID);
    }
    connect(m_modeOption, qOverload<int>(&ComboBoxOption::valueChangedByUser), this,
            &TransformToolGroup::onCurrentToolChanged);
    m_mode.setValue(m_modeOption->comboBox()->currentIndex());
    m_size.setValue(INITIAL_SIZE);

    for (Option* group : {&m_panel, &m_row}) {
        auto* size = new SizeOption(tr("Size"), this);
        size->setSyncPolicy(SyncOn);
        size->setLabels(tr("w"), tr("h"));
        size->setWidthSuffix("%");
        size->setHeightSuffix("%");
        const QList<QSpinBox*> boxes = size->widget()->findChildren<QSpinBox*>();
        boxes.first()->setAccessibleName(tr("Width in percent"));
        boxes.last()->setAccessibleName(tr("Height in percent"));
        m_size.addItem(size);
        m_sizeOptions.append(size);
        group->addSuboption(size);
        ComboBoxOption* mode = group == &m_panel ? m_modeOption : m_modeOption->duplicate();
        mode->setParent(this);
        m_mode.addItem(mode);
        group->addSuboption(mode);
    }
    connect(m_sizeOptions.first(), &SizeOption::changed, this, &TransformToolGroup::onScaleChanged);
    setSizeEnabled(false);
    m_row.setLayoutMargins({5, 0, 5, 0});
    m_widgets.append({ToolWidgetFlags::ToolWidgetPage, toolSettings()});
    m_widgets.append({ToolWidgetFlags::SettingsBarBack, m_row.widget()});
}

void TransformToolGroup::setup(ToolHandler* handler)
{
    TransformRoles::setup(handler);
    handler->registerOption(&m_panel);
    handler->registerCursor(UUID, &m_cursor);
    for (TransformTool* tool : std::as_const(m_tools)) handler->registerViewportListener(tool);
}

void TransformToolGroup::setSizeEnabled(bool enabled)
{
    for (SizeOption* option : std::as_const(m_sizeOptions)) option->setEnabled(enabled);
}

void TransformToolGroup::resetSize()
{
    const QScopedValueRollback resetting(m_isResettingSize, true);
    m_lastSize = INITIAL_SIZE.value;
    m_size.setValue(INITIAL_SIZE);
}

/// Perspective has no one size: the fields stay as they are.
void TransformToolGroup::showSize(const QTransform& transform)
{
    if (!transform.isAffine()) return;
    const QScopedValueRollback resetting(m_isResettingSize, true);
    SizeOptionConfig config = m_size.value();
    config.value =
        (scaling(transform) * 100).toSize().expandedTo(config.minimum).boundedTo(config.maximum);
    m_lastSize = config.value;
    m_size.setValue(config);
}

// Life

void TransformToolGroup::onActivate()
{
    setSizeEnabled(true);
    resetSize();
    m_previousUuid.clear();
    m_transform.reset();
    enter(m_modeOption->currentItemData().toString());
}

void TransformToolGroup::onDeactivate()
{
    if (TransformTool* tool = currentTool()) tool->apply();
    leave();
    m_currentUuid.clear();
    setSizeEnabled(false);
}

void TransformToolGroup::finishEdit()
{
    if (TransformTool* tool = currentTool()) tool->finishEdit();
}

void TransformToolGroup::setTransformReceiver(TransformReceiver* receiver)
{
    TransformRoles::setTransformReceiver(receiver);
    if (TransformTool* tool = currentTool()) tool->setTransformReceiver(receiver);
}

void TransformToolGroup::enter(const QString& uuid)
{
    TransformTool* tool = m_tools.value(uuid);
    if (!tool) return;
    m_currentUuid = uuid;
    const int index = m_modeOption->comboBox()->findData(uuid);
    if (index >= 0) m_mode.setValue(index);
    tool->enter(m_targets, m_transform, isHelper(uuid));
}

void TransformToolGroup::leave()
{
    TransformTool* tool = currentTool();
    if (!tool) return;
    m_targets.isPreviewed = tool->isPreviewed();
    m_transform = tool->leave();
}

void TransformToolGroup::onCurrentToolChanged(int index)
{
    if (!m_currentUuid.isEmpty()) onToolActivate(m_modeOption->itemData(index).toString());
}

void TransformToolGroup::onToolActivate(const QString& toolUuid)
{
    if (toolUuid == m_currentUuid || !m_tools.contains(toolUuid)) return;
    leave();
    m_previousUuid = m_currentUuid;
    enter(toolUuid);
}

void TransformToolGroup::onToolDeactivate(const QString& toolUuid)
{
    if (toolUuid != m_currentUuid) return;
    leave();
    const QString previous = std::exchange(m_previousUuid, QString());
    if (previous.isEmpty()) return deactivate();
    enter(previous);
}

void TransformToolGroup::onScaleChanged(const SizeOptionConfig& config)
{
    if (m_isResettingSize || !currentTool()) return;
    const QSize before = std::exchange(m_lastSize, config.value);
    const QPointF centre = currentTool()->currentCenter();
    leave();
    // The fields show whole numbers only.
    const QSizeF exact = m_transform.isAffine() ? scaling(m_transform) * 100 : QSizeF(before);
    const auto factor = [](int shown, int wanted, double now) {
        return wanted == shown ? 1.0 : wanted / now;
    };
    m_transform *= HVUtils::about(
        centre,
        QTransform::fromScale(factor(before.width(), config.value.width(), exact.width()),
                              factor(before.height(), config.value.height(), exact.height())));
    enter(m_currentUuid);
    currentTool()->showChange();
}

// Events

void TransformToolGroup::mousePressEvent(PaintMouseEvent& event)
{
    if (TransformTool* tool = currentTool()) tool->mousePressEvent(event);
}

void TransformToolGroup::mouseReleaseEvent(PaintMouseEvent& event)
{
    if (TransformTool* tool = currentTool()) tool->mouseReleaseEvent(event);
}

void TransformToolGroup::mouseMovedEvent(PaintMouseEvent& event)
{
    if (TransformTool* tool = currentTool()) tool->mouseMovedEvent(event);
}

void TransformToolGroup::mouseMoveEvent(PaintMouseEvent& event)
{
    if (TransformTool* tool = currentTool()) tool->mouseMoveEvent(event);
}

void TransformToolGroup::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    if (TransformTool* tool = currentTool()) tool->mouseDoubleClickEvent(event);
}

void TransformToolGroup::keyPressEvent(QKeyEvent& event)
{
    TransformTool* tool = currentTool();
    if (!tool) return;
    // Escape gives up what the present tool has done, and then the rest.
    if (event.key() == Qt::Key_Escape && !tool->isPending()) {
        tool->restart();
        event.accept();
    } else {
        tool->keyPressEvent(event);
        if (currentTool()) showSize(currentTool()->wholeTransform());
    }
}

void TransformToolGroup::generatedEvent(QEvent& event)
{
    TransformTool* tool = currentTool();
    if (!tool) return;
    if (event.type() == LayerEvent::Selected) {
        // Another layer is another piece of work, whichever tool was to come next.
        event.accept();
        if (tool->isApplying()) return;
        deactivate();
        emit workDone(UUID);
    } else {
        tool->generatedEvent(event);
    }
}
