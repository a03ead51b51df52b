#pragma once

#include "tools/CanvasModifier.h"
#include "tools/Tool.h"

/// "Image Size..." scales a document with all its layers, "Canvas Size..." gives it more or less
/// room around them.
class ImageSizeTool : public Tool, public CanvasModifier
{
    Q_OBJECT

public:
    static inline const QString UUID = "{4a7697ce-eaee-4270-90f9-61de73a24bb5}";

    explicit ImageSizeTool(QObject* parent);

    QString toolName() const override { return tr("Image/Canvas Size"); }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Canvas modifiers"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void setMutableCanvas(MutableCanvas* canvas) override { m_canvas = canvas; }

public slots:
    void onResizeImage();
    void onResizeCanvas();

private:
    void askSize();

    ActionList m_actions;
    MutableCanvas* m_canvas = nullptr;
    bool m_resizesCanvas = false;
};
