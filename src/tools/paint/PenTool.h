#pragma once

#include "options/BoolOption.h"
#include "options/IntOption.h"
#include "options/LineStyleOption.h"
#include "options/RefinedCurveOption.h"
#include "options/editors/PopupImages.h"
#include "tools/PathReceiver.h"
#include "tools/paint/PenCursorBuilder.h"
#include "tools/paint/StrokeTool.h"

#include <QPainterPath>

class QToolButton;

/// Draws free-hand lines of even width, and strokes the paths of other tools. The whole stroke is
/// laid on the layer at once, so that it stays as transparent where it crosses itself; on request
/// it is simplified and smoothed first.
class PenTool : public StrokeTool, public PathReceiver
{
    Q_OBJECT

public:
    static inline const QString UUID = "{7d825909-15a8-4655-b0a6-1e7430a04eed}";
    static constexpr Qt::Key ACTIVATE_SHORTCUT = Qt::Key_P;

    explicit PenTool(QObject* parent);
    ~PenTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_options.widget(); }
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Shape tools"; }
    void onActivate() override;

    void markPointEvent(PaintMouseEvent& event) override;

    QString description() const override { return toolName(); }
    void receviePath(const QPainterPath& path, PaintChain* canvas) override;

protected:
    void beginStroke(const PaintMouseEvent& event) override;
    void passThrough(const PaintMouseEvent& event) override;
    void continueStroke(const PaintMouseEvent&) override { preview(); }
    void endStrokeAt(const QPoint& pos) override;
    QRect finishStroke() override;

private slots:
    void showPredefinedPens();
    void onCurrentStyleChanged(int index);
    void onPenChanged();

private:
    struct Part
    {
        QPainterPath path;
        /// How far along the stroke it begins.
        double start;
    };

    void createOptions();
    void createPredefinedPens();

    QPen pen() const;
    QRect rect(const QPainterPath& path) const;
    double reach() const;
    QList<Part> partsNear(const QRect& area) const;
    void preview();
    /// Lays the stroke on the layer; returns where.
    QRect draw(PaintChain* canvas);
    QImage drawn(const QList<Part>& parts, const QRect& rect, PaintChain* canvas) const;
    void drawThin(QImage* image, const QPoint& origin, const QList<Part>& parts) const;

    Option m_options;
    LineStyleOption m_lineStyle{QString()};
    IntOption m_opacity{0, tr("Opacity")};
    BoolOption m_useOptimization{false, tr("Use Optimization")};
    RefinedCurveOption m_refinement{Option::Form};
    /// The most used values again, for the settings bar.
    LineStyleOption m_barLineStyle{Option::Horizontal, QString()};
    Option m_opacityBar{Option::Horizontal, QString(), nullptr};
    IntOption m_barOpacity{0, tr("Opacity")};
    Model<QPen> m_penModel;
    Model<int> m_opacityModel{100};

    QList<QPen> m_predefinedPens;
    std::unique_ptr<PopupImages> m_pensPopup;
    QPointer<QToolButton> m_pensButton;
    PenCursorBuilder m_cursor;

    QPainterPath m_stroke;
    /// How many of its points the preview has.
    int m_shownPoints = 0;
    bool m_useBackground = false;
};
