#include "options/SizeOption.h"

#include "hv_utils/hvu_rounding.h"
#include "widgets/LimitedSpinBox.h"

#include <QCheckBox>
#include <QDataStream>
#include <QHBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

/// Where a side goes when the other one has gone from `before` to `now`.
int followed(int side, int now, int before)
{
    return before > 0 ? HVUtils::roundHalfUp(double(side) * now / before) : side;
}

} // namespace

SizeOption::SizeOption(QObject* parent)
    : SizeOption(QString(), parent)
{
}

SizeOption::SizeOption(const QString& name, QObject* parent)
    : Option(name, parent)
{
    createPanel();
}

SizeOption::~SizeOption()
{
    delete m_panel;
}

void SizeOption::createPanel()
{
    m_panel = new ToolWidget;
    auto* layout = new QHBoxLayout(m_panel);
    layout->setContentsMargins(0, 0, 0, 0);
    const auto addSide = [&](QLabel*& label, QSpinBox*& box, const QString& name,
                             void (SizeOption::*slot)(int)) {
        label = new QLabel;
        label->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Preferred);
        label->hide();
        box = new LimitedSpinBox<QSpinBox>;
        box->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        box->setAccessibleName(name);
        // Half-typed numbers would drag the other side along.
        box->setKeyboardTracking(false);
        label->setBuddy(box);
        layout->addWidget(label);
        layout->addWidget(box);
        connect(box, &QSpinBox::valueChanged, this, slot);
    };
    addSide(m_widthLabel, m_width, tr("Width"), &SizeOption::onWidthChanged);
    m_syncBox = new QCheckBox;
    m_syncBox->setAccessibleName(tr("Keep ratio"));
    m_syncBox->setToolTip(tr("Keep ratio"));
    m_syncBox->hide();
    layout->addWidget(m_syncBox);
    addSide(m_heightLabel, m_height, tr("Height"), &SizeOption::onHeightChanged);
    connect(m_syncBox, &QCheckBox::clicked, this,
            [this](bool on) { setSync(on ? SyncOn : SyncOff); });
}

void SizeOption::setConfig(const SizeOptionConfig& config)
{
    if (m_showing) return;
    const SizeOptionConfig before = m_config;
    m_config = config;
    if (m_panel && m_config != before) showConfig(before);
    m_ratio = m_config.value;
    if (m_config == before) return;
    if (model()) model()->setValue(m_config, this);
    emit changed(m_config);
}

/// The spin boxes keep the size within its limits; until some are set, these are their own.
void SizeOption::showConfig(const SizeOptionConfig& before)
{
    const QScopedValueRollback showing(m_showing, true);
    if (m_config.minimum != before.minimum) {
        m_width->setMinimum(m_config.minimum.width());
        m_height->setMinimum(m_config.minimum.height());
    }
    if (m_config.maximum != before.maximum) {
        m_width->setMaximum(m_config.maximum.width());
        m_height->setMaximum(m_config.maximum.height());
    }
    m_width->setValue(m_config.value.width());
    m_height->setValue(m_config.value.height());
    m_config.value = QSize(m_width->value(), m_height->value());
    m_syncBox->setChecked(m_config.sync == SyncOn);
}

void SizeOption::onWidthChanged(int width)
{
    if (m_config.sync != SyncOn) return setValue({width, m_config.value.height()});
    const QScopedValueRollback keeping(m_ratio);
    setValue({width, followed(m_ratio.height(), width, m_ratio.width())});
}

void SizeOption::onHeightChanged(int height)
{
    if (m_config.sync != SyncOn) return setValue({m_config.value.width(), height});
    const QScopedValueRollback keeping(m_ratio);
    setValue({followed(m_ratio.width(), height, m_ratio.height()), height});
}

void SizeOption::setValue(const QSize& value)
{
    SizeOptionConfig config = m_config;
    config.value = value;
    setConfig(config);
}

void SizeOption::setMinimum(const QSize& minimum)
{
    SizeOptionConfig config = m_config;
    config.minimum = minimum;
    setConfig(config);
}

void SizeOption::setMaximim(const QSize& maximum)
{
    SizeOptionConfig config = m_config;
    config.maximum = maximum;
    setConfig(config);
}

void SizeOption::setSync(SizeOptionSyncPolicy policy)
{
    SizeOptionConfig config = m_config;
    config.sync = policy;
    setConfig(config);
}

void SizeOption::setSyncPolicy(SizeOptionSyncPolicy policy)
{
    setSync(policy);
    if (m_panel) m_syncBox->setVisible(policy != SyncHidden);
}

void SizeOption::setLabels(const QString& widthLabel, const QString& heightLabel)
{
    if (!m_panel) return;
    const auto show = [](QLabel* label, QSpinBox* box, const QString& text) {
        label->setText(text);
        label->setVisible(!text.isEmpty());
        // The fields of options below each other line up, whatever letter stands before them.
        label->ensurePolished();
        label->setMinimumWidth(label->fontMetrics().size(0, "W").width());
        if (!text.isEmpty()) box->setAccessibleName(text);
    };
    show(m_widthLabel, m_width, widthLabel);
    show(m_heightLabel, m_height, heightLabel);
}

void SizeOption::setWidthSuffix(const QString& suffix)
{
    if (m_panel) m_width->setSuffix(suffix);
}

void SizeOption::setHeightSuffix(const QString& suffix)
{
    if (m_panel) m_height->setSuffix(suffix);
}

SizeOption* SizeOption::duplicate() const
{
    auto* copy = new SizeOption(name());
    copy->setConfig(m_config);
    copy->setSyncPolicy(m_config.sync);
    if (!m_panel) return copy;
    copy->setWidthSuffix(m_width->suffix());
    copy->setHeightSuffix(m_height->suffix());
    copy->setLabels(m_widthLabel->text(), m_heightLabel->text());
    return copy;
}

void SizeOption::setEnabled(bool enabled)
{
    if (m_panel) m_panel->setEnabled(enabled);
}

void SizeOption::serialize(QDataStream* stream) const
{
    *stream << m_config.minimum << m_config.maximum << m_config.value;
}

void SizeOption::deserialize(QDataStream* stream)
{
    SizeOptionConfig config = m_config;
    *stream >> config.minimum >> config.maximum >> config.value;
    if (stream->status() == QDataStream::Ok) setConfig(config);
}
