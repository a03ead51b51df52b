#pragma once

#include "adjustments/ChannelDialog.h"

class MultiSlider;
class QLabel;

/// Asks which values become black, medium and white, and how dark and light the result may be.
class LevelsDialog : public ChannelDialog
{
    Q_OBJECT

public:
    LevelsDialog(const QString& title, const FilterRun& run);

    QImage changed(const QImage& image) const override;

protected:
    void reset() override;

private:
    Histogram::LevelsConfig config() const;

    QLabel* m_histogram;
    MultiSlider* m_input;
    MultiSlider* m_output;
};
