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
    if (!m_pickers.isEmpty()) cancel();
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
    if (!m_pickers.isEmpty()) return;
    m_pickerCursor->setPixmap(HVStyleValues::pixmap("colorPicker_cursor"));
    for (FullPicker* picker : FullPicker::create()) {
        m_pickers.append(picker);
        picker->setCursor(m_pickerCursor->makeCursor(1.0, picker));
        connect(picker, &FullPicker::picked, this, &ColorPicker::pickedColor);
        connect(picker, &FullPicker::canceled, this, &ColorPicker::cancel);
        picker->show();
    }
    if (m_pickers.isEmpty()) return deactivate();
    // It hears Escape wherever the pointer is, and the focus stays where it was.
    m_pickers.first()->grabKeyboard();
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
    for (FullPicker* picker : std::exchange(m_pickers, {})) {
        if (!picker) continue;
        // The next key may come before it is deleted.
        picker->releaseKeyboard();
        picker->close();
    }
    deactivate();
}
