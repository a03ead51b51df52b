#pragma once

#include <QPushButton>

/// A button of a painted title bar: a ground that follows the mouse with a symbol on top, both
/// pictures of the style table. It never takes the keyboard focus.
class HVTitleBarButton : public QPushButton
{
    Q_OBJECT

public:
    explicit HVTitleBarButton(const QString& key, QWidget* parent = nullptr);

    /// The style key of the symbol; the owner may change it and update the button.
    QString m_pixmapKey;

    QSize sizeHint() const override;

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};
