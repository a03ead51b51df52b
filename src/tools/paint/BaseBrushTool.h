#pragma once

#include "options/IntOption.h"
#include "options/Model.h"
#include "options/editors/ColorPoint.h"
#include "tools/PathReceiver.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/paint/PainterPath.h"
#include "tools/paint/ScalableTip.h"
#include "tools/paint/StretchImage.h"
#include "tools/paint/StrokeBlend.h"
#include "tools/paint/StrokeTool.h"
#include "tools/paint/ToolButton.h"

#include <QImage>
#include <QPainter>

#include <array>
#include <optional>

class BaseBrushOption;

/// The engine of the tools that paint with a brush tip. It lays dabs of the tip along the pointer's
/// way into a buffer of the stroke's own, which says how much the stroke covers, so that one that
/// crosses itself never gets more opaque than the brush; while the button is down the canvas shows
/// the buffer over the layer, and the release lays it on the layer in one undo step.
class BaseBrushTool : public StrokeTool, public PathReceiver, public ViewportGeometryListener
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
    void scaleChanged(int percent) override { m_isEnlarged = percent > 100; }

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
    void passThrough(const PaintMouseEvent& event) override;
    void continueStroke(const PaintMouseEvent&) override { preview(); }
    QRect finishStroke() override;
    void dropMark() override;
    /// What the stroke paints with; `canvas` shows the layer.
    virtual StrokePaint paint(PaintChain* canvas) const;
    /// The one on which the stroke began.
    QPoint firstPixel() const;

    BaseBrushOption* settings() const { return m_settings; }
    ToolButton* toolButton() const { return m_toolButton; }

private:
    /// A place in quarters of a pixel.
    using Quarters = QPoint;
    struct Dab
    {
        Quarters place;
        double pressure;
    };

    void prepareBrush(bool foreground);
    void startPath(const PaintMouseEvent& event, double pressure);
    void startBuffer(PaintChain* canvas);
    QPointF placeOnPath(const PaintMouseEvent& event) const;

    bool isHard() const { return m_falloff.value() <= 1; }
    double scaleAt(double pressure) const;
    double spacing(double pressure) const;
    int step(double pressure) const;
    double overlap(double pressure) const;
    Dab dabAt(double length) const;
    void addDab(const Dab& dab);
    void addDueDabs();
    void addPixels(double start, const QPointF& way);
    void pressLastDab(double pressure);
    QList<QRect> layDabs(bool toTheEnd);
    double opacityOf(double pressure, int count) const;
    QList<QRect> lay(const QList<Dab>& dabs, int count);
    QRect areaOf(const Dab& dab) const;
    ScalableTip::Print printOf(const Dab& dab);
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
    /// Those that are still to be laid.
    QList<Dab> m_dabs;
    /// How many the stroke has, laid or not.
    int m_count = 0;
    Quarters m_lastPlace;
    /// Where Shift has marked the beginning of a line.
    std::optional<QPointF> m_mark;
    StretchImage m_buffer;
    /// What lies under the dabs that may still change, which go when the stroke goes on.
    QImage m_underEnd;
    QRect m_endArea;
    ScalableTip m_tip;
    /// At full size, by quarters of a pixel in both directions.
    std::array<ScalableTip::Print, 16> m_wholePrints;
    /// From the way to the dabs: the first one lies on whole pixels, the others exactly as far from
    /// it as the pointer went.
    QPointF m_toPixel;
    bool m_isEnlarged = false;
    /// The stroke's dabs lie on the very pixels under the pointer: its tip is hard, and the user
    /// sees single pixels.
    bool m_isOnPixels = false;
    StrokeBlend m_blend;
};
