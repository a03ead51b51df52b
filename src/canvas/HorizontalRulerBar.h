#pragma once

#include "canvas/RulerBar.h"

class HorizontalRulerBar : public RulerBar
{
    Q_OBJECT

public:
    explicit HorizontalRulerBar(QWidget* parent = nullptr)
        : RulerBar(Qt::Horizontal, parent)
    {
    }
};
