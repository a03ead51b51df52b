#pragma once

#include "options/Model.h"
#include "options/editors/ColorPoint.h"
#include "tools/paint/BrushTip.h"
#include "tools/paint/ModelRole.h"
#include "tools/paint/PopupPanel.h"

class BrushCursor;
class GradientOption;
class ImagesOption;
class IntOption;
class QLabel;
class QPushButton;
class QVBoxLayout;

/// A brush's main values at hand, with pictures of its falloff and its tip. It shows only what a
/// tool binds; a click on a picture unfolds the choices behind it at the side.
class BrushSettings : public PopupPanel
{
    Q_OBJECT

public:
    explicit BrushSettings(QWidget* button);

    void setModel(Model<int>* model, ModelRole role);
    void setModel(Model<QList<ColorPoint>>* model, ModelRole role);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    /// A number with its caption, hidden until a tool binds it.
    struct Row
    {
        QLabel* caption;
        IntOption* option;
    };

    QPushButton* addPicture(const QString& name, QWidget* choices);
    Row addNumber(const QString& name, int minimum, int maximum, int value);
    void unfold(QWidget* choices);
    void redraw();
    void redrawFalloff();
    void redrawShape();

    QVBoxLayout* m_column;
    GradientOption* m_curve;
    ImagesOption* m_falloffShapes;
    ImagesOption* m_brushShapes;
    QWidget* m_falloffChoices;
    QWidget* m_shapeChoices;
    QPushButton* m_falloffPicture;
    QPushButton* m_shapePicture;
    Row m_size;
    Row m_opacity;
    Row m_falloff;
    Row m_angle;
    BrushCursor* m_outline;
    BrushTip m_tip;
};
