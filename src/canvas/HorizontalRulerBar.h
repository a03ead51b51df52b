#pragma once

#include "canvas/RulerBar.h"

class HorizontalRulerBar : public RulerBar
{
    Q_OBJECT

public:
    using RulerBar::RulerBar;
};
