#pragma once

#include "adjustments/AdjustmentTool.h"

/// "Curves...": a curve says what becomes of each value of a picture or of one channel.
class CurvesFilter : public AdjustmentTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "921c355b-5095-468f-a650-bc03b0b65f16";

    explicit CurvesFilter(QObject* parent);

    QString uuid() const override { return UUID; }

protected:
    void adjust(FilterRun& run) override;
};
