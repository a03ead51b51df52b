#pragma once

#include "options/LineStyleOption.h"
#include "options/RefinedCurveOption.h"
#include "options/SizeOption.h"
#include "options/editors/GradientOption.h"
#include "options/editors/GradientStylesOption.h"
#include "options/editors/TexturesOption.h"
#include "tools/guides/PositioningOption.h"
#include "tools/text/TextOption.h"
#include "tools/view/ScaleOption.h"

/// Every tool option in panels, as tools show them.
class OptionsPage : public QWidget
{
public:
    OptionsPage();

private:
    ScaleOption m_scale{"Navigator"};
    LineStyleOption m_line{"Line"};
    RefinedCurveOption m_refinement{Option::Form};
    SizeOption m_size{"Size"};
    TextOption m_text{QFont(), "Text"};
    Option m_gradientPanel;
    GradientOption m_gradient{GradientPoint::ColorValue, "Gradient"};
    GradientStylesOption m_styles{"Styles"};
    TexturesOption m_textures{"Textures"};
    PositioningOption m_positioning{"Positioning"};
};
