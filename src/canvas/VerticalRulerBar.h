#pragma once

#include "canvas/RulerBar.h"

class VerticalRulerBar : public RulerBar
{
    Q_OBJECT

public:
    explicit VerticalRulerBar(QWidget* parent = nullptr)
        : RulerBar(Qt::Vertical, parent)
    {
    }
};
