#pragma once

#include "adjustments/FilterPreview.h"
#include "adjustments/Histogram.h"

#include <QDialog>

class FilterRun;
class ImagePreview;
class QComboBox;
class QFormLayout;

/// The dialog of an adjustment that looks at a histogram and changes all colours or one channel: a
/// preview, the choice of the channel and what derived classes put around it.
class ChannelDialog : public QDialog
{
    Q_OBJECT

public:
    static constexpr QSize HISTOGRAM_SIZE{256, 128};

    /// The image as the dialog says.
    virtual QImage changed(const QImage& image) const = 0;

protected:
    ChannelDialog(const QString& title, const FilterRun& run);

    /// The last row, to be called when all others are there. It resets the dialog.
    void addButtons();
    /// To what changes nothing; also when another channel has been chosen.
    virtual void reset() = 0;
    void showPreview();

    QFormLayout* form() const { return m_form; }
    void addChannelRow();
    /// The chosen channel as Histogram::Flags, those for its picture and its mask.
    unsigned channelFlags() const;
    QImage histogramPicture() const;

private:
    FilterPreview m_source;
    Histogram m_histogram;
    QFormLayout* m_form;
    ImagePreview* m_preview;
    QComboBox* m_channel;
};
