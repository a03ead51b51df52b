#pragma once

#include <QWidget>

class ComboBoxOption;

/// The arrow tool's place in the settings bar: the same choice as on its page, in one row.
class ArrowToolTopSettings : public QWidget
{
    Q_OBJECT

public:
    explicit ArrowToolTopSettings(QWidget* parent);

    void addTool(const QString& name, const QString& uuid);
    /// The choice among them.
    ComboBoxOption* tools() const { return m_tools; }

public slots:
    void onApplyClicked();
    void toolChanged(int index);

signals:
    void applyPath(QString uuid);
    void useSelectChanged(bool select);

private:
    ComboBoxOption* m_tools;
};
