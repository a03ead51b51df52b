#pragma once

#include "adjustments/AdjustmentTool.h"

/// "To Grayscale": turns the colours of the selected layer into greys of the same brightness.
class MonochromeFilter : public AdjustmentTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{1fabb0cd-3a1d-0000-9e07-26ccc4be40b1}";

    explicit MonochromeFilter(QObject* parent);

    QString uuid() const override { return UUID; }

    /// Transparency stays.
    static QImage convertImage(const QImage& image);

protected:
    void adjust(FilterRun& run) override;
};
