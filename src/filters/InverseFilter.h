#pragma once

#include "adjustments/AdjustmentTool.h"

/// "Invert Image": makes a negative of the selected layer.
class InverseFilter : public AdjustmentTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{79ad37fd-ead3-4f49-9197-cb3bd58012ab}";

    explicit InverseFilter(QObject* parent);

    QString uuid() const override { return UUID; }

protected:
    void adjust(FilterRun& run) override;
};
