#include "graphfilters/KyxFilterTool.h"

#include "adjustments/FilterRun.h"
#include "graphfilters/GraphPreview.h"
#include "graphfilters/KyxUpdateDialog.h"
#include "kyx_nodes/hvkn_scriptnodehandler.h"
#include "tools/Command.h"
#include "tools/PaintChain.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "webapi/ApiSettings.h"
#include "widgets/DialogOwner.h"
#include "widgets/LongWork.h"

#include <QDebug>
#include <QDir>
#include <QFileDialog>
#include <QMessageBox>
#include <QRegularExpression>
#include <QStandardPaths>

using namespace HVKYXNodes;

KyxFilterTool::KyxFilterTool(QObject* parent)
    : CanvasTool(parent)
{
    constexpr unsigned MENU = ToolActionFlags::FilterMenu;
    constexpr unsigned ON_PICTURE = MENU | ToolActionFlags::NeedsPicture;
    addAction(ON_PICTURE, tr("KYX Filters..."), &KyxFilterTool::showFiltersDialog);
    addAction(ON_PICTURE, tr("KYX Effects..."), &KyxFilterTool::showEffectsDialog);
    auto* separator = new QAction(this);
    separator->setSeparator(true);
    m_toolActions.append({MENU, separator});
    addAction(ON_PICTURE, tr("Load Local KYX Project..."), &KyxFilterTool::onApplyLocalProject);
    addAction(MENU, tr("Download KYX-Ornel filters..."), &KyxFilterTool::showUpdateFiltersDialog);
    // For who starts the program from a terminal to write a script.
    connect(this, &KyxFilterTool::scriptErrorText, [](QString text) {
        static const QRegularExpression markup("<[^>]*>");
        qWarning("%s", qPrintable(text.remove(markup)));
    });
}

KyxFilterTool::~KyxFilterTool() = default;

void KyxFilterTool::addAction(unsigned flags, const QString& text, void (KyxFilterTool::*slot)())
{
    auto* action = new QAction(text, this);
    action->setStatusTip(text);
    connectCommand(action, this, slot, Qt::QueuedConnection);
    m_toolActions.append({flags, action});
}

void KyxFilterTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantDraw(UUID, this);
    loadLocal();
}

ActionList KyxFilterTool::toolActions()
{
    ActionList actions = m_toolActions;
    actions.append(m_filterActions);
    return actions;
}

void KyxFilterTool::onDeactivate()
{
    m_renderer.cancel();
}

// The library

void KyxFilterTool::loadLocal()
{
    if (!m_library.load()) return;
    const ActionList old = std::exchange(m_filterActions, {});
    const std::pair<unsigned, const char*> types[] = {
        {ToolActionFlags::GraphFilter, KyxLibrary::FILTER},
        {ToolActionFlags::GraphEffect, KyxLibrary::EFFECT}};
    for (const auto& [flags, type] : types) {
        for (const GraphFilterPtr& filter : m_library.filters(type)) {
            QAction* action =
                createTippedAction(filter->info().name, filter->info().description, this);
            connectFilter(
                action, this, [this, filter] { showPreview(filter); },
                [this, filter] { showDialog(KyxFilterDialog::PreviewMode, {filter}); });
            m_filterActions.append({flags, action});
        }
    }
    emit filtersListChanged();
    for (QAction* action : old.actions()) action->deleteLater();
}

void KyxFilterTool::showUpdateFiltersDialog()
{
    KyxUpdateDialog(m_library, dialogOwner()).exec();
    loadLocal();
}

void KyxFilterTool::offerFilters()
{
    // Who is at something else already is asked at the next start.
    if (!mayStartCommand()) return;
    if (ApiSettings::hasServer()) return showUpdateFiltersDialog();
    KyxUpdateDialog(m_library, dialogOwner()).execIfNeeded();
    loadLocal();
}

// Filters on the picture

void KyxFilterTool::showFiltersDialog()
{
    showInstalled(KyxFilterDialog::FiltersMode, KyxLibrary::FILTER);
}

void KyxFilterTool::showEffectsDialog()
{
    showInstalled(KyxFilterDialog::EffectsMode, KyxLibrary::EFFECT);
}

