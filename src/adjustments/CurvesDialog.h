#pragma once

#include "adjustments/ChannelDialog.h"

class CurvesFilterWidget;

/// Asks for the curve, in front of the histogram.
class CurvesDialog : public ChannelDialog
{
    Q_OBJECT

public:
    CurvesDialog(const QString& title, const FilterRun& run);

    QImage changed(const QImage& image) const override;

protected:
    void reset() override;

private:
    CurvesFilterWidget* m_editor;
};
