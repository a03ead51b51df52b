#pragma once

#include <QWidget>

class QFrame;
class QHBoxLayout;
class QToolButton;
class ToolSettingsContainer;
class ToolWidgetsContainer;

/// The settings bar above the canvas: a first group of widgets, the settings button, a second
/// group. In a window too narrow for all of them an arrow leads to the rest.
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
    void showRest();
    void reveal(QWidget* widget);
    /// How far the content can be moved to the left.
    int hiddenWidth() const;

    QWidget* m_content;
    QToolButton* m_more;
    /// The picture that it shows.
    QString m_arrow;
    /// Where the visible part of the content begins.
    int m_offset = 0;
    int m_contentWidth = 0;
    QList<QWidget*> m_firstGroup;
    QList<QWidget*> m_secondGroup;
    QHBoxLayout* m_layout;
    ToolSettingsContainer* m_settingsButton;
};
