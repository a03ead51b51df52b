#pragma once

#include <QToolButton>

class SettingsWindowPopup;
class ToolWidgetsContainer;

/// The settings button. It shows the active tool's page as a popup beside it, or, once undocked, as
/// a window that stays open and follows the tool.
class ToolSettingsContainer : public QToolButton
{
    Q_OBJECT

public:
    explicit ToolSettingsContainer(QWidget* parent = nullptr);

    ToolWidgetsContainer* container() const { return m_pages; }

private slots:
    void onClick();
    void onWidgetShow(bool show);

private:
    SettingsWindowPopup* m_popup;
    ToolWidgetsContainer* m_pages;
};
