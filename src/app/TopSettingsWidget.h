#pragma once

#include <QWidget>

class QFrame;
class QHBoxLayout;
class ToolSettingsContainer;
class ToolWidgetsContainer;

/// The settings bar above the canvas: a first group of widgets, the settings button, a second
/// group. A window too narrow for all of them cuts the last ones off.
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

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void placeContent();

    QWidget* m_content;
    QList<QWidget*> m_firstGroup;
    QList<QWidget*> m_secondGroup;
    QHBoxLayout* m_layout;
    ToolSettingsContainer* m_settingsButton;
};
