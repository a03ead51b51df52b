#pragma once

#include <QPushButton>

/// A button with a help symbol. Its pictures (":/images/title_bar_help.png" and the three grounds
/// ":/images/title_bar_button_....png") come from whoever uses it. The program's title
/// bars have HVTitleBarButton.
class HVHelpButton : public QPushButton
{
    Q_OBJECT

public:
    explicit HVHelpButton(QWidget* parent = nullptr);

    QSize sizeHint() const override;

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};
