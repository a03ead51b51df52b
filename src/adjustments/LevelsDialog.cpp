#include "adjustments/LevelsDialog.h"

#include "adjustments/MultiSlider.h"

#include <QFormLayout>
#include <QLabel>

LevelsDialog::LevelsDialog(const QString& title, const FilterRun& run)
    : ChannelDialog(title, run)
    , m_histogram(new QLabel)
    , m_input(new MultiSlider)
    , m_output(new MultiSlider)
{
    m_histogram->setAlignment(Qt::AlignCenter);
    m_histogram->setAccessibleName(tr("Histogram"));
    m_input->setAccessibleName(tr("Input levels"));
    m_input->setToolTip(tr("What becomes black and what becomes white.\n"
                           "The middle mark: lighter to the right, darker to the left."));
    m_output->setAccessibleName(tr("Output levels"));
    m_output->setToolTip(tr("The darkest and the lightest value of the result"));
    m_output->setMiddleShown(false);
    form()->addRow(m_histogram);
    addChannelRow();
    for (MultiSlider* slider : {m_input, m_output}) {
        // Each handle stands below the histogram's column of its value.
        slider->setFixedWidth(HISTOGRAM_SIZE.width() + 2 * MultiSlider::HANDLE);
        auto* row = new QHBoxLayout;
        row->addWidget(slider, 0, Qt::AlignCenter);
        form()->addRow(row);
        connect(slider, &MultiSlider::changed, this, &LevelsDialog::showPreview);
    }
    addButtons();
}

void LevelsDialog::reset()
{
    m_input->setValues(0, 0.5, 1);
    m_output->setValues(0, 0.5, 1);
    m_histogram->setPixmap(QPixmap::fromImage(histogramPicture()));
    showPreview();
}

Histogram::LevelsConfig LevelsDialog::config() const
{
    const unsigned flags = channelFlags();
    QRgb chosen = 0;
    if (flags & Histogram::MaskRed) chosen |= 0x00ff0000;
    if (flags & Histogram::MaskGreen) chosen |= 0x0000ff00;
    if (flags & Histogram::MaskBlue) chosen |= 0x000000ff;
    if (flags & Histogram::MaskAlpha) chosen |= 0xff000000;

    Histogram::LevelsConfig config;
    const std::pair<QRgb*, double> levels[] = {{&config.inBlack, m_input->left()},
                                               {&config.inMiddle, m_input->middle()},
                                               {&config.inWhite, m_input->right()},
                                               {&config.outBlack, m_output->left()},
                                               {&config.outWhite, m_output->right()}};
    for (const auto& [level, value] : levels)
        *level = (*level & ~chosen) | (QRgb(255 * value) * 0x01010101 & chosen);
    return config;
}

QImage LevelsDialog::changed(const QImage& image) const
{
    return Histogram::levels(image, config());
}
