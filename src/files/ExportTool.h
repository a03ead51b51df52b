#pragma once

#include "tools/Tool.h"

class LayerMgr;
class QAction;

/// Writes the current document, or chosen layers of it, to an image file.
class ExportTool : public Tool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{4fb454cd-37bd-43a6-9e07-44c5c44e45b5}";

    explicit ExportTool(QObject* parent);

    QString toolName() const override;
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;

    void setLayerMgr(LayerMgr* manager) { m_layerManager = manager; }
    /// Asks where the current document goes, whose merged picture is given; see PictureSaver.
    QString saveImage(const QImage& image, const QString& projectFilter, const QString& name);

signals:
    /// The tool in use lands what it holds back now.
    void aboutToExport();

private:
    void exportDocument();

    LayerMgr* m_layerManager = nullptr;
    QAction* m_action;
};
