#pragma once

#include "adjustments/HistogramThread.h"
#include "tools/Tool.h"

#include <QPointer>
#include <QTimer>

#include <functional>

class QLabel;

/// The "Histogram" page: how often each value of red, green and blue occurs in the picture on the
/// canvas. It counts only what somebody looks at.
class HistogramTool : public Tool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{810da19a-edda-48f7-8124-98ab92913c52}";

    explicit HistogramTool(QObject* parent);
    ~HistogramTool() override;

    QString toolName() const override { return tr("Histogram"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "System tools"; }
    WidgetList toolWidgets() override;
    ActionList toolActions() override;

    /// Where the picture is to be had when it is time to count. Between strokes nobody may hold it.
    void setPicture(const std::function<QImage()>& picture) { m_picture = picture; }

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void onCanvasImageChanged(const QImage& image);
    void count();
    void histogramUpdated(const Histogram& histogram);

    QPointer<QLabel> m_label;
    QPointer<QAction> m_panelAction;
    std::function<QImage()> m_picture;
    qint64 m_canvasKey = 0;
    bool m_isStale = false;
    /// Once for all that changes during one event.
    QTimer m_timer;
    HistogramThread m_thread;
};
