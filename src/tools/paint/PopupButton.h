#pragma once

#include <QPushButton>

class PopupPanel;

/// A button of the settings bar that opens and closes a panel below itself.
class PopupButton : public QPushButton
{
    Q_OBJECT

public:
    explicit PopupButton(QWidget* parent);

    QSize sizeHint() const override;

    /// What the open button and its panel are filled and framed with.
    static QColor openColor();
    static QColor edgeColor();

protected:
    /// The panel is a child of the button.
    void setPanel(PopupPanel* panel);
    void paintEvent(QPaintEvent* event) override;

private:
    void toggle();

    PopupPanel* m_panel = nullptr;
};
