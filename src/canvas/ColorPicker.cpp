#include "canvas/ColorPicker.h"

#include "canvas/PickerCursorBuilder.h"
#include "canvas/ToolGlobalSettings.h"
#include "canvas/ToolHandler.h"
#include "style/HVStyleConfig.h"
#include "style/ToolActionFlags.h"

#include <QAction>
#include <QIcon>

ColorPicker::ColorPicker(QObject* parent)
    : Tool(parent)
    , m_action(new QAction(tr("Color picker")))
    , m_pickerCursor(std::make_unique<PickerCursorBuilder>())
{
    const QString tip = tr("Color Picker (%1)").arg(ACTIVATE_SHORTCUT.toString());
    m_action->setIcon(QIcon(toolIcon()));
    m_action->setToolTip(tip);
    m_action->setStatusTip(tip);
    m_action->setCheckable(true);
    m_action->setShortcut(ACTIVATE_SHORTCUT);
    connect(m_action, &QAction::triggered, this, &ColorPicker::activateInStack);
}

ColorPicker::~ColorPicker()
{
    if (m_picker) {
        closePicker();
        deactivate();
    }
    if (m_action && !m_action->parent()) delete m_action;
}

QString ColorPicker::toolName() const
{
    return tr("Color Picker");
}

QPixmap ColorPicker::toolIcon() const
{
    return HVStyleConfig::instance()->value<QPixmap>("color_picker_icon");
}

QString ColorPicker::category() const
{
    return "Color";
}

void ColorPicker::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventEndPoint(UUID, this);
}

ActionList ColorPicker::toolActions()
{
    return {{ToolActionFlags::ToolBoxButton, m_action}};
}

void ColorPicker::onActivate()
{
    if (m_action) m_action->setChecked(true);
    if (m_picker) return;
    m_picker = new FullPicker;
    m_picker->showFullScreen();
    m_pickerCursor->setPixmap(HVStyleConfig::instance()->value<QPixmap>("colorPicker_cursor"));
    m_picker->setCursor(m_pickerCursor->makeCursor(1.0));
    connect(m_picker, &FullPicker::picked, this, &ColorPicker::pickedColor);
    connect(m_picker, &FullPicker::canceled, this, &ColorPicker::cancel);
    m_picker->setMouseTracking(true);
    m_picker->activateWindow();
    m_picker->setFocus(Qt::OtherFocusReason);
}

void ColorPicker::onDeactivate()
{
    if (m_action) m_action->setChecked(false);
}

void ColorPicker::pickedColor(QColor color, ColorRole role)
{
    // Without a sample (the pointer was outside the picture) nothing was picked.
    if (m_colourPair && color.isValid()) {
        if (role == ForegroundColor) m_colourPair->setColorPen(color);
        if (role == BackgroundColor) m_colourPair->setColorBrush(color);
    }
    cancel();
}

void ColorPicker::cancel()
{
    closePicker();
    deactivate();
}

void ColorPicker::closePicker()
{
    if (!m_picker) return;
    m_picker->close();
    m_picker->deleteLater();
    m_picker = nullptr;
}
