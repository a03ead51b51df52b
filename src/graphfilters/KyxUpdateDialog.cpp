/*
 * Asks one server for a list of filters and then for a list of scripts, shows the entries that the
 * library lacks or has in a lower version, and downloads the ticked ones one at a time. Control
 * runs through signals: each answer starts the next request, and during an installation
 * installNext() and save() call each other by turns, with m_next as the position. The library is
 * only read here, so new files reach it with its next load().
 */
#include "graphfilters/KyxUpdateDialog.h"

#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_xml.h"
#include "webapi/ApiSettings.h"

#include <QDir>
#include <QEventLoop>
#include <QHeaderView>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>
#include <QSaveFile>
#include <QTemporaryFile>
#include <QTreeWidget>
#include <QVBoxLayout>

enum Column { NameColumn, VersionColumn, LocalColumn, InstallColumn };

KyxUpdateDialog::KyxUpdateDialog(const KyxLibrary& library, QWidget* parent)
    : QDialog(parent)
    , m_library(library)
    , m_list(new QTreeWidget)
    , m_selectAll(new QPushButton(tr("Select All")))
    , m_install(new QPushButton(tr("Install")))
    , m_status(new QLabel(tr("Downloading KYX...")))
    , m_textTo3D(ApiSettings::textTo3DServer(), false)
    , m_contentServer(ApiSettings::contentServer(), false)
{
    createUi();
    using Method = AbstractApiMethod;
    connect(&m_kyxenList, &Method::finished, this, &KyxUpdateDialog::onKyxenListReceived);
    connect(&m_scriptList, &Method::finished, this, &KyxUpdateDialog::onScriptListReceived);
    connect(&m_kyxenContent, &Method::finished, this,
            [this] { save(m_kyxenContent, KyxLibrary::templatesLocation()); });
    connect(&m_scriptContent, &Method::finished, this,
            [this] { save(m_scriptContent, KyxLibrary::scriptsLocation()); });
    // The first request goes out last, when the connections that handle its answer exist.
    m_textTo3D.executeMethod(&m_kyxenList);
}

void KyxUpdateDialog::createUi()
{
    setWindowTitle(tr("KYX Filters Download"));
    constexpr QSize SIZE(680, 320);
    resize(SIZE);
    m_list->setHeaderLabels({tr("Name"), tr("Version"), tr("Local"), tr("Install")});
    constexpr int NAME_WIDTH = 300;
    m_list->setColumnWidth(NameColumn, NAME_WIDTH);
    m_list->setRootIsDecorated(false);
    m_list->setAccessibleName(tr("Filters to install"));
    // Names from outside, as long as they like.
    m_status->setTextFormat(Qt::PlainText);
    // The ignored width hint keeps a long name from widening the dialog; the stretch in the row
    // gives the label what the buttons leave.
    m_status->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    // Buttons in a dialog are auto-default buttons, so Enter could otherwise press this one.
    m_selectAll->setAutoDefault(false);
    m_selectAll->setEnabled(false);
    m_install->setEnabled(false);
    auto* close = new QPushButton(tr("Close"));
    connect(m_selectAll, &QPushButton::clicked, this, &KyxUpdateDialog::selectAll);
    connect(m_install, &QPushButton::clicked, this, &KyxUpdateDialog::install);
    connect(close, &QPushButton::clicked, this, &KyxUpdateDialog::reject);

    auto* row = new QHBoxLayout;
    row->addWidget(m_selectAll);
    row->addWidget(m_status, 1);
    row->addWidget(m_install);
    row->addWidget(close);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_list);
    layout->addLayout(row);
}

// Waits in a local event loop for listed(), which comes once; the call therefore has to be made
// before the lists have arrived. Without offers, also after a failed list, the dialog is not
// shown.
void KyxUpdateDialog::execIfNeeded()
{
    QEventLoop listing;
    connect(this, &KyxUpdateDialog::listed, &listing, &QEventLoop::quit);
    // User input is held back during the wait, while the network events that end it still get
    // through.
    listing.exec(QEventLoop::ExcludeUserInputEvents);
    if (!m_offers.isEmpty()) exec();
}

// The lists

void KyxUpdateDialog::onKyxenListReceived()
{
    addOffers(m_kyxenList, false);
    // Asked for even if the first list failed, so that scripts can be offered without filters.
    m_textTo3D.executeMethod(&m_scriptList);
}

void KyxUpdateDialog::onScriptListReceived()
{
    addOffers(m_scriptList, true);
    finishList();
}

void KyxUpdateDialog::addOffers(const AbstractApiMethod& list, bool isScript)
{
    if (list.failed()) {
        m_isIncomplete = true;
        return;
    }
    const QVariantMap entries = list.result().toMap();
    // An empty answer counts as a list with nothing in it. An answer with entries has to contain
    // at least one uuid: a map with just a message text yields no fields, so isList stays false
    // and the list is marked as incomplete.
    bool isList = entries.isEmpty();
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        const QVariantMap fields = entry->toMap();
        Offer offer{nullptr,
                    entry.key(),
                    fields.value("version").toString(),
                    fields.value("id").toString(),
                    fields.value("uuid").toString(),
                    isScript};
        // Servers explain in the same form why they give no list.
        if (offer.uuid.isEmpty()) continue;
        isList = true;
        const GraphFilterPtr filter = isScript ? nullptr : m_library.findTemplateByUuid(offer.uuid);
        const ScriptPtr script = isScript ? m_library.findScriptByUuid(offer.uuid) : nullptr;
        const bool isInstalled = filter || script;
        const QString local = filter ? filter->info().version : script ? script->version : "-";
        // Versions are compared as decimal numbers: 1.5 installed and 1.25 offered means no offer.
        // Text that is not a number counts as 0. What is not installed is offered whatever its
        // version.
        if (isInstalled && local.toDouble() >= offer.version.toDouble()) continue;
        // The tree owns the item and the offer only points to it, so the tree must not be cleared
        // while offers are in use.
        offer.item = new QTreeWidgetItem(m_list, {offer.name, offer.version, local});
        if (filter) offer.item->setIcon(NameColumn, filter->info().objectIcon);
        offer.item->setCheckState(InstallColumn, Qt::Checked);
        m_offers.append(offer);
    }
    if (!isList) m_isIncomplete = true;
}

