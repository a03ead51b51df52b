#pragma once

#include "canvas/RulerBar.h"

class VerticalRulerBar : public RulerBar
{
    Q_OBJECT

public:
    using RulerBar::RulerBar;
};
