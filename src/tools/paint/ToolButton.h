#pragma once

#include "tools/paint/PopupButton.h"

class BrushSettings;

/// Opens a brush's settings panel.
class ToolButton : public PopupButton
{
    Q_OBJECT

public:
    explicit ToolButton(QWidget* parent);

    BrushSettings* panel() const { return m_panel; }

private:
    BrushSettings* m_panel;
};
