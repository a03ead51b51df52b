#pragma once

#include <QDockWidget>

class QToolBox;

/// A dock with one collapsible page for each group of settings. The main window has none: it shows
/// the settings of tools in TopSettingsWidget and ToolSettingsContainer.
class SettingsPanel : public QDockWidget
{
    Q_OBJECT

public:
    explicit SettingsPanel(QWidget* parent = nullptr);

    void addItem(QWidget* widget, const QIcon& icon, const QString& title);

private:
    QToolBox* m_toolBox;
};
