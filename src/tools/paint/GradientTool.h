#pragma once

#include "options/IntOption.h"
#include "options/editors/GradientOption.h"
#include "options/editors/GradientStylesOption.h"
#include "options/editors/PopupImages.h"
#include "tools/OverlayPreview.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/VisibleSizeVisualiser.h"
#include "tools/VisualiserOnTop.h"
#include "tools/paint/GradientCursor.h"
#include "tools/paint/StrokeTool.h"

#include <QLineF>

class QToolButton;

/// Lays a gradient over the layer, along the line that the user drags. What it paints is what its
/// editor shows; choosing one of the built-in gradients puts that into the editor.
class GradientTool : public StrokeTool,
                     public VisualiserOnTop,
                     public VisibleSizeVisualiser,
                     public ViewportGeometryListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{09739c09-3d3b-4a0b-818a-30ac82f50090}";
    static constexpr Qt::Key ACTIVATE_SHORTCUT = Qt::Key_G;

    struct GradientConfig
    {
        QList<ColorPoint> stops;
        QGradient::Type type;
        QGradient::Spread mode;
    };

    explicit GradientTool(QObject* parent);
    ~GradientTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_options.widget(); }
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Shape tools"; }
    void onActivate() override;

    void setTopVisualisationCanvas(VectorPaintChain* canvas) override
    {
        m_overlay.setCanvas(canvas);
    }
    void setVisibleSizeCanvas(PaintChain* canvas) override { m_visibleSize = canvas; }
    void scaleChanged(int percent) override { m_scale = percent / 100.0; }
    void visibleAreaChanged(const QRect& area) override { m_visibleArea = area; }

protected:
    void beginStroke(const PaintMouseEvent& event) override;
    void continueStroke(const PaintMouseEvent& event) override;
    void endStrokeAt(const QPoint& pos) override { m_line.setP2(pos); }
    QRect finishStroke() override;

private slots:
    void showPredefinedPopup();
    void onPredefinedGradientSelected(int index);
    void onGradienChangedManualy();

private:
    void createOptions();
    void createPopup();
    GradientConfig config() const;
    QImage makePreview(const GradientConfig& config) const;

    QRect draw();
    void preview();
    void showLine();
    QRect visiblePart(const QRect& all, double scale) const;

    OverlayPreview m_overlay;
    PaintChain* m_visibleSize = nullptr;

    Option m_options;
    GradientStylesOption m_styles{QString()};
    GradientOption m_editor{GradientPoint::ColorValue, QString()};
    IntOption m_opacity{100, tr("Opacity")};
    /// The same but for the editor, for the settings bar.
    Option m_bar{Option::Horizontal, QString(), nullptr};
    IntOption m_barOpacity{100, tr("Opacity")};
    std::unique_ptr<ComboBoxOption> m_barType;
    std::unique_ptr<ComboBoxOption> m_barMode;
    Model<int> m_opacityModel{100};
    Model<int> m_typeModel;
    Model<int> m_modeModel;
    std::unique_ptr<PopupImages> m_popup;
    QPointer<QToolButton> m_popupButton;
    GradientCursor m_cursor;

    QLineF m_line;
    /// How the canvas is shown, and which part of it, in its own pixels.
    double m_scale = 1.0;
    QRect m_visibleArea;
};
