#pragma once

#include "tools/paint/PopupButton.h"

class BrushTemplatesWidget;

/// Opens the list of brush presets.
class ButtonContainer : public PopupButton
{
    Q_OBJECT

public:
    explicit ButtonContainer(QWidget* parent);

    BrushTemplatesWidget* innerWidget() const { return m_innerWidget; }

private:
    BrushTemplatesWidget* m_innerWidget;
};
