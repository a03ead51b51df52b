#include "webapi/ApiTest.h"

#include "webapi/ApiSettings.h"

#include <QCoreApplication>
#include <QDebug>
#include <QFile>
#include <QUuid>

using ApiSettings::sample;

namespace {

/// In the order of the tests' numbers.
constexpr const char* TITLES[] = {
    "Login method test",
    "Get first matarial test",
    "Get first object test",
    "Upload material test",
    "Upload object test",
    "Download material test",
    "Download material XML content test",
    "Download object XML content test",
    "Download object test",
    "Search Objects test",
    "Search Materials test",
    "Get Next Material test",
    "Get Next Object test",
    "Upload NLP extension test",
    "Get First NLP test",
    "Get Next NLP test",
    "Download NLP test",
    "Download NLP XML content test",
    "Search Nlp method test",
    "Download Kyxen method test",
    "Download Kyxen XML Content method test",
    "Get first Kyxen method test",
    "Get next Kyxen method test",
    "Upload Kyxen method test",
};

/// A debug line for each label and its value.
template <class Value, class... Rest>
void print(const char* label, const Value& value, const Rest&... rest)
{
    qDebug() << label << value;
    if constexpr (sizeof...(rest) > 0) print(rest...);
}

template <class Method>
const char* succes(const Method& method)
{
    return method.isSuccess() ? "succes" : "false";
}

template <class Method>
const char* truth(const Method& method)
{
    return method.isSuccess() ? "true" : "false";
}

void printRecord(const AbstractDownloadMethod& method)
{
    print("name", method.name(), "uuid", method.uuid(), "id", method.id(), "icon", method.icon(),
          "version", method.version());
}

void printItem(const AbstractItemDownloadMethod& method)
{
    print("name", method.name(), "created_at", method.createdAt(), "uuid", method.uuid(), "views",
          method.views(), "created_by", method.createdBy(), "id", method.id(), "icon",
          method.icon(), "version", method.version(), "user_id", method.userID(), "isSucces",
          succes(method));
}

void printContent(const AbstractDownloadXMLContentMethod& method)
{
    print("id", method.id(), "uuid", method.uuid(), "xml_content", method.xmlContent());
}

void printUpload(const AbstractUploadMethod& method)
{
    print("name", method.name(), "uuid", method.uuid(), "version", method.version(), "message",
          method.message());
}

void printFound(AbstractSearchMethod& method)
{
    for (method.first(); !method.atEnd(); method.next())
        print("name", method.name(), "uuid", method.uuid(), "version", method.version());
}

void dumpNlpDownloadMethod(const AbstractNLPDownloadMethod& method)
{
    print("Success: ", truth(method), "name:", method.name(), "created at: ", method.createdAt(),
          "uuid:", method.uuid(), "id: ", method.id(), "user_id:", method.userId(),
          "version:", method.version(), "supported language:", method.supportedLanguage(),
          "nlp type:", method.nlpType());
}

/// The bytes of a sample file, or nothing and a debug line.
QByteArray sampleFile(const QString& name, const char* complaint)
{
    QFile file(sample(name));
    if (file.open(QIODevice::ReadOnly)) return file.readAll();
    qDebug("%s", complaint);
    return {};
}

/// Null without an icon.
AbstractApiMethod* filled(AbstractUploadMethod& method)
{
    const QByteArray icon = sampleFile("icon-file", "error open file");
    if (icon.isEmpty()) return nullptr;
    method.setName(sample("name"));
    method.setCreator(sample("creator"));
    method.setUUID(sample("uuid"));
    method.setVersion(sample("version"));
    method.setXMLContent(sampleFile("xml-file", "file not opened"));
    method.setIcon(icon);
    method.setUserID(sample("user-id"));
    return &method;
}

AbstractApiMethod* filled(UploadNLPExtensionMethod& method)
{
    method.setName(sample("name"));
    method.setNLPType(sample("nlp-type"));
    method.setSupportedLanguage(sample("nlp-language"));
    method.setUUID(QUuid::createUuid().toString());
    method.setVersion(sample("version"));
    method.setUserID(sample("user-id"));
    method.setXMLContent(sampleFile("xml-file", "file not opened"));
    return &method;
}

AbstractApiMethod* filled(LoginMethod& method)
{
    method.setLogin(sample("login"));
    method.setPassword(sample("password"));
    return &method;
}

AbstractApiMethod* filled(AbstractSearchMethod& method)
{
    method.setKeyWord(sample("keyword"));
    return &method;
}

/// Asks for an item by its uuid and version.
template <class Method>
AbstractApiMethod* asking(Method& method, const QString& uuid, const QString& version)
{
    method.setUUID(uuid);
    method.setVersion(version);
    return &method;
}

} // namespace

