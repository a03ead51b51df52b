#pragma once

#include "canvas/PathReceiver.h"
#include "options/ColorPoint.h"
#include "options/IntOption.h"
#include "options/Model.h"
#include "tools/paint/PainterPath.h"
#include "tools/paint/StretchImage.h"
#include "tools/paint/StrokeTool.h"
#include "tools/paint/ToolButton.h"

#include <QImage>
#include <QPainter>

#include <optional>

class BaseBrushOption;

/// The engine of the tools that paint with a brush tip. It lays dabs of the tip along the pointer's
/// way into a buffer of the stroke's own, so that a stroke that crosses itself never gets more
/// opaque than the brush; while the button is down the canvas shows the buffer over the layer, and
/// the release lays it on the layer in one undo step.
class BaseBrushTool : public StrokeTool, public PathReceiver
{
    Q_OBJECT

public:
    ~BaseBrushTool() override;

    QString toolName() const override { return m_look.toolName; }
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    WidgetList toolWidgets() override;
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Shape tools"; }
    void onDeactivate() override;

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

    void beginStroke(const PaintMouseEvent& event) override;
    void continueStroke(const PaintMouseEvent& event) override;
    QRect finishStroke() override;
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
    void prepareBrush(bool foreground);
    void startPath(const QPointF& point, double pressure);
    void startBuffer(PaintChain* canvas);
    void dropMark();

    int step(double pressure) const;
    QList<QRect> layDabs(PaintChain* canvas);
    const QImage& tipFor(double scale);
    QRect strokeRect() const;
    void preview();
    /// The layer's pixels there with the buffer on them.
    QImage painted(const QRect& rect, PaintChain* canvas) const;
    /// Lays the buffer on the layer; returns where.
    QRect submit(PaintChain* canvas);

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

    PainterPath m_path;
    /// How far along the path the next dab lies.
    double m_nextDab = 0;
    /// Where Shift has marked the beginning of a line.
    std::optional<QPointF> m_mark;
    StretchImage m_buffer;
    /// The tip, then halves of it for light pressure.
    QList<QImage> m_tips;
};
