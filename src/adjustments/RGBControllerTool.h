#pragma once

#include "adjustments/AdjustmentTool.h"

/// "Color Balance...": more or less of red, green, blue and alpha.
class RGBControllerTool : public AdjustmentTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{84666bdc-2862-4db9-870e-61e813c0ce2b}";

    explicit RGBControllerTool(QObject* parent);

    QString uuid() const override { return UUID; }

protected:
    void adjust(FilterRun& run) override;
};
