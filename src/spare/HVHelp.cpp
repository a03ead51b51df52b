#include "spare/HVHelp.h"

#include "spare/HVHelpBrowser.h"
#include "spare/HVTabWidget.h"

#include <QBoxLayout>
#include <QHelpContentWidget>
#include <QHelpEngine>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QSplitter>
#include <QTextDocument>
#include <QToolButton>

namespace {

bool containsAll(const QString& text, const QStringList& words)
{
    return std::all_of(words.cbegin(), words.cend(), [&](const QString& word) {
        return text.contains(word, Qt::CaseInsensitive);
    });
}

} // namespace

HVHelp::HVHelp(const QString& collection, QWidget* parent)
    : QDialog(parent)
    , m_engine(std::make_unique<QHelpEngine>(collection))
    , m_browser(new HVHelpBrowser(this, m_engine.get()))
    , m_resultCount(new QLabel)
    , m_results(new QListWidget)
{
    setObjectName("HVHelp");
    setWindowTitle(tr("Help"));
    m_engine->setReadOnly(true);
    m_engine->setupData();

    QHelpContentWidget* contents = m_engine->contentWidget();
    connect(contents, &QHelpContentWidget::linkActivated, m_browser,
            [this](const QUrl& url) { m_browser->setSource(url); });
    auto* tabs = new HVTabWidget;
    tabs->setObjectName("tabWidget");
    tabs->addTab(contents, tr("Content"));
    tabs->addTab(createSearchPage(), tr("Search"));
    auto* splitter = new QSplitter;
    splitter->addWidget(tabs);
    splitter->addWidget(m_browser);
    splitter->setStretchFactor(1, 3);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(createToolBar());
    layout->addWidget(splitter, 1);
}

/// The browser asks the engine until its end.
HVHelp::~HVHelp()
{
    delete m_browser;
}

QWidget* HVHelp::createToolBar()
{
    auto* toolBar = new QWidget;
    auto* row = new QHBoxLayout(toolBar);
    row->setContentsMargins({});
    const auto add = [&](const char* objectName, const QString& text, const QString& icon) {
        auto* button = new QToolButton;
        button->setObjectName(objectName);
        button->setAccessibleName(text);
        button->setIcon(QIcon(icon));
        button->setEnabled(false);
        row->addWidget(button);
        return button;
    };
    QToolButton* back = add("backButton", tr("Back"), ":/backward");
    QToolButton* forward = add("forwardButton", tr("Forward"), ":/forward");
    row->addStretch();
    connect(back, &QToolButton::clicked, m_browser, &QTextBrowser::backward);
    connect(forward, &QToolButton::clicked, m_browser, &QTextBrowser::forward);
    connect(m_browser, &QTextBrowser::backwardAvailable, back, &QWidget::setEnabled);
    connect(m_browser, &QTextBrowser::forwardAvailable, forward, &QWidget::setEnabled);
    return toolBar;
}

QWidget* HVHelp::createSearchPage()
{
    auto* page = new QWidget;
    auto* field = new QLineEdit;
    field->setAccessibleName(tr("Search"));
    auto* column = new QVBoxLayout(page);
    column->addWidget(field);
    column->addWidget(m_resultCount);
    column->addWidget(m_results);
    connect(field, &QLineEdit::returnPressed, this, [this, field] { search(field->text()); });
    connect(m_results, &QListWidget::itemClicked, m_browser, [this](const QListWidgetItem* item) {
        m_browser->setSource(item->data(Qt::UserRole).toUrl());
    });
    return page;
}

/// Lists the pages that contain all words. The engine's own index would need a folder to write to.
void HVHelp::search(const QString& text)
{
    m_results->clear();
    const QStringList words = text.split(' ', Qt::SkipEmptyParts);
    if (words.isEmpty()) return m_resultCount->clear();
    for (const QString& space : m_engine->registeredDocumentations()) {
        for (const QUrl& url : m_engine->files(space, QString(), "html")) {
            QTextDocument page;
            page.setHtml(QString::fromUtf8(m_engine->fileData(url)));
            if (!containsAll(page.toPlainText(), words)) continue;
            const QString title = page.metaInformation(QTextDocument::DocumentTitle);
            auto* item = new QListWidgetItem(title, m_results);
            item->setData(Qt::UserRole, url);
        }
    }
    m_resultCount->setText(tr("Search Results: %1").arg(m_results->count()));
}
