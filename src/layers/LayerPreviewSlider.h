#pragma once

#include <QSlider>
#include <QWheelEvent>

/// An opacity slider that says when a change by the mouse has ended. The wheel scrolls the list
/// around it.
class LayerPreviewSlider : public QSlider
{
    Q_OBJECT

public:
    explicit LayerPreviewSlider(QWidget* parent)
        : QSlider(Qt::Horizontal, parent)
    {
    }

    /// The mouse has it, so its value is still on its way.
    bool isHeld() const { return m_held; }

signals:
    void endChange();

protected:
    void mousePressEvent(QMouseEvent* event) override
    {
        m_held = true;
        QSlider::mousePressEvent(event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        QSlider::mouseReleaseEvent(event);
        m_held = false;
        emit endChange();
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }

private:
    bool m_held = false;
};
