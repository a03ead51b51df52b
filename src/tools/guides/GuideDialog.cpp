#include "tools/guides/GuideDialog.h"

#include "hv_utils/UnitsOperation.h"
#include "hv_utils/hvu_rounding.h"
#include "widgets/LimitedSpinBox.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QRadioButton>
#include <QVBoxLayout>

GuideDialog::GuideDialog(QWidget* parent)
    : QDialog(parent)
    , m_horizontal(new QRadioButton(tr("Horizontal")))
    , m_vertical(new QRadioButton(tr("Vertical")))
    , m_position(new LimitedSpinBox<QSpinBox>)
    , m_units(new QComboBox)
{
    setObjectName("GuideDialog");
    setWindowTitle(tr("New Guide"));
    m_horizontal->setObjectName("hRadioButton");
    m_vertical->setObjectName("vRadioButton");
    m_position->setObjectName("spinBox");
    m_position->setAccessibleName(tr("Position"));
    m_units->setObjectName("comboBox");
    m_units->setAccessibleName(tr("Units"));
    m_units->addItems(UnitsOperation::allUnits());
    m_units->setCurrentText("Pixels");
    m_horizontal->setChecked(true);

    auto* orientation = new QHBoxLayout;
    orientation->addWidget(m_horizontal);
    orientation->addWidget(m_vertical);
    auto* place = new QHBoxLayout;
    place->addWidget(m_position);
    place->addWidget(m_units);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(orientation);
    layout->addLayout(place);
    layout->addWidget(buttons);

    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_horizontal, &QRadioButton::toggled, this, &GuideDialog::configureSpinBoxMax);
    connect(m_units, &QComboBox::currentTextChanged, this, &GuideDialog::configureSpinBoxMax);
    m_position->setFocus();
    m_position->selectAll();
}

Qt::Orientation GuideDialog::guideOrientation() const
{
    return m_horizontal->isChecked() ? Qt::Horizontal : Qt::Vertical;
}

int GuideDialog::position() const
{
    return m_position->value();
}

QString GuideDialog::units() const
{
    return m_units->currentText();
}

int GuideDialog::positionInPixels() const
{
    return HVUtils::roundHalfUp(UnitsOperation::convertValueToPixels(position(), units(), m_dpi));
}

void GuideDialog::setDpi(int dpi)
{
    m_dpi = dpi;
    configureSpinBoxMax();
}

void GuideDialog::setMaxSpinBoxValues(int horizontalLimit, int verticalLimit)
{
    m_horizontalLimit = horizontalLimit;
    m_verticalLimit = verticalLimit;
    configureSpinBoxMax();
}

void GuideDialog::configureSpinBoxMax()
{
    const int limit = m_horizontal->isChecked() ? m_horizontalLimit : m_verticalLimit;
    m_position->setMaximum(int(UnitsOperation::convertValueFromPixels(limit, units(), m_dpi)));
}
