#include "filters/FiltersPackTool.h"

#include "filters/FiltersBrowser.h"
#include "hv_utils/hvu_transform.h"
#include "style/HVStyleValues.h"
#include "tools/CanvasTool.h"
#include "tools/FiltersPackPreviewTool.h"
#include "tools/PanelSwitch.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"

#include <QIcon>
#include <QMetaMethod>

FiltersPackTool::FiltersPackTool(QObject* parent)
    : Tool(parent)
    , m_browser(new FiltersBrowser)
    , m_panelAction(createPanelSwitch(toolName(), toolIcon(), true, this))
{
    m_previewChain.addTarget(&m_previewTarget);
    connect(&m_previewChain, &PaintChain::imageChanged, this, &FiltersPackTool::showPreview);
    connect(m_browser, &FiltersBrowser::filterSelected, this, &FiltersPackTool::previewFilter);
    connect(m_browser, &FiltersBrowser::filterActivated, this, &FiltersPackTool::applyFilter);
    connect(m_browser, &FiltersBrowser::requestUpdateFilters, this,
            &FiltersPackTool::requestUpdateFilters);

    m_previewTimer.setSingleShot(true);
    connect(&m_previewTimer, &QTimer::timeout, this, [this] {
        if (m_browser && m_browser->isVisible()) previewFilter(m_currentAction);
    });
    connect(m_browser, &FiltersBrowser::shown, &m_previewTimer, qOverload<>(&QTimer::start));
}

FiltersPackTool::~FiltersPackTool()
{
    delete m_browser;
}

QPixmap FiltersPackTool::toolIcon() const
{
    return HVStyleValues::pixmap("filterspack_icon");
}

void FiltersPackTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerCanvasImageListener(
        this, [this](const QImage& image) { onCanvasImageChanged(image); });
}

WidgetList FiltersPackTool::toolWidgets()
{
    return {{ToolWidgetFlags::RightPanelPage, m_browser}};
}

ActionList FiltersPackTool::toolActions()
{
    return {{ToolActionFlags::RightPanelSwitch, m_panelAction}};
}

void FiltersPackTool::connectNotify(const QMetaMethod& signal)
{
    if (signal == QMetaMethod::fromSignal(&FiltersPackTool::requestUpdateFilters))
        m_browser->setDownloadOffered(true);
}

void FiltersPackTool::loadFilters(CanvasTool* tool)
{
    auto* filters = dynamic_cast<FiltersPackPreviewTool*>(tool);
    if (!filters) return;
    filters->setPreviewCanvas(&m_previewChain);
    m_filterTools.append(tool);
    const auto setBlocked = [this](bool blocked) {
        if (m_browser) m_browser->setBlockedForUser(blocked);
    };
    connect(tool, &Tool::activatedInStack, this, [=] { setBlocked(true); });
    connect(tool, &Tool::deactivated, this, [=] { setBlocked(false); });
}

void FiltersPackTool::reloadFilters()
{
    const std::pair<unsigned, QString> groups[] = {
        {ToolActionFlags::BasicFilter, tr("Basic Filters")},
        {ToolActionFlags::GraphFilter, tr("KYX Filters")},
        {ToolActionFlags::GraphEffect, tr("KYX Effects")}};
    if (!m_browser) return;
    m_browser->clearAll();
    for (CanvasTool* tool : std::as_const(m_filterTools)) {
        for (const auto& [flags, action] : tool->toolActions()) {
            const auto group = std::find_if(std::begin(groups), std::end(groups),
                                            [&](const auto& entry) { return flags & entry.first; });
            if (group != std::end(groups)) m_browser->addFilter(group->second, action);
        }
    }
    m_currentAction = m_browser->currentAction();
    m_previewTimer.start();
}

void FiltersPackTool::onCanvasImageChanged(const QImage& image)
{
    // The chain is updated more often than the picture changes.
    if (std::exchange(m_canvasKey, image.cacheKey()) == image.cacheKey()) return;
    const QSize size = image.size().scaled(PreviewSize, Qt::KeepAspectRatio).expandedTo({1, 1});
    // The picture itself must not be kept.
    m_previewSource = image.isNull() ? QImage() : HVUtils::thumbnail(image, size);
    m_previewTimer.start();
}

void FiltersPackTool::previewFilter(QAction* action)
{
    m_currentAction = action;
    if (!action) return;
    if (m_previewSource.isNull()) {
        showPreview({});
        return;
    }
    m_previewTarget.setImage(m_previewSource);
    FiltersPackPreviewTool::preview(action);
}

void FiltersPackTool::applyFilter(QAction* action)
{
    m_currentAction = action;
    if (!action) return;
    // The tool blocks the browser as long as it works.
    action->trigger();
}

void FiltersPackTool::showPreview(const QImage& image)
{
    if (m_browser) m_browser->setPreviewImage(image);
}
