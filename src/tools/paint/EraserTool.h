#pragma once

#include "tools/paint/BaseBrushTool.h"

/// Takes pixels away as the brush would paint them.
class EraserTool : public BaseBrushTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{cf99a5e4-b2db-4719-8383-6e9cb516f8ba}";

    explicit EraserTool(QObject* parent);

    QString uuid() const override { return UUID; }

protected:
    StrokePaint paint(PaintChain*) const override { return {.kind = StrokePaint::Nothing}; }
};
