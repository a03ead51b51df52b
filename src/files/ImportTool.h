#pragma once

#include "files/GflAdapter.h"
#include "tools/CanvasTool.h"
#include "tools/LayerGenerator.h"

#include <QStringList>

class QAction;

/// Brings the pictures of a file into the current document, as new layers in one undo step. It
/// serves its own "Import..." command, File > Open and files dropped on the canvas; it is active
/// only while it works.
class ImportTool : public CanvasTool, public LayerGenerator
{
    Q_OBJECT

public:
    static inline const QString UUID = "{0f4b50cd-3abd-43a6-9e07-66c5c45e45b5}";

    /// How pictures are sized: made smaller to fit the document, or by both resolutions.
    enum LoadFlag { SizeByDocument, SizeByDocumentDpi };

    explicit ImportTool(QObject* parent);

    QString toolName() const override;
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;
    void onActivate() override;
    void onDeactivate() override;
    void setCanvas(PaintChain*) override {}
    void setLayerManager(LayerMgr* manager) override { m_layerManager = manager; }

    /// Dots an inch, the default where the file has none.
    int checkDpi(const QString& fileName);
    /// -1 x -1 when the file cannot be read.
    QSize checkSize(const QString& fileName);
    /// What keeps the file from being read, for the user to read.
    QString whyUnreadable(const QString& fileName) const;
    /// Whether pictures of the last file are missing for want of memory alone.
    bool lacksMemory() const { return m_adapter.lacksMemory(); }
    /// What the open-file dialog offers; entries joined by ";;", all of them together first.
    QString openFilter() const;
    QStringList supportSufixes() const { return m_suffixes; }

public slots:
    /// False when the file holds no readable picture: the document is as before.
    bool importFile(const QString& fileName) { return processDrop(fileName, SizeByDocumentDpi); }
    /// The same. Opened and imported files come here, too, not only dropped ones.
    bool processDrop(const QString& fileName, ImportTool::LoadFlag flag = SizeByDocumentDpi);

signals:
    /// The user has chosen a file; whoever hears it decides where it goes.
    void importRequest(const QString& fileName);
    /// Some pictures of an imported file are missing, perhaps more than could be seen.
    void importedInPart(const QString& fileName, int pictures, int missing);

private:
    using Layers = QList<imaging::PictureLayer>;

    void chooseFile();
    bool read(const QString& fileName, LoadFlag flag);
    Layers readLayers(const QString& fileName, double scale);
    double scaleFor(const QString& fileName, LoadFlag flag);

    GflAdapter m_adapter;
    /// The last file, if its pictures came and there was no memory for layers.
    QString m_lackingFile;
    QStringList m_suffixes;
    QAction* m_action;
    LayerMgr* m_layerManager = nullptr;
    bool m_openDialog = true;
    bool m_active = false;
};
