#include "adjustments/CurvesDialog.h"

#include "adjustments/CurvesFilterWidget.h"

#include <QFormLayout>

CurvesDialog::CurvesDialog(const QString& title, const FilterRun& run)
    : ChannelDialog(title, run)
    , m_editor(new CurvesFilterWidget)
{
    addChannelRow();
    form()->addRow(m_editor);
    connect(m_editor, &CurvesFilterWidget::changed, this, &CurvesDialog::showPreview);
    addButtons();
}

void CurvesDialog::reset()
{
    m_editor->initialize(histogramPicture());
    showPreview();
}

QImage CurvesDialog::changed(const QImage& image) const
{
    return Histogram::curves(image, {channelFlags(), m_editor->curve()});
}
