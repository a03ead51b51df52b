#pragma once

#include <QWidget>

class HVTitleBarButton;
class QBoxLayout;
class QSpacerItem;
class QToolButton;

/// A painted bar, 27 pixels high, that shows widgets, buttons and separators in a row. The title
/// bars of the program are of DockWidgetTitleBar.
class HVTitleBar : public QWidget
{
    Q_OBJECT

public:
    explicit HVTitleBar(QWidget* parent = nullptr);

    void addWidget(QWidget* widget);
    void addToolButton(QToolButton* button);
    void addTitleBarButton(HVTitleBarButton* button);
    void addSeparator();
    void addSpacerItem(QSpacerItem* spacer);

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QBoxLayout* m_layout;
};
