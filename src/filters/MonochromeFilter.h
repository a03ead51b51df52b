#pragma once

#include "tools/CanvasTool.h"

/// "To Grayscale": turns the colours of the selected layer into greys of the same brightness, at
/// once.
class MonochromeFilter : public CanvasTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{1fabb0cd-3a1d-0000-9e07-26ccc4be40b1}";

    explicit MonochromeFilter(QObject* parent);

    QString toolName() const override { return tr("To Grayscale"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Filters"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }

    /// Transparency stays.
    static QImage convertImage(const QImage& image);

private:
    PaintChain* m_canvas = nullptr;
    ActionList m_actions;
};
