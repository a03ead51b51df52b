#include "tools/paint/ToolButton.h"

#include "tools/paint/BrushSettings.h"

ToolButton::ToolButton(QWidget* parent)
    : PopupButton(parent)
    , m_panel(new BrushSettings(this))
{
    setPanel(m_panel);
}
