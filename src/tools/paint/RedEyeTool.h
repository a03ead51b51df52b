#pragma once

#include "options/IntOption.h"
#include "tools/paint/RedEyeCursor.h"
#include "tools/paint/RegionsDetector.h"
#include "tools/paint/StrokeTool.h"

/// Takes the red out of eyes that a flash has lit. While the button is held, the eye under the
/// pointer shows how it will look, in a frame; the release changes it.
class RedEyeTool : public StrokeTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "375df5ee-1e0a-4a44-93d7-6fbe609a79d9";

    explicit RedEyeTool(QObject* parent);

    QString toolName() const override { return tr("Red Eye Tool"); }
    QPixmap toolIcon() const override;
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Filters"; }

protected:
    void beginStroke(const PaintMouseEvent& event) override;
    void continueStroke(const PaintMouseEvent& event) override;
    void endStrokeAt(const QPoint& pos) override { correctAtPoint(pos); }
    QRect finishStroke() override;

private:
    /// Makes the region there the corrected one, or none.
    void correctAtPoint(const QPoint& pos);
    void visualize();

    Option m_options;
    Option m_bar{Option::Horizontal, QString(), nullptr};
    IntOption m_sensitivity{50, tr("Sensitivity")};
    IntOption m_barSensitivity{50, tr("Sensitivity")};
    Model<int> m_sensitivityModel{50};
    RedEyeCursor m_cursor;

    /// The layer during a stroke, and its region that is corrected now.
    RegionsDetector m_layer;
    RedRegion m_region;
    QImage m_patch;
};