ApiTest::ApiTest(QObject* parent)
    : QObject(parent)
    , m_interactor(ApiSettings::contentServer(), false)
{
    const std::pair<AbstractApiMethod*, void (ApiTest::*)()> results[] = {
        {&m_login, &ApiTest::loginMethodFinished},
        {&m_firstMaterial, &ApiTest::getFirstMaterialFinished},
        {&m_uploadMaterial, &ApiTest::UploadMaterialFinished},
        {&m_uploadObject, &ApiTest::UploadObjectFinished},
        {&m_downloadMaterial, &ApiTest::DownloadMaterialFinished},
        {&m_materialXml, &ApiTest::DownloadMaterialXMLContentFinished},
        {&m_objectXml, &ApiTest::DownloadObjectXMLContentFinished},
        {&m_downloadObject, &ApiTest::DownloadObjectFinished},
        {&m_firstObject, &ApiTest::GetFirstObjectFinished},
        {&m_searchObjects, &ApiTest::SearchObjectsFinished},
        {&m_searchMaterials, &ApiTest::SearchMaterialsFinished},
        {&m_nextMaterial, &ApiTest::GetNextMaterialFinished},
        {&m_nextObject, &ApiTest::GetNextObjectFinished},
        {&m_uploadNlp, &ApiTest::UploadNLPExtensionFinished},
        {&m_firstNlp, &ApiTest::GetFirstNlpFinished},
        {&m_nextNlp, &ApiTest::GetNextNlpFinished},
        {&m_downloadNlp, &ApiTest::DownloadNlpFinished},
        {&m_nlpXml, &ApiTest::DownloadNlpXmlContentFinished},
        {&m_searchNlp, &ApiTest::NlpSearchFinished},
        {&m_downloadKyxen, &ApiTest::DownloadKyxenMethodFinished},
        {&m_kyxenXml, &ApiTest::DownloadKyxenXMLContentMethodFinished},
        {&m_firstKyxen, &ApiTest::GetFirstKyxenMethodFinished},
        {&m_nextKyxen, &ApiTest::GetNextKyxenMethodFinished},
        {&m_uploadKyxen, &ApiTest::UploadKyxenMethodFinished},
    };
    bool startsTheNext = true;
    for (const auto& [method, slot] : results) {
        connect(method, &AbstractApiMethod::finished, this, slot);
        if (startsTheNext)
            connect(method, &AbstractApiMethod::finished, this, &ApiTest::methodFinished);
        if (method == &m_searchNlp) startsTheNext = false;
    }
}

void ApiTest::startTest()
{
    add(DownloadKyxen);
    methodFinished();
}

void ApiTest::methodFinished()
{
    if (m_tests.isEmpty()) {
        QCoreApplication::exit(0);
        return;
    }
    const Test test = m_tests.takeFirst();
    qDebug("%s", TITLES[test]);
    if (AbstractApiMethod* method = prepared(test)) m_interactor.executeMethod(method);
}

AbstractApiMethod* ApiTest::prepared(Test test)
{
    switch (test) {
    case Login:
        return filled(m_login);
    case GetFirstMaterial:
        return &m_firstMaterial;
    case GetFirstObject:
        return &m_firstObject;
    case UploadMaterial:
        return filled(m_uploadMaterial);
    case UploadObject:
        return filled(m_uploadObject);
    case DownloadMaterial:
        return asking(m_downloadMaterial, sample("uuid"), sample("version"));
    case DownloadMaterialXMLContent:
        return asking(m_materialXml, m_firstMaterial.uuid(), m_firstMaterial.version());
    case DownloadObjectXMLContent:
        return asking(m_objectXml, m_firstObject.uuid(), m_firstObject.version());
    case DownloadObject:
        return asking(m_downloadObject, sample("uuid"), sample("version"));
    case SearchObjects:
        return filled(m_searchObjects);
    case SearchMaterials:
        return filled(m_searchMaterials);
    case GetNextMaterial:
        m_nextMaterial.setID(QString::number(m_firstMaterial.id()));
        return &m_nextMaterial;
    case GetNextObject:
        m_nextObject.setID(QString::number(m_firstObject.id()));
        return &m_nextObject;
    case UploadNLPExtension:
        return filled(m_uploadNlp);
    case GetFirstNLPExtension:
        return &m_firstNlp;
    case GetNextNLPExtension:
        m_nextNlp.setId(m_firstNlp.id());
        return &m_nextNlp;
    case DownloadNLPExtension:
        m_downloadNlp.setUuid(m_firstNlp.uuid());
        m_downloadNlp.setVersion(m_firstNlp.version());
        return &m_downloadNlp;
    case DownloadNLPXmlContent:
        m_nlpXml.setUuid(m_firstNlp.uuid());
        return &m_nlpXml;
    case SearchNLPExtension:
        return filled(m_searchNlp);
    case DownloadKyxen:
        return asking(m_downloadKyxen, sample("uuid"), sample("version"));
    case DownloadKyxenXMLContent:
        m_kyxenXml.setUUID(sample("uuid"));
        return &m_kyxenXml;
    case GetFirstKyxen:
        return &m_firstKyxen;
    case GetNextKyxen:
        m_nextKyxen.setID(sample("id"));
        return &m_nextKyxen;
    case UploadKyxen:
        return filled(m_uploadKyxen);
    }
    return nullptr;
}

