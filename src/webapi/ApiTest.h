#pragma once

#include "webapi/ApiInteractor.h"
#include "webapi/KyxenMethods.h"
#include "webapi/LoginMethod.h"
#include "webapi/MaterialMethods.h"
#include "webapi/NLPExtensionMethods.h"
#include "webapi/ObjectMethods.h"

/// For developers: tries the content server's calls one after another and writes what they bring as
/// debug lines. What it sends stands in servers.ini under "sample". When the last test has ended,
/// so does the program's event loop; the graph filters' tests stop there without ending it.
class ApiTest : public QObject
{
    Q_OBJECT

public:
    enum Test {
        Login,
        GetFirstMaterial,
        GetFirstObject,
        UploadMaterial,
        UploadObject,
        DownloadMaterial,
        DownloadMaterialXMLContent,
        DownloadObjectXMLContent,
        DownloadObject,
        SearchObjects,
        SearchMaterials,
        GetNextMaterial,
        GetNextObject,
        UploadNLPExtension,
        GetFirstNLPExtension,
        GetNextNLPExtension,
        DownloadNLPExtension,
        DownloadNLPXmlContent,
        SearchNLPExtension,
        DownloadKyxen,
        DownloadKyxenXMLContent,
        GetFirstKyxen,
        GetNextKyxen,
        UploadKyxen
    };

    explicit ApiTest(QObject* parent = nullptr);

    /// Puts a test at the end of the queue; methodFinished() starts the first.
    void add(Test test) { m_tests.append(test); }

public slots:
    void startTest();
    void loginMethodFinished();
    void getFirstMaterialFinished();
    void UploadMaterialFinished();
    void UploadObjectFinished();
    void DownloadMaterialFinished();
    void DownloadMaterialXMLContentFinished();
    void DownloadObjectXMLContentFinished();
    void DownloadObjectFinished();
    void GetFirstObjectFinished();
    void SearchObjectsFinished();
    void SearchMaterialsFinished();
    void GetNextMaterialFinished();
    void GetNextObjectFinished();
    void UploadNLPExtensionFinished();
    void GetFirstNlpFinished();
    void GetNextNlpFinished();
    void DownloadNlpFinished();
    void DownloadNlpXmlContentFinished();
    void NlpSearchFinished();
    void DownloadKyxenMethodFinished();
    void DownloadKyxenXMLContentMethodFinished();
    void GetFirstKyxenMethodFinished();
    void GetNextKyxenMethodFinished();
    void UploadKyxenMethodFinished();
    void methodFinished();

private:
    /// The test's call, ready to be posted; null when a file for it is missing.
    AbstractApiMethod* prepared(Test test);

    QList<Test> m_tests;
    ApiInteractor m_interactor;
    LoginMethod m_login;
    GetFirstMaterialMethod m_firstMaterial;
    UploadMaterialMethod m_uploadMaterial;
    UploadObjectMethod m_uploadObject;
    DownloadMaterialMethod m_downloadMaterial;
    DownloadMaterialXMLContentMethod m_materialXml;
    DownloadObjectXMLContentMethod m_objectXml;
    DownloadObjectMethod m_downloadObject;
    GetFirstObjectMethod m_firstObject;
    SearchObjectsMethod m_searchObjects;
    SearchMaterialsMethod m_searchMaterials;
    GetNextMaterialMethod m_nextMaterial;
    GetNextObjectMethod m_nextObject;
    UploadNLPExtensionMethod m_uploadNlp;
    GetFirstNLPExtensionMethod m_firstNlp;
    GetNextNLPExtensionMethod m_nextNlp;
    DownloadNLPExtensionMethod m_downloadNlp;
    DownloadNLPXmlContentMethod m_nlpXml;
    SearchNLPExtensionMethod m_searchNlp;
    DownloadKyxenMethod m_downloadKyxen;
    DownloadKyxenXMLContentMethod m_kyxenXml;
    GetFirstKyxenMethod m_firstKyxen;
    GetNextKyxenMethod m_nextKyxen;
    UploadKyxenMethod m_uploadKyxen;
};
