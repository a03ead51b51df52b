#include "TestCase.h"

#include "webapi/CloudMethods.h"
#include "webapi/Json.h"
#include "webapi/KyxenMethods.h"
#include "webapi/LoginMethod.h"
#include "webapi/MaterialMethods.h"
#include "webapi/NLPExtensionMethods.h"
#include "webapi/ScriptNodeMethods.h"
#include "webapi/T3DMethods.h"

#include <QTimeZone>

class ApiMethodsTest : public QObject
{
    Q_OBJECT

    /// The names of a body's parameters in their order.
    static QString namesIn(AbstractApiMethod& method)
    {
        const QString body = method.dataDevice()->readAll();
        const QRegularExpression name(body.startsWith("--") ? "; name=\"(\\w+)\""
                                                            : "(?:^|&)(\\w+)=");
        QStringList names;
        for (const auto& match : name.globalMatch(body)) names.append(match.captured(1));
        return names.join(' ');
    }

private slots:
    void initTestCase()
    {
        qputenv("TESSARO_APP_TOKEN", "app");
        qputenv("TESSARO_SECRET_TOKEN", "secret");
        qputenv("TESSARO_CLOUD_SECRET_TOKEN", "cloud");
    }

    void formsEncodeBytes()
    {
        SearchMaterialsMethod method;
        QCOMPARE(method.data(), "app_token=app&secret_token=secret");
        method.setKeyWord(QString::fromUtf8("a b+c~é") + QChar(0) + "lost");
        QCOMPARE(method.data(), "app_token=app&keyword=a%20b%2Bc~%C3%83%C2%A9&secret_token=secret");
    }

    void partsKeepBytes()
    {
        UploadMaterialMethod method;
        const QByteArray type =
            method.request()->header(QNetworkRequest::ContentTypeHeader).toByteArray();
        const QByteArray start = "multipart/form-data; boundary=";
        QVERIFY(type.startsWith(start + QByteArray(27, '-')));
        const QByteArray boundary = type.mid(start.size());
        QCOMPARE(boundary.size(), 59);
        method.setIcon(QByteArray("a\0b", 3));
        const QByteArray part = "--" + boundary + "\r\nContent-Disposition: form-data; name=";
        QCOMPARE(method.data(),
                 part + "\"app_token\"\r\n\r\napp\r\n" + part +
                     "\"icon\"; filename=\"icon\"\r\nContent-Type: image/png\r\n\r\n" +
                     QByteArray("a\0b", 3) + "\r\n" + part +
                     "\"secret_token\"\r\n\r\nsecret\r\n--" + boundary + "--\r\n");
        method.switchMultiPart(false);
        QVERIFY(method.data().startsWith("app_token=app&icon=a&"));
    }

    void cloudCallsHaveTokensOfTheirOwn()
    {
        UploadCloudImageMethod upload;
        upload.setImage("png");
        QCOMPARE(namesIn(upload), "app_token cloud_image secret_token");
        QVERIFY(upload.data().contains("\r\n\r\ncloud\r\n"));
        SendCloudMessageMethod message;
        message.setPriority(-1);
        QCOMPARE(message.data(), "app_token=app&priority=-1");
        UpdateCloudImageMethod update;
        update.setImageId("7");
        QCOMPARE(namesIn(update), "app_token image_id");
    }

    void readsRecords()
    {
        GetFirstKyxenMethod first;
        QVERIFY(!first.isSuccess());
        QCOMPARE(first.id(), 0);
        first.setAnswer(Json::parse(R"({"kyx_en": {"id": 7, "version": 1.25, "icon": "UE5H",
                                        "uuid": "u", "kyx_en_count": 12}})"));
        QVERIFY(first.isSuccess());
        QCOMPARE(first.id(), 7);
        QCOMPARE(first.version(), "1.25");
        QCOMPARE(first.uuid(), "u");
        QCOMPARE(first.name(), "");
        QCOMPARE(first.icon(), "PNG");
        QCOMPARE(first.objectCount(), 12);

        DownloadKyxenMethod download;
        download.setAnswer(Json::parse(R"({"kyxen": {"id": 7.5, "views": "3", "created_by": "Öl",
                                           "created_at": "2013-04-05T06:07:08Z"}})"));
        QCOMPARE(download.id(), 0);
        QCOMPARE(download.views(), 3);
        QCOMPARE(download.createdBy(), QString::fromUtf8("Öl"));
        QCOMPARE(download.createdAt(), QDateTime({2013, 4, 5}, {6, 7, 8}, QTimeZone::utc()));
        download.setAnswer(Json::parse(R"({"kyxen": {"created_at": "05/04/2013"}})"));
        QVERIFY(!download.createdAt().isValid());

        T3DFetchIconMethod icon;
        icon.setAnswer(Json::parse(R"({"icon": "UE5H"})"));
        QCOMPARE(icon.icon(), "PNG");
    }

    void knowsSuccess()
    {
        LoginMethod login;
        const QList<std::pair<const char*, bool>> answers = {
            {"{}", false}, {R"({"user":null})", false}, {R"({"user":""})", false},
            {"[]", false}, {R"({"user":{}})", true},    {R"({"user":false})", true},
        };
        for (const auto& [answer, isSuccess] : answers) {
            login.setAnswer(Json::parse(answer));
            QVERIFY2(login.hasUser() == isSuccess, answer);
        }
    }

    void tellsWhyAnUploadIsRefused()
    {
        const QVariant answer = Json::parse(R"({"message": "no", "nlp_extension": null,
            "errors": {"uuid": ["taken"], "name": ["short", "dull"], "odd": "one"}})");
        const QStringList errors{"name: short", "name: dull", "uuid: taken"};
        UploadKyxenMethod filter;
        filter.setAnswer(answer);
        QCOMPARE(filter.errors(), errors);
        QCOMPARE(filter.message(), "no");
        UploadNLPExtensionMethod extension;
        extension.setAnswer(answer);
        QCOMPARE(extension.errors(), errors);
        QVERIFY(!extension.isSuccess());
    }

    void walksThroughWhatWasFound()
    {
        SearchNLPExtensionMethod search;
        QVERIFY(search.atEnd());
        search.setAnswer("none");
        QVERIFY(search.atEnd());
        search.setAnswer(Json::parse(R"([{"name": "a"}, {"name": "b"}])"));
        QStringList names;
        for (search.first(); !search.atEnd(); search.next()) names.append(search.name());
        QCOMPARE(names, QStringList({"a", "b"}));
        QCOMPARE(search.name(), "");
    }

    void sendsTheUuidThatNamesTheFile()
    {
        DownloadKYXScriptNodeXMLContentMethod method;
        method.setId("7");
        method.setUUID("mine");
        method.setVersion("1.0");
        QCOMPARE(namesIn(method), "app_token id secret_token uuid version");
        method.setAnswer(
            Json::parse(R"({"kyx_script_node": {"uuid": "other", "xml_content": "x"}})"));
        QCOMPARE(method.uuid(), "mine");
        QCOMPARE(method.xmlContent(), "x");
    }
};

static const TestCase<ApiMethodsTest> apiMethodsTest("ApiMethodsTest");
#include "ApiMethodsTest.moc"
