#include "graphfilters/KyxFilterDialog.h"

#include "adjustments/FilterRun.h"
#include "graphfilters/GraphPreview.h"
#include "graphfilters/KYxFilterRenderer.h"
#include "graphui/HVParamAtom.h"
#include "graphui/HVParamCrucial.h"
#include "graphui/ParamState.h"
#include "widgets/DialogOwner.h"

#include <QBuffer>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QSplitter>
#include <QVBoxLayout>

namespace {

constexpr QSize PREVIEW_SIZE(320, 320);

struct View
{
    const char* title;
    QSize size;
};
constexpr View VIEWS[] = {
    {QT_TRANSLATE_NOOP("KyxFilterDialog", "KYX Filters"), {640, 600}},
    {QT_TRANSLATE_NOOP("KyxFilterDialog", "KYX Effects"), {640, 600}},
    {QT_TRANSLATE_NOOP("KyxFilterDialog", "Preview Dialog"), {380, 600}},
};

} // namespace

KyxFilterDialog::Subject::Subject(const FilterRun& run, const QRect& area)
    : area(area)
    , preview(run.overview(PREVIEW_SIZE, area))
    , small(preview.source())
    , whole(run.source(area))
{
}

KyxFilterDialog::KyxFilterDialog(Mode mode, const QList<GraphFilterPtr>& filters,
                                 const FilterRun& run, KYxFilterRenderer* renderer)
    : QDialog(dialogOwner())
    , m_list(new QListWidget)
    , m_preview(new QLabel)
    , m_settings(new QScrollArea)
    , m_run(run)
    , m_renderer(renderer)
{
    setWindowTitle(tr(VIEWS[mode].title));
    constexpr QSize FRAME(8, 36); // what the system puts around it
    resize(VIEWS[mode].size.boundedTo(screen()->availableSize() - FRAME));

    constexpr int LIST_WIDTH = 180;
    m_list->setMinimumWidth(LIST_WIDTH);
    m_list->setAccessibleName(tr("Filters"));
    m_list->setHidden(mode == PreviewMode);
    m_preview->setMinimumSize(PREVIEW_SIZE);
    m_preview->setAlignment(Qt::AlignCenter);
    m_preview->setWordWrap(true);
    m_preview->setTextFormat(Qt::PlainText); // a filter's script may have written it
    m_preview->setAccessibleName(tr("Preview"));
    m_settings->setWidgetResizable(true);
    m_settings->setAccessibleName(tr("Settings"));
    m_settings->setFocusPolicy(Qt::NoFocus); // its fields come into view when they get it
    QSizePolicy policy = m_settings->sizePolicy();
    policy.setRetainSizeWhenHidden(true); // the preview stays where it is
    m_settings->setSizePolicy(policy);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto* right = new QWidget;
    auto* column = new QVBoxLayout(right);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(m_preview);
    column->addWidget(m_settings, 1);
    auto* splitter = new QSplitter;
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(m_list);
    splitter->addWidget(right);
    splitter->setSizes({LIST_WIDTH, width() - LIST_WIDTH});
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(splitter, 1);
    layout->addWidget(buttons);

    m_refresh.setSingleShot(true);
    connect(&m_refresh, &QTimer::timeout, this, &KyxFilterDialog::updatePreview);
    constexpr int PAUSE = 150;
    m_pause.setSingleShot(true);
    m_pause.setInterval(PAUSE);
    connect(&m_pause, &QTimer::timeout, this, &KyxFilterDialog::renderLayer);
    connect(m_renderer, &QThread::finished, this, &KyxFilterDialog::showLayer);
    for (const GraphFilterPtr& filter : filters) {
        auto* item = new QListWidgetItem(filter->info().name, m_list);
        item->setToolTip(filter->info().description);
    }
    // Screen readers choose an entry without making it the current one.
    connect(m_list, &QListWidget::itemSelectionChanged, this, [this, filters] {
        const QList<QListWidgetItem*> chosen = m_list->selectedItems();
        if (!chosen.isEmpty()) showFilter(filters[m_list->row(chosen.first())]);
    });
    m_list->setCurrentRow(0);
    if (mode == PreviewMode) buttons->button(QDialogButtonBox::Ok)->setFocus();
    updatePreview(); // before anybody sees the dialog
}

