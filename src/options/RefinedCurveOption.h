#pragma once

#include "hv_utils/RefinedCurveOptionConfig.h"
#include "options/BoolOption.h"
#include "options/IntOption.h"

/// How free-hand paths are refined: "Smoothing" and "Optimization".
class RefinedCurveOption : public Option, public ModelItem<RefinedCurveOptionConfig>
{
    Q_OBJECT

public:
    explicit RefinedCurveOption(Layout layout, Option* parent = nullptr);

    /// The level is the optimization divided by its range: 0.125 to 1.125.
    RefinedCurveOptionConfig config() const;

    void updateItem(const RefinedCurveOptionConfig& config) override;

signals:
    void changed(const RefinedCurveOptionConfig& config);

private:
    void updateConfig();

    BoolOption* m_smoothing;
    IntOption* m_optimization;
    bool m_showing = false;
};
