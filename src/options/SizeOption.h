#pragma once

#include "options/Model.h"
#include "options/Option.h"
#include "options/SizeOptionConfig.h"

class QCheckBox;
class QLabel;
class QSpinBox;

/// A width and a height. With "keep ratio" on, both change in proportion.
class SizeOption : public Option, public ModelItem<SizeOptionConfig>
{
    Q_OBJECT

public:
    explicit SizeOption(QObject* parent = nullptr);
    explicit SizeOption(const QString& name, QObject* parent = nullptr);
    ~SizeOption() override;

    QSize value() const { return m_config.value; }
    void setValue(const QSize& value);
    void setMinimum(const QSize& minimum);
    void setMaximim(const QSize& maximum);
    void setSync(SizeOptionSyncPolicy policy);
    /// As setSync(), and shows the check box for it unless the policy is SyncHidden.
    void setSyncPolicy(SizeOptionSyncPolicy policy);
    /// An empty text hides the label.
    void setLabels(const QString& widthLabel, const QString& heightLabel);
    void setWidthSuffix(const QString& suffix);
    void setHeightSuffix(const QString& suffix);
    /// A new option of the same kind and content that the caller owns.
    SizeOption* duplicate() const;

    QWidget* widget() const override { return m_panel; }
    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;
    void updateItem(const SizeOptionConfig& config) override { setConfig(config); }

public slots:
    void setConfig(const SizeOptionConfig& config);
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void changed(const SizeOptionConfig& config);

private:
    void createPanel();
    void showConfig(const SizeOptionConfig& before);
    void onWidthChanged(int width);
    void onHeightChanged(int height);

    QPointer<ToolWidget> m_panel;
    QLabel* m_widthLabel = nullptr;
    QLabel* m_heightLabel = nullptr;
    QSpinBox* m_width = nullptr;
    QSpinBox* m_height = nullptr;
    QCheckBox* m_syncBox = nullptr;
    SizeOptionConfig m_config;
    /// Has the proportions that are kept: many small steps would lose them by rounding.
    QSize m_ratio;
    bool m_showing = false;
};
