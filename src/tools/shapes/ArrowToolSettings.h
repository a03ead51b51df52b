#pragma once

#include "options/ToolWidget.h"

class ComboBoxOption;

/// The arrow tool's page of settings: hands the shape's outline to another tool.
class ArrowToolSettings : public ToolWidget
{
    Q_OBJECT

public:
    explicit ArrowToolSettings(QWidget* parent);

    void addTool(const QString& name, const QString& uuid);
    /// The choice among them.
    ComboBoxOption* tools() const { return m_tools; }

public slots:
    void onApply();
    void toolChanged(int index);

signals:
    void applyPath(QString uuid);

private:
    ComboBoxOption* m_tools;
};