KyxFilterDialog::~KyxFilterDialog()
{
    m_renderer->cancel();
    delete m_settings->takeWidget(); // its rows belong to nodes of the filter
}

void KyxFilterDialog::accept()
{
    if (m_refresh.isActive() || m_pause.isActive()) renderLayer();
    QDialog::accept();
}

void KyxFilterDialog::reject()
{
    m_renderer->cancel();
    for (const auto& [node, state] : m_before)
        ParamState::load(node->paramContainer(), state.get());
    QDialog::reject();
}

void KyxFilterDialog::showFilter(const GraphFilterPtr& filter)
{
    if (filter == m_filter) return;
    m_renderer->cancel();
    if (m_filter) unsubscribe(m_filter->graph());
    delete m_settings->takeWidget();
    m_filter = filter;
    const QRect area = m_filter->areaOf(m_run.source());
    if (!m_subject || m_subject->area != area) m_subject = std::make_unique<Subject>(m_run, area);
    subscribe(m_filter->graph());
    showSettings();
    m_refresh.start();
}

void KyxFilterDialog::showSettings()
{
    auto* panel = new HVParamCrucial(m_filter->object(), nullptr, false);
    connect(panel, &HVParamCrucial::aboutToChange, m_renderer, &KYxFilterRenderer::cancel);
    connect(panel, &HVParamCrucial::addParamUndo, this, [this](HVParamAtom* atom, QBuffer* state) {
        m_before.try_emplace(atom->node(), std::unique_ptr<QBuffer>(state));
        m_refresh.start();
    });
    m_settings->setWidget(panel);
    m_settings->setVisible(!panel->atoms().isEmpty());
    // New widgets come last, after the buttons.
    QWidget* last = m_list;
    for (QWidget* control : panel->findChildren<QWidget*>()) {
        if (!(control->focusPolicy() & Qt::TabFocus)) continue;
        setTabOrder(last, control);
        last = control;
    }
}

void KyxFilterDialog::notify(HVNodes::Node*, Event event)
{
    // Nodes may say so while they prepare themselves for the renderer, too.
    if (event == ParametersChanged && QThread::currentThread() == thread()) m_refresh.start();
}

void KyxFilterDialog::updatePreview()
{
    m_renderer->cancel();
    const QImage result = GraphPreview::filtered(m_filter->graph(), m_subject->small);
    if (result.isNull())
        showText(tr("This filter takes a moment..."));
    else
        m_preview->setPixmap(QPixmap::fromImage(m_subject->preview.result(result)));
    m_refresh.stop(); // whatever the nodes said about it
    m_pause.start();
}

void KyxFilterDialog::renderLayer()
{
    m_refresh.stop();
    m_pause.stop();
    m_renderer->render(&m_subject->whole, m_filter->graph());
}

void KyxFilterDialog::showLayer()
{
    // The news may be about an earlier render, which was cancelled.
    if (!isVisible() || m_renderer->isRunning() || m_refresh.isActive() || m_pause.isActive())
        return;
    const QImage result = m_renderer->result();
    if (result.isNull())
        showText(tr("This filter doesn't work."));
    else
        m_preview->setPixmap(QPixmap::fromImage(m_subject->preview.result(result)));
}

/// What the filter says about its failure comes first.
void KyxFilterDialog::showText(const QString& text)
{
    const QString failure = m_filter->graph()->failure();
    m_preview->setText(failure.isEmpty() ? text : failure);
}

/// The key that ends the typing of a number doesn't apply the filter.
void KyxFilterDialog::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isEnter && qobject_cast<QLineEdit*>(focusWidget())) return;
    QDialog::keyPressEvent(event);
}
