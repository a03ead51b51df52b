#include "app/Help.h"

#include "app/HelpBrowser.h"
#include "hv_utils/hvu_resources.h"

#include <QBoxLayout>
#include <QEvent>
#include <QHelpContentWidget>
#include <QHelpEngine>
#include <QHelpLink>
#include <QScreen>
#include <QSplitter>
#include <QToolButton>

namespace {

constexpr int HISTORY_LENGTH = 20;

QString collectionPath()
{
    return HVUtils::resourcesFolder() + "tessaro_en.qhc";
}

} // namespace

Help::Help(QWidget* parent, const QString& identifier)
    : QDialog(parent)
    , m_engine(std::make_unique<QHelpEngine>(collectionPath()))
    , m_browser(new HelpBrowser(this, m_engine.get()))
    , m_back(createButton("backButton", ":/backward"))
    , m_forward(createButton("forwardButton", ":/forward"))
{
    setObjectName("Help");
    resize(QSize(1257, 689).boundedTo(screen()->availableSize()));
    setSizeGripEnabled(false);
    setTexts();

    auto* toolBar = new QHBoxLayout;
    toolBar->setContentsMargins(12, 0, 0, 0);
    toolBar->addWidget(m_back);
    toolBar->addWidget(m_forward);
    toolBar->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(12, 12, 12, 12);
    layout->setSpacing(0);
    layout->addLayout(toolBar);
    createSplitter();

    connect(m_back, &QToolButton::clicked, this, &Help::goBack);
    connect(m_forward, &QToolButton::clicked, this, &Help::goForward);
    connect(m_browser, &QTextBrowser::anchorClicked, this,
            [this](const QUrl& url) { linkActivated(url); });

    // Installed collections lie where nobody may write.
    m_engine->setReadOnly(true);
    m_engine->setupData();
    showStartPage(identifier);
}

/// The browser asks the engine until its end.
Help::~Help()
{
    delete m_browser;
}

QToolButton* Help::createButton(const char* objectName, const QString& icon)
{
    auto* button = new QToolButton;
    button->setObjectName(objectName);
    button->setIcon(QIcon(icon));
    button->setEnabled(false);
    return button;
}

void Help::createSplitter()
{
    QHelpContentWidget* contents = m_engine->contentWidget();
    contents->setAccessibleName(tr("Contents"));
    contents->setHeaderHidden(true);
    auto* splitter = new QSplitter;
    splitter->addWidget(contents);
    splitter->addWidget(m_browser);
    QSizePolicy policy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    policy.setHorizontalStretch(3);
    m_browser->setSizePolicy(policy);
    // The pages' pictures fit beside it on a screen of 1200 pixels.
    constexpr int CONTENTS_WIDTH = 200;
    splitter->setSizes({CONTENTS_WIDTH, width() - CONTENTS_WIDTH});
    layout()->addWidget(splitter);
    m_browser->setFocus();

    // The contents arrive from a thread, some time after the window.
    connect(
        m_engine->contentModel(), &QHelpContentModel::contentsCreated, this,
        [this, contents] {
            contents->expandToDepth(1);
            markPage();
        },
        Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
    connect(contents->selectionModel(), &QItemSelectionModel::currentChanged, this,
            [this](const QModelIndex& index) { linkActivated(index); });
}

void Help::setTexts()
{
    setWindowTitle(tr("Tessaro Help"));
    m_back->setToolTip(tr("Go backwards in the page history"));
    m_forward->setToolTip(tr("Go forward in the page history"));
    m_back->setAccessibleName(tr("Back"));
    m_forward->setAccessibleName(tr("Forward"));
}

void Help::changeEvent(QEvent* event)
{
    QDialog::changeEvent(event);
    if (event->type() == QEvent::LanguageChange) setTexts();
}

void Help::showStartPage(const QString& identifier)
{
    const QList<QHelpLink> links = m_engine->documentsForIdentifier(identifier);
    const auto first =
        std::min_element(links.cbegin(), links.cend(),
                         [](const auto& a, const auto& b) { return a.title < b.title; });
    if (first != links.cend()) linkActivated(first->url);
}

void Help::linkActivated(const QModelIndex& index)
{
    const QHelpContentItem* item = m_engine->contentModel()->contentItemAt(index);
    if (!item || !item->url().isValid()) return;
    // The mark also follows the page.
    if (item->url().path() != m_browser->source().path()) linkActivated(item->url());
}

void Help::linkActivated(const QUrl& url)
{
    showPage(url);
    m_history.append(url);
    if (m_history.size() > HISTORY_LENGTH) m_history.removeFirst();
    m_backOffset = 0;
    m_forward->setEnabled(false);
    m_back->setEnabled(m_history.size() > 1);
}

void Help::showPage(const QUrl& url)
{
    m_browser->setSource(url);
    markPage();
}

/// In the contents, so that the keys go on from there.
void Help::markPage()
{
    QHelpContentWidget* contents = m_engine->contentWidget();
    const QModelIndex page = contents->indexOf(m_browser->source());
    if (page.isValid()) contents->setCurrentIndex(page);
}

void Help::goBack()
{
    if (m_backOffset + 1 >= m_history.size()) return;
    ++m_backOffset;
    showRecorded();
}

void Help::goForward()
{
    if (m_backOffset == 0) return;
    --m_backOffset;
    showRecorded();
}

void Help::showRecorded()
{
    const qsizetype index = m_history.size() - 1 - m_backOffset;
    showPage(m_history[index]);
    m_back->setEnabled(index > 0);
    m_forward->setEnabled(m_backOffset > 0);
}
