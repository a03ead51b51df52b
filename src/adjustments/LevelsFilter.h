#pragma once

#include "adjustments/AdjustmentTool.h"

/// "Levels...": spreads the values of a picture or of one channel, as its histogram suggests.
class LevelsFilter : public AdjustmentTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "c4fda249-2e29-429e-90b7-fbc1106783d3";

    explicit LevelsFilter(QObject* parent);

    QString uuid() const override { return UUID; }

protected:
    void adjust(FilterRun& run) override;
};
