#include "tools/view/ColorPicker.h"

#include "style/HVStyleValues.h"
#include "tools/ToolHandler.h"
#include "tools/view/PickerCursorBuilder.h"
#include "tools/view/ToolGlobalSettings.h"

ColorPicker::ColorPicker(QObject* parent)
    : Tool(parent)
    , m_pickerCursor(std::make_unique<PickerCursorBuilder>())
{
    createToolboxAction(tr("Color picker"), tr("Color Picker"), ACTIVATE_SHORTCUT,
                        &Tool::activateInStack);
}

ColorPicker::~ColorPicker()
{
    if (m_picker) cancel();
}

QString ColorPicker::toolName() const
{
    return tr("Color Picker");
}

QPixmap ColorPicker::toolIcon() const
{
    return HVStyleValues::pixmap("color_picker_icon");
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

void ColorPicker::onActivate()
{
    if (m_picker) return;
    m_picker = new FullPicker;
    m_picker->showFullScreen();
    m_pickerCursor->setPixmap(HVStyleValues::pixmap("colorPicker_cursor"));
    m_picker->setCursor(m_pickerCursor->makeCursor(1.0));
    connect(m_picker, &FullPicker::picked, this, &ColorPicker::pickedColor);
    connect(m_picker, &FullPicker::canceled, this, &ColorPicker::cancel);
    m_picker->setMouseTracking(true);
    m_picker->activateWindow();
    m_picker->setFocus(Qt::OtherFocusReason);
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
