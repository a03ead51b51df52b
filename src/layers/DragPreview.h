#pragma once

#include <QPixmap>
#include <QWidget>

/// The picture of a row that follows the pointer while the row is dragged.
class DragPreview : public QWidget
{
    Q_OBJECT

public:
    explicit DragPreview(QWidget* parent);

    void setPixmap(const QPixmap& pixmap);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPixmap m_pixmap;
};
