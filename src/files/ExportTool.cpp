#include "files/ExportTool.h"

#include "documents/TEDocument.h"
#include "files/ExportToolDialog.h"
#include "layers/LayerMgr.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "widgets/DialogOwner.h"

ExportTool::ExportTool(QObject* parent)
    : Tool(parent)
    , m_action(createTippedAction(tr("Export..."), tr("Export"), this))
{
    // The tool that the user works with stays, and with it a frame that waits for an answer.
    const auto start = [this] {
        emit aboutToExport();
        exportDocument();
    };
    connectCommand(m_action, this, start, Qt::QueuedConnection);
}

QString ExportTool::toolName() const
{
    return tr("Export...");
}

QString ExportTool::category() const
{
    return "System tools";
}

void ExportTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->noActivation(UUID);
}

ActionList ExportTool::toolActions()
{
    return {{ToolActionFlags::FileMenu | ToolActionFlags::NeedsPicture, m_action}};
}

void ExportTool::exportDocument()
{
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    if (!document) return;
    ExportToolDialog dialog(document->layers(), dialogOwner());
    dialog.setDpi(document->dpi());
    dialog.setName(document->plainName());
    if (document->layersCount() == 1) {
        dialog.accept();
    } else {
        dialog.exec();
    }
}

QString ExportTool::saveImage(const QImage& image, const QString& projectFilter,
                              const QString& name)
{
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    if (!document) return {};
    PictureSaver saver;
    saver.setDpi(document->dpi());
    saver.setKeepsDrawing(!document->isPlainPicture());
    return saver.saveImage(image, projectFilter, name);
}
