#include "adjustments/ChannelDialog.h"

#include "adjustments/FilterRun.h"
#include "adjustments/ImagePreview.h"
#include "widgets/DialogOwner.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QPainter>
#include <QPushButton>

namespace {

struct ChannelEntry
{
    const char* name;
    unsigned flags;
};

constexpr ChannelEntry CHANNELS[] = {
    {QT_TRANSLATE_NOOP("ChannelDialog", "RGB"),
     Histogram::MaskRed | Histogram::MaskGreen | Histogram::MaskBlue | Histogram::DrawRed |
         Histogram::DrawGreen | Histogram::DrawBlue | Histogram::DrawBlended},
    {QT_TRANSLATE_NOOP("ChannelDialog", "Red"), Histogram::MaskRed | Histogram::DrawRed},
    {QT_TRANSLATE_NOOP("ChannelDialog", "Green"), Histogram::MaskGreen | Histogram::DrawGreen},
    {QT_TRANSLATE_NOOP("ChannelDialog", "Blue"), Histogram::MaskBlue | Histogram::DrawBlue},
    {QT_TRANSLATE_NOOP("ChannelDialog", "Alpha"), Histogram::MaskAlpha | Histogram::DrawAlpha},
};

} // namespace

ChannelDialog::ChannelDialog(const QString& title, const FilterRun& run)
    : QDialog(dialogOwner())
    , m_source(run.overview(ImagePreview::SIZE))
    , m_form(new QFormLayout(this))
    , m_preview(new ImagePreview)
    , m_channel(new QComboBox)
{
    setWindowTitle(title);
    m_histogram.initialize(run.source());
    auto* row = new QHBoxLayout;
    row->addWidget(m_preview, 0, Qt::AlignCenter);
    m_form->addRow(row);
    for (const ChannelEntry& channel : CHANNELS) m_channel->addItem(tr(channel.name));
    m_channel->setAccessibleName(tr("Channel"));
    connect(m_channel, &QComboBox::currentIndexChanged, this, [this] { reset(); });
}

void ChannelDialog::addChannelRow()
{
    m_form->addRow(tr("Channel"), m_channel);
}

void ChannelDialog::addButtons()
{
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel |
                                         QDialogButtonBox::Reset);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(buttons->button(QDialogButtonBox::Reset), &QPushButton::clicked, this,
            [this] { reset(); });
    m_form->addRow(buttons);
    m_channel->setFocus();
    reset();
}

void ChannelDialog::showPreview()
{
    m_preview->setImage(m_source.result(changed(m_source.source())));
}

unsigned ChannelDialog::channelFlags() const
{
    return CHANNELS[m_channel->currentIndex()].flags;
}

QImage ChannelDialog::histogramPicture() const
{
    QImage picture(HISTOGRAM_SIZE, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::black);
    QPainter painter(&picture);
    m_histogram.draw(&painter, picture.rect(), channelFlags());
    return picture;
}
