#pragma once

#include "canvas/AbstractEventListener.h"
#include "canvas/CanvasTool.h"
#include "canvas/PathReceiver.h"
#include "canvas/Visualiser.h"
#include "options/ColorPoint.h"
#include "options/IntOption.h"
#include "options/Model.h"
#include "tools/paint/PainterPath.h"
#include "tools/paint/StretchImage.h"
#include "tools/paint/ToolButton.h"

#include <QImage>
#include <QPainter>

#include <optional>

class BaseBrushOption;

/// The engine of the tools that paint with a brush tip. It lays dabs of the tip along the pointer's
/// way into a buffer of the stroke's own, so that a stroke that crosses itself never gets more
/// opaque than the brush; while the button is down the canvas shows the buffer over the layer, and
/// the release lays it on the layer in one undo step.
class BaseBrushTool : public CanvasTool,
                      public Visualiser,
                      public AbstractEventListener,
                      public PathReceiver
{
    Q_OBJECT

public:
    ~BaseBrushTool() override;

    QString toolName() const override { return m_look.toolName; }
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    QList<QPair<unsigned int, QWidget*>> toolWidgets() override;
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Shape tools"; }
    ActionList toolActions() override;
    void onActivate() override;
    void onDeactivate() override;

    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setVisualisationCanvas(PaintChain* canvas) override { m_visualisation = canvas; }

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void markPointEvent(PaintMouseEvent& event) override;

    QString description() const override { return toolName(); }
    void receviePath(const QPainterPath& path, PaintChain* canvas) override;

protected:
    struct Look
    {
        QString toolName;
        QString actionName;
        const char* icon;
        Qt::Key shortcut;
    };

    /// Takes the settings.
    BaseBrushTool(const Look& look, BaseBrushOption* settings, QObject* parent);

    /// Lays one dab into the buffer. `rect` is the tip's place, `scale` what the pressure leaves of
    /// its size.
    virtual void paintBrushPoint(const QRect& rect, QPainter* painter, PaintChain* canvas,
                                 double scale);
    /// How the finished stroke meets the layer.
    virtual QPainter::CompositionMode strokeMode() const
    {
        return QPainter::CompositionMode_SourceOver;
    }

    BaseBrushOption* settings() const { return m_settings; }
    ToolButton* toolButton() const { return m_toolButton; }
    /// The tip, shrunk about its middle by `scale`, on a picture of its full size.
    QImage brush(double scale);

private:
    void createAction();
    void beginStroke(const PaintMouseEvent& event);
    void finishStroke();
    void prepareBrush(bool foreground);
    void startPath(const QPointF& point, double pressure);
    void startBuffer(PaintChain* canvas);
    void dropMark();

    int step(double pressure) const;
    QList<QRect> layDabs(PaintChain* canvas);
    const QImage& tipFor(double scale);
    QRect strokeRect() const;
    void preview();
    void submit(const QRect& rect, PaintChain* canvas);
    /// Shows the layer again where the buffer was shown over it.
    void wipePreview();

    const Look m_look;
    Model<int> m_falloff{50};
    Model<int> m_size{50};
    Model<int> m_opacity{100};
    Model<int> m_offset{1};
    Model<int> m_falloffShape{0};
    Model<QList<ColorPoint>> m_falloffCurve;
    /// The most used values again, for the settings bar.
    IntOption m_sizeOption;
    IntOption m_opacityOption;
    IntOption m_falloffOption;
    BaseBrushOption* m_settings;
    QPointer<ToolButton> m_toolButton;
    QList<QPointer<QWidget>> m_captions;
    QPointer<QAction> m_action;

    PaintChain* m_canvas = nullptr;
    PaintChain* m_visualisation = nullptr;
    /// The button whose stroke is in progress.
    Qt::MouseButton m_button = Qt::NoButton;
    PainterPath m_path;
    /// How far along the path the next dab lies.
    double m_nextDab = 0;
    /// Where Shift has marked the beginning of a line.
    std::optional<QPointF> m_mark;
    StretchImage m_buffer;
    /// The tip, then halves of it for light pressure.
    QList<QImage> m_tips;
};
