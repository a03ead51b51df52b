#pragma once

#include <QWidget>

class QFrame;
class QHBoxLayout;
class ToolSettingsContainer;
class ToolWidgetsContainer;

/// The settings bar above the canvas: a first group of widgets, the settings button, a second
/// group.
class TopSettingsWidget : public QWidget
{
    Q_OBJECT

public:
    enum Position { BeforeButton = 1, BehindButton = 2 };

    explicit TopSettingsWidget(QWidget* parent = nullptr);

    void addWidget(QWidget* widget, Position position);
    QFrame* addSeparator(Position position);
    void rebuildLayout();
    /// The pages that the settings button shows.
    ToolWidgetsContainer* settingsContainer() const;

private:
    QList<QWidget*> m_firstGroup;
    QList<QWidget*> m_secondGroup;
    QHBoxLayout* m_layout;
    ToolSettingsContainer* m_settingsButton;
};
