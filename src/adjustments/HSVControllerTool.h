#pragma once

#include "adjustments/AdjustmentTool.h"

/// "Hue/Saturation...": how colourful, how bright and how rich in contrast a layer is.
class HSVControllerTool : public AdjustmentTool
{
    Q_OBJECT

public:
    /// Its last group has a digit too many.
    static inline const QString UUID = "{34563cfa-6734-56d3-870e-15e184cf374cd}";

    explicit HSVControllerTool(QObject* parent);

    QString uuid() const override { return UUID; }

protected:
    void adjust(FilterRun& run) override;
};