void ApiTest::loginMethodFinished()
{
    qDebug("login method finished, retrieved data:");
    print("city:", m_login.city(), "name:", m_login.name(), "country:", m_login.country(),
          "postalCode:", m_login.postalCode(), "failedLoginCount:", m_login.failedLoginCount(),
          "userId:", m_login.userId(), "currentLoginAt:", m_login.currentLoginAt(),
          "loginCount:", m_login.loginCount(), "lastLoginAt:", m_login.lastLoginAt(),
          "email:", m_login.email());
}

void ApiTest::getFirstMaterialFinished()
{
    qDebug("Get first material finished");
    printRecord(m_firstMaterial);
    print("isSucces", succes(m_firstMaterial));
}

void ApiTest::UploadMaterialFinished()
{
    qDebug("Upload material finished, retrieved data:");
    printUpload(m_uploadMaterial);
    print("errors", m_uploadMaterial.errors(), "isSucces", succes(m_uploadMaterial));
}

void ApiTest::UploadObjectFinished()
{
    qDebug("Upload object finished, retrieved data");
    printUpload(m_uploadObject);
    print("isSucces", succes(m_uploadObject));
}

void ApiTest::DownloadMaterialFinished()
{
    qDebug("Download material finished, retrieved data");
    printItem(m_downloadMaterial);
}

void ApiTest::DownloadMaterialXMLContentFinished()
{
    qDebug("Download material XML content finished");
    printContent(m_materialXml);
    print("isSucces", succes(m_materialXml));
}

void ApiTest::DownloadObjectXMLContentFinished()
{
    qDebug("Download object XML content finished");
    printContent(m_objectXml);
    print("isSuccess", succes(m_objectXml));
}

void ApiTest::DownloadObjectFinished()
{
    qDebug("Download object finished, retrieved data");
    printItem(m_downloadObject);
}

void ApiTest::GetFirstObjectFinished()
{
    qDebug("get first object finished");
    printRecord(m_firstObject);
    print("isSucces", succes(m_firstObject));
}

void ApiTest::SearchObjectsFinished()
{
    qDebug("search objects finished");
    printFound(m_searchObjects);
}

void ApiTest::SearchMaterialsFinished()
{
    qDebug("search materials finished, objects:");
    printFound(m_searchMaterials);
}

void ApiTest::GetNextMaterialFinished()
{
    qDebug("get next material test finished");
    printRecord(m_nextMaterial);
    print("isSucces", succes(m_nextMaterial));
}

void ApiTest::GetNextObjectFinished()
{
    qDebug("get next object test finished");
    printRecord(m_nextObject);
    print("isSucces", succes(m_nextObject));
}

void ApiTest::UploadNLPExtensionFinished()
{
    qDebug("Upload NLP extension finished");
    print("Is success: ", truth(m_uploadNlp), "Message: ", m_uploadNlp.message(),
          "Errors: ", m_uploadNlp.errors());
}

void ApiTest::GetFirstNlpFinished()
{
    qDebug("Get first NLP finished");
    dumpNlpDownloadMethod(m_firstNlp);
}

void ApiTest::GetNextNlpFinished()
{
    qDebug("Get next NLP finished");
    dumpNlpDownloadMethod(m_nextNlp);
}

void ApiTest::DownloadNlpFinished()
{
    qDebug("Download NLP finished");
    dumpNlpDownloadMethod(m_downloadNlp);
}

void ApiTest::DownloadNlpXmlContentFinished()
{
    qDebug("Download NLP XML content finished");
    print("isSuccess: ", truth(m_nlpXml), "XML: ", m_nlpXml.xmlContent());
}

void ApiTest::NlpSearchFinished()
{
    qDebug("Nlp search finished");
    for (m_searchNlp.first(); !m_searchNlp.atEnd(); m_searchNlp.next())
        qDebug() << "name: " << m_searchNlp.name() << "; uuid: " << m_searchNlp.uuid()
                 << "; version: " << m_searchNlp.version();
}

void ApiTest::DownloadKyxenMethodFinished()
{
    qDebug("Download Kyxen finished");
    printItem(m_downloadKyxen);
}

void ApiTest::DownloadKyxenXMLContentMethodFinished()
{
    qDebug("Download Kyxen XML Content finished");
    printContent(m_kyxenXml);
    print("isSucces", succes(m_kyxenXml), "Success: ", truth(m_kyxenXml));
}

void ApiTest::GetFirstKyxenMethodFinished()
{
    qDebug("Get first Kyxen finished");
    printRecord(m_firstKyxen);
    print("count", m_firstKyxen.objectCount(), "isSucces", succes(m_firstKyxen));
}

void ApiTest::GetNextKyxenMethodFinished()
{
    qDebug("Get next Kyxen finished");
    printRecord(m_nextKyxen);
    print("isSucces", succes(m_nextKyxen));
}

void ApiTest::UploadKyxenMethodFinished()
{
    qDebug("Upload Kyxen finished");
    printUpload(m_uploadKyxen);
    print("isSucces", succes(m_uploadKyxen));
}
