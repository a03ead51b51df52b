#pragma once

#include "graphfilters/KyxLibrary.h"
#include "webapi/ApiInteractor.h"
#include "webapi/KyxenMethods.h"
#include "webapi/ScriptNodeMethods.h"

#include <QDialog>

class QLabel;
class QPushButton;
class QTreeWidget;
class QTreeWidgetItem;

/// Lists what the servers offer and the library lacks, and installs what the user ticks. It begins
/// to ask when it is made; its answers go with it.
class KyxUpdateDialog : public QDialog
{
    Q_OBJECT

public:
    KyxUpdateDialog(const KyxLibrary& library, QWidget* parent);

    /// Opens the dialog once it is known that there is something to install.
    void execIfNeeded();

public slots:
    /// While something is being installed, the first call lets the current download finish.
    void reject() override;

signals:
    void listed();

private:
    struct Offer
    {
        QTreeWidgetItem* item;
        QString name;
        QString version;
        QString id;
        QString uuid;
        bool isScript;
    };

    void createUi();
    void onKyxenListReceived();
    void onScriptListReceived();
    void addOffers(const AbstractApiMethod& list, bool isScript);
    void finishList();
    void selectAll();
    void install();
    void installNext();
    void finishInstallation();
    void save(const AbstractDownloadXMLContentMethod& download, const QString& folder);

    const KyxLibrary& m_library;
    QTreeWidget* m_list;
    QPushButton* m_selectAll;
    QPushButton* m_install;
    QLabel* m_status;

    QList<Offer> m_offers;
    int m_next = 0; ///< the offer to look at
    bool m_isInstalling = false;
    bool m_isStopped = false;
    bool m_isIncomplete = false; ///< a list could not be loaded
    QStringList m_failures;

    DownloadKyxenListMethod m_kyxenList;
    T3DDownloadKYXScriptNodeListMethod m_scriptList;
    DownloadKyxenXMLContentMethod m_kyxenContent;
    DownloadKYXScriptNodeXMLContentMethod m_scriptContent;
    ApiInteractor m_textTo3D;
    ApiInteractor m_contentServer;
};
