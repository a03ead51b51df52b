#include "adjustments/ColorControllerSettings.h"

#include "adjustments/ColorSlider.h"
#include "adjustments/ColorSpinBox.h"
#include "adjustments/ImagePreview.h"
#include "widgets/DialogOwner.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

ColorControllerSettings::ColorControllerSettings(const QString& title, const QList<Row>& rows,
                                                 const FilterPreview& preview, const Change& change)
    : QDialog(dialogOwner())
    , m_source(preview)
    , m_change(change)
    , m_preview(new ImagePreview)
    , m_reset(new QPushButton(tr("Reset")))
    , m_adds(new QCheckBox(tr("Switch Factor")))
{
    setWindowTitle(title);
    m_reset->setObjectName("reset");
    m_reset->setAutoDefault(false);
    auto* switches = new QHBoxLayout;
    switches->addStretch();
    switches->addWidget(m_reset);
    switches->addWidget(m_adds);
    auto* grid = new QGridLayout;
    for (const Row& row : rows) addRow(grid, row);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_preview, 0, Qt::AlignCenter);
    layout->addLayout(switches);
    layout->addLayout(grid);
    layout->addWidget(buttons);

    // Factors are there, but nobody is offered them.
    m_adds->hide();
    m_adds->setChecked(true);
    m_numbers.first()->setFocus();
    showPreview();
}

void ColorControllerSettings::addRow(QGridLayout* grid, const Row& row)
{
    auto* slider = new ColorSlider(Filters::Multiply);
    slider->setObjectName(row.objectName + "Slider");
    slider->setAccessibleName(tr("%1 slider").arg(row.label));
    auto* number = new ColorSpinBox(Filters::Multiply);
    number->setObjectName(row.objectName + "SpinBox");
    number->setAccessibleName(row.label);
    const int line = int(m_numbers.size());
    grid->addWidget(new QLabel(row.label), line, 0);
    grid->addWidget(slider, line, 1);
    grid->addWidget(number, line, 2);
    m_numbers.append(number);

    connect(slider, &ColorSlider::scaleValueChanged, number, &QDoubleSpinBox::setValue);
    connect(number, &QDoubleSpinBox::valueChanged, slider, &ColorSlider::setValueDouble);
    connect(number, &QDoubleSpinBox::valueChanged, this, &ColorControllerSettings::showPreview);
    connect(m_adds, &QCheckBox::toggled, slider, &ColorSlider::setTypeFactor);
    connect(m_adds, &QCheckBox::toggled, number, &ColorSpinBox::setTypeFactor);
    connect(m_reset, &QPushButton::clicked, slider, &ColorSlider::setDefaultValues);
    connect(m_reset, &QPushButton::clicked, number, &ColorSpinBox::setDefaultValues);
}

void ColorControllerSettings::setResetTip(const QString& tip)
{
    m_reset->setToolTip(tip);
    m_reset->setStatusTip(tip);
}

QImage ColorControllerSettings::changed(const QImage& image) const
{
    QList<double> values;
    for (const ColorSpinBox* number : m_numbers) values.append(number->value());
    return m_change(image, values, m_adds->isChecked() ? Filters::Add : Filters::Multiply);
}

void ColorControllerSettings::showPreview()
{
    m_preview->setImage(m_source.result(changed(m_source.source())));
}
