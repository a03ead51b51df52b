#pragma once

#include <QColor>
#include <QTransform>
#include <QWidget>

class QAction;
class QMenu;

/// A round knob of the gradient editor: one stop, dragged by the mouse, with a menu of its own.
/// Positions run from 0 to 1 over the editor; the colour's alpha follows the height.
class GradientPoint : public QWidget
{
    Q_OBJECT

public:
    /// Alpha stops have no colour to choose.
    enum TypeValue { ColorValue = 0, AlphaValue = 1 };
    /// End stops keep their x and stay.
    enum TypePoint { EndPoint = 0, InnerPoint = 1 };
    enum State { Dragged = 1, Hovered = 2 };
    enum MoveOption { MoveFree = 1, MoveFixedHorizontal = 2, MoveFixedVertical = 4 };

    static constexpr int SIZE = 18;
    static constexpr int LINE_WIDTH = 2;

    GradientPoint(TypeValue type, QWidget* parent);

    QPointF posF() const { return m_position; }
    QColor color() const { return m_color; }
    unsigned moveOption() const { return m_moveOption; }
    void setMoveOption(unsigned option);
    void setTypePoint(TypePoint type);
    void move(const QPointF& position);

public slots:
    void areaResized(QSize size);
    void setColor(QColor color);
    void chooseColor();

signals:
    void updated();
    void removeRequest();
    void moved(QPointF position);
    /// Lets the editor keep the new position off other stops, before it is taken.
    void requestPointCorrect(QPointF* newPosition, QPointF oldPosition);
    void colorChanged();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void createMenu();
    void setFixed(MoveOption bit, bool on);
    void showMoveOption();
    void setState(int state);
    void updateColor();
    void place();
    void paintKnob(QPainter* painter) const;
    QPoint limitedPoint(const QPoint& center) const;

    TypeValue m_type;
    QMenu* m_menu;
    QAction* m_deleteAction = nullptr;
    QAction* m_horizontalAction = nullptr;
    QAction* m_verticalAction = nullptr;
    unsigned m_moveOption = MoveFree;
    QPointF m_position;
    QColor m_color = Qt::white;
    QTransform m_placement;
    int m_state = 0;
};

/// From 0 … 1 to the top left corners of knobs in an area of this size.
QTransform scaleMatrix(const QSize& size);
