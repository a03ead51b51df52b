#pragma once

#include <QWidget>

#include <array>

/// A track with two or three handles, from 0 to 1. The one in the middle keeps its place between
/// the others when they are moved, also when one is dragged past the other. The Tab key stops at
/// each handle, and the arrow keys move it.
class MultiSlider : public QWidget
{
    Q_OBJECT

public:
    /// How far a handle reaches to each side: the track begins and ends so far from the edges.
    static constexpr int HANDLE = 6;

    explicit MultiSlider(QWidget* parent = nullptr);

    double left() const { return m_values[Left]; }
    double middle() const { return m_values[Middle]; }
    double right() const { return m_values[Right]; }
    /// Without a signal.
    void setValues(double left, double middle, double right);
    void setMiddleShown(bool shown);

signals:
    void changed();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;

private:
    enum Handle { Left, Middle, Right };

    double positionToValue(const QPoint& pos) const;
    Handle itemByValue(double value) const;
    /// Gives the keys another handle.
    void choose(Handle handle);
    void moveCurrent(double value);
    /// Moves a handle as far as its neighbours let it.
    void moveHandle(Handle handle, double value);
    void carryMiddle(Handle outer, double value);

    std::array<double, 3> m_values{0, 0, 1};
    bool m_isMiddleShown = true;
    /// What the mouse has taken last, or the Tab key.
    Handle m_current = Left;
};
