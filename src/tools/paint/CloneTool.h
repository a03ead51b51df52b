#pragma once

#include "tools/paint/BaseBrushTool.h"

#include <optional>

/// Paints with a copy of another place of the layer. Ctrl chooses the place; every stroke begins to
/// copy there.
class CloneTool : public BaseBrushTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{204728bd-ad9c-48e4-b632-501d7fc6dc9c}";

    explicit CloneTool(QObject* parent);

    QString uuid() const override { return UUID; }
    void onActivate() override;
    void onDeactivate() override;

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseMoveEvent(PaintMouseEvent& event) override;
    void markPointEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;
    void receviePath(const QPainterPath& path, PaintChain* canvas) override;

protected:
    void beginStroke(const PaintMouseEvent& event) override;
    StrokePaint paint(PaintChain* canvas) const override;

private:
    void setChoosing(bool choosing);
    /// Says what is missing when there is no source yet.
    bool hasSource() const;

    /// Ctrl is down: a click chooses the source.
    bool m_choosing = false;
    /// None until the user chooses one.
    std::optional<QPointF> m_source;
};
