#pragma once

#include <QWidget>

/// A small panel that its button opens below itself. Button and panel are drawn as one piece.
class PopupPanel : public QWidget
{
    Q_OBJECT

public:
    explicit PopupPanel(QWidget* button);

    void setVisible(bool visible) override;

signals:
    void changeVisible(bool visible);

protected:
    void paintEvent(QPaintEvent* event) override;
};
