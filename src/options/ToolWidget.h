#pragma once

#include <QWidget>

/// The ground of every tool's option panel: transparent, or a framed strip with the style's
/// gradient.
class ToolWidget : public QWidget
{
    Q_OBJECT

public:
    enum ViewMode : int { Transparent = 0, Framed = 1 };

    explicit ToolWidget(QWidget* parent = nullptr);

    ViewMode viewMode = Transparent;

protected:
    void paintEvent(QPaintEvent* event) override;
};