void KyxUpdateDialog::finishList()
{
    QString status = tr("You will find them under Filter - KYX Filters, KYX Effects");
    if (m_offers.isEmpty())
        status = tr("Everything is installed: Filter - KYX Filters, KYX Effects");
    // Outranks both texts above: with a list missing, nobody can say that everything is installed.
    // Offers from the other list can still be installed.
    if (m_isIncomplete) status = tr("The list could not be loaded");
    m_status->setText(status);
    m_selectAll->setEnabled(!m_offers.isEmpty());
    m_install->setEnabled(!m_offers.isEmpty());
    if (!m_offers.isEmpty()) m_install->setDefault(true);
    emit listed();
}

void KyxUpdateDialog::selectAll()
{
    for (const Offer& offer : std::as_const(m_offers))
        offer.item->setCheckState(InstallColumn, Qt::Checked);
}

// The installation

void KyxUpdateDialog::install()
{
    // The ticks are read one by one during the installation, so they must not change any more.
    // Close stays enabled, as it is the way to stop.
    for (QWidget* widget : std::initializer_list<QWidget*>{m_selectAll, m_list, m_install})
        widget->setEnabled(false);
    m_isInstalling = true;
    installNext();
}

// Skips unticked offers, starts one download and returns; save() calls it again after the answer.
// With three offers and the second unticked, m_next goes from 0 to 1 in save(), to 2 in this loop,
// and to 3 in save(), which ends the run. It must stay on the current offer until then, because
// save() takes the name and kind from it.
void KyxUpdateDialog::installNext()
{
    while (m_next < m_offers.size() && !m_isStopped) {
        const Offer& offer = m_offers[m_next];
        if (offer.item->checkState(InstallColumn) == Qt::Checked) {
            m_status->setText(tr("Installing ") + offer.name);
            const auto post = [&offer](auto& method, ApiInteractor& server) {
                method.setUUID(offer.uuid);
                method.setVersion(offer.version);
                server.executeMethod(&method);
            };
            m_scriptContent.setId(offer.id);
            if (offer.isScript)
                post(m_scriptContent, m_textTo3D);
            else
                post(m_kyxenContent, m_contentServer);
            return;
        }
        ++m_next;
    }
    finishInstallation();
}

/// Whether the program could work with what a server has sent.
static bool isUsable(const QByteArray& content, bool isScript)
{
    if (isScript) {
        const auto document = HVUtils::parsedXml(content);
        return document && document->documentElement().hasAttribute("code");
    }
    // Templates are read from a path, hence the temporary file. Without the flush the reader could
    // miss bytes that are still in the buffer.
    QTemporaryFile file;
    return file.open() && file.write(content) == content.size() && file.flush() &&
           GraphFilter::fromTemplate(file.fileName());
}

/// A filter that works stays until there is a better one.
void KyxUpdateDialog::save(const AbstractDownloadXMLContentMethod& download, const QString& folder)
{
    const QByteArray content = download.xmlContent();
    QSaveFile file(folder + '/' + download.uuid());
    // The conditions run in this order and stop at the first that fails, so nothing is created in
    // the folder until the name and the content have passed. QSaveFile replaces an existing file
    // only on commit.
    const bool isSaved = !download.failed() && download.isSuccess() &&
                         HVUtils::isPlainFileName(download.uuid()) &&
                         isUsable(content, m_offers[m_next].isScript) && QDir().mkpath(folder) &&
                         file.open(QIODevice::WriteOnly) && file.write(content) == content.size() &&
                         HVUtils::commit(&file);
    if (!isSaved) m_failures.append(m_offers[m_next].name);
    // Has to come before installNext(), which would otherwise request the same offer again. A
    // failed offer is passed over too.
    ++m_next;
    installNext();
}

// Also reached after a stop; the dialog then closes as accepted as well.
void KyxUpdateDialog::finishInstallation()
{
    m_isInstalling = false;
    if (m_failures.isEmpty()) {
        m_status->setText(tr("Installation is complete"));
    } else {
        QMessageBox box(QMessageBox::Warning, tr("Warning"),
                        tr("These could not be installed:\n%1").arg(m_failures.join('\n')),
                        QMessageBox::Ok, this);
        // Names from a server could otherwise be taken for rich text.
        box.setTextFormat(Qt::PlainText);
        box.exec();
    }
    accept();
}

// Close, Escape and the window's close button all end here. During an installation the first call
// sets m_isStopped and keeps the dialog open; a second one finds it set and closes at once.
void KyxUpdateDialog::reject()
{
    if (m_isInstalling && !std::exchange(m_isStopped, true))
        m_status->setText(tr("Stopping..."));
    else
        QDialog::reject();
}
