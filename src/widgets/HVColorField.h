#pragma once

#include <QColor>
#include <QWidget>

/// A small framed field that shows a colour; a click, Space or Return lets the user choose another.
class HVColorField : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(QColor color READ color WRITE setColor)

public:
    explicit HVColorField(QWidget* parent = nullptr);

    QColor color() const { return m_color; }
    QSize sizeHint() const override;

public slots:
    void setColor(const QColor& color);

signals:
    /// The colour differs from before, whoever changed it.
    void colorChanged(const QColor& color);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void chooseColor();

    QColor m_color = Qt::black;
};
