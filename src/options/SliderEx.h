#pragma once

#include <QSlider>

/// A slider whose centre is a value of its own: its left half runs from the minimum to the middle,
/// its right half from there to the maximum, so that a small common range and a long tail share it.
class SliderEx : public QSlider
{
    Q_OBJECT
    /// The real one: the range of the slider itself changes with its value.
    Q_PROPERTY(int minimum READ minimum)

public:
    explicit SliderEx(QWidget* parent = nullptr);

    int minimum() const { return m_minimum; }
    int maximum() const { return m_maximum; }
    int middle() const { return m_middle; }
    void setLimits(int minimum, int middle, int maximum);

public slots:
    /// Moves the slider without a signal.
    void setCustomValue(int value);

signals:
    void beginChange();
    void endChange();
    /// True from the press to the release: the value is still on its way.
    void blockOutSignals(bool block);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void setValuePrivate(int value);
    void updateRange();
    void finishDrag();

    int m_minimum = 0;
    int m_maximum = 2;
    int m_middle = 1;
    bool m_upperHalf = false;
    bool m_dragging = false;
};
