#include "files/PasteResolverTool.h"

#include "layers/LayerMgr.h"
#include "subsystems/PasteResolveSubsystem.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"

#include <QClipboard>
#include <QGuiApplication>

PasteResolverTool::PasteResolverTool(QObject* parent)
    : Tool(parent)
    , m_pasteAction(createAction(tr("Paste in New Layer"), QKeySequence::Paste))
    , m_pasteInCurrentAction(createAction(tr("Paste in Current Layer"),
                                          QKeySequence(Qt::CTRL | Qt::SHIFT | Qt::Key_V)))
{
    connectCommand(m_pasteAction, this, &PasteResolverTool::paste);
    connectCommand(m_pasteInCurrentAction, this, &PasteResolverTool::pasteInCurrent);
}

QAction* PasteResolverTool::createAction(const QString& text, const QKeySequence& shortcut)
{
    QAction* action = createTippedAction(text, text, this);
    action->setShortcut(shortcut);
    return action;
}

QString PasteResolverTool::toolName() const
{
    return tr("Paste");
}

QString PasteResolverTool::category() const
{
    return "Core tools";
}

void PasteResolverTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerPasteResolver(this);
    handler->registerLayerGenerator(UUID, this);
}

ActionList PasteResolverTool::toolActions()
{
    constexpr unsigned place = ToolActionFlags::EditMenu | ToolActionFlags::NeedsPicture;
    return {{place, m_pasteAction}, {place, m_pasteInCurrentAction}};
}

void PasteResolverTool::paste()
{
    activateInStack();
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    const auto addLayer = [this] {
        if (m_layerManager) m_layerManager->addLayer();
    };
    if (m_subsystem && m_subsystem->checkMime(data)) m_subsystem->resolveMime(data, addLayer);
    deactivate();
}

void PasteResolverTool::pasteInCurrent()
{
    activateInStack();
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    if (m_subsystem && m_subsystem->checkMime(data)) m_subsystem->resolveMime(data);
    deactivate();
}