/// Who has no filters yet gets some first.
void KyxFilterTool::showInstalled(KyxFilterDialog::Mode mode, const QString& type)
{
    loadLocal();
    if (m_library.filters(type).isEmpty()) showUpdateFiltersDialog();
    const QList<GraphFilterPtr> filters = m_library.filters(type);
    if (!filters.isEmpty()) showDialog(mode, filters);
}

void KyxFilterTool::showPreview(const GraphFilterPtr& filter)
{
    const QImage source = m_previewCanvas ? m_previewCanvas->topTarget() : QImage();
    if (source.isNull() || m_renderer.isRunning()) return;
    const QRect area = filter->areaOf(source);
    const QImage picture = source.copy(area);
    const QImage result = GraphPreview::filtered(filter->graph(), picture);
    // Better the picture as it is than with the filter before this one.
    m_previewCanvas->commit(result.isNull() ? picture : result, area);
    m_previewCanvas->updateChain();
}

void KyxFilterTool::showDialog(KyxFilterDialog::Mode mode, const QList<GraphFilterPtr>& filters)
{
    activateInStack();
    FilterRun run(this, m_canvas);
    if (!run) return;
    KyxFilterDialog dialog(mode, filters, run, &m_renderer);
    if (dialog.exec() == QDialog::Accepted && run)
        apply(&run, dialog.currentFilter(), dialog.area());
}

/// The renderer is at work, or done already.
void KyxFilterTool::apply(FilterRun* run, const GraphFilterPtr& filter, const QRect& area)
{
    const QString name = filter->info().name;
    const auto work = [this](const HVUtils::Progress& report) {
        const auto link = connect(&m_renderer, &KYxFilterRenderer::progress, report);
        m_renderer.wait();
        return disconnect(link);
    };
    bool isCancelled = false;
    const auto cancel = [&] {
        isCancelled = true;
        m_renderer.cancel();
    };
    LongWork::run(name + "...\n" + tr("Processing..."), work, {tr("Cancel"), cancel});
    if (const QImage result = m_renderer.result(); !result.isNull()) {
        run->commit(result, name, area);
    } else if (*run && !isCancelled) {
        const QString text = tr("\"%1\" could not be applied.").arg(name);
        QMessageBox box(QMessageBox::Warning, tr("Warning"),
                        (text + '\n' + filter->graph()->failure()).trimmed(), QMessageBox::Ok,
                        dialogOwner());
        box.setTextFormat(Qt::PlainText);
        box.exec();
    }
}

// Project files

void KyxFilterTool::onApplyLocalProject()
{
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString path =
        QFileDialog::getOpenFileName(dialogOwner(), tr("Select local KYX-Ornel project"),
                                     QFileInfo::exists(documents) ? documents : QDir::homePath(),
                                     tr("KYX-Ornel projects (*.kyxog)"));
    if (!path.isEmpty()) onLoadLocalKyxProject(path);
}

void KyxFilterTool::onLoadLocalKyxProject(const QString& path)
{
    const GraphFilterPtr project = GraphFilter::fromProject(path);
    if (!project) {
        QMessageBox::warning(
            dialogOwner(), tr("Warning"),
            tr("\"%1\" can't be opened as a KYX-Ornel project.").arg(QFileInfo(path).fileName()));
        return;
    }
    loadLocal(); // scripts may have been added by hand
    QList<HVNodes::Node*> nodes;
    project->graph()->findNode(NodeScript::m_descriptor.uuid.toString(), &nodes, true);
    // The window stands still meanwhile: once a script has taken all its time, further ones get
    // less. Sound ones need a hundredth of a second.
    constexpr int SHORT_PATIENCE = 100;
    int patience = ScriptProcess::PATIENCE;
    for (HVNodes::Node* node : std::as_const(nodes)) {
        const QString uuid =
            node->paramContainer()->auxData().value("KYXScriptNodeUuid").toString();
        const ScriptPtr script = m_library.findScriptByUuid(uuid);
        if (!script)
            qWarning() << "The project has a script node, but no such script is installed:" << uuid;
        else if (!KYXScriptNodeHandler::bind(this, node, script.get(), patience))
            patience = SHORT_PATIENCE;
    }
    showDialog(KyxFilterDialog::PreviewMode, {project});
}
