#pragma once

#include "tools/LayerGenerator.h"
#include "tools/PasteResolver.h"
#include "tools/Tool.h"

class QAction;

/// The two paste commands. What is on the clipboard goes to the tool that takes its kind; this tool
/// only makes the new layer for it.
class PasteResolverTool : public Tool, public PasteResolver, public LayerGenerator
{
    Q_OBJECT

public:
    static inline const QString UUID = "{396ffafa-fb59-4672-b178-bf688a2f7598}";

    explicit PasteResolverTool(QObject* parent);

    QString toolName() const override;
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;
    void setResolveSubsytem(PasteResolveSubsystem* subsystem) override { m_subsystem = subsystem; }
    void setLayerManager(LayerMgr* manager) override { m_layerManager = manager; }

private:
    QAction* createAction(const QString& text, const QKeySequence& shortcut);
    void paste();
    void pasteInCurrent();

    PasteResolveSubsystem* m_subsystem = nullptr;
    LayerMgr* m_layerManager = nullptr;
    QAction* m_pasteAction;
    QAction* m_pasteInCurrentAction;
};
