#pragma once

#include <QWidget>

#include <memory>

class HVGLScene;

/// Shows a scene that the mouse turns: about x and y with the left button, about x and z with the
/// right one. Where OpenGL is missing it says so.
class HVGLWidget : public QWidget
{
    Q_OBJECT

public:
    /// Takes ownership of the scene.
    explicit HVGLWidget(HVGLScene* scene, QWidget* parent = nullptr);
    ~HVGLWidget() override;

    /// In sixteenths of a degree, from 0 to a whole turn.
    int xRotation() const { return m_xRotation; }
    int yRotation() const { return m_yRotation; }
    int zRotation() const { return m_zRotation; }

    QSize sizeHint() const override { return {400, 400}; }
    QSize minimumSizeHint() const override { return {50, 50}; }

public slots:
    void setXRotation(int angle);
    void setYRotation(int angle);
    void setZRotation(int angle);

signals:
    void xRotationChanged(int angle);
    void yRotationChanged(int angle);
    void zRotationChanged(int angle);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void setRotation(int* rotation, int angle, void (HVGLWidget::*changed)(int));

    std::unique_ptr<HVGLScene> m_scene;
    QWidget* m_view;
    int m_xRotation = 0;
    int m_yRotation = 0;
    int m_zRotation = 0;
    QPoint m_lastPosition;
};
