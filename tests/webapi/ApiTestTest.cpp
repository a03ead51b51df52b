#include "TestCase.h"

#include "ApiServer.h"
#include "webapi/ApiTest.h"
#include "webapi/TestAccessManager.h"

/// The developers' test of all calls, tested.
class ApiTestTest : public QObject
{
    Q_OBJECT

    static inline QStringList lines;

    static void keep(QtMsgType, const QMessageLogContext&, const QString& line)
    {
        lines.append(line);
    }

private slots:
    void init()
    {
        lines.clear();
        m_handler = qInstallMessageHandler(keep);
    }
    void cleanup() { qInstallMessageHandler(m_handler); }

    void survivesAMissingServer()
    {
        ApiTest test;
        test.startTest();
        QTRY_VERIFY(lines.contains("isSucces false"));
        QCOMPARE(lines.first(2),
                 QStringList({"Download Kyxen method test", "Download Kyxen finished"}));
        QVERIFY(lines.contains("name \"\""));
        QVERIFY(lines.contains("views 0"));
    }

    void runsItsQueueAndKeepsSecrets()
    {
        ApiServer server;
        server.serveTheProgram();
        qputenv("TESSARO_SECRET_TOKEN", "SECRET1");
        qputenv("TESSARO_SAMPLE_PASSWORD", "SECRET2");
        qputenv("TESSARO_SAMPLE_ICON_FILE", testData("../catalogue/test-invert").toUtf8());
        server.answers["get_user_session"] = {R"({"user": {"city": "Rome"}})"};
        server.answers["get_first_material"] = {
            R"({"material": {"id": 7, "uuid": "seven", "version": "1.5"}})"};
        server.answers["search_objects"] = {R"([{"name": "one"}, {"name": "two"}])"};
        server.answers["upload_object"] = {R"({"object": null, "message": "full"})"};
        ApiTest test;
        for (int number = ApiTest::Login; number <= ApiTest::SearchNLPExtension; ++number)
            test.add(ApiTest::Test(number));
        test.methodFinished();
        QCOMPARE(QCoreApplication::exec(), 0);

        QCOMPARE(server.requests.size(), 19);
        QVERIFY(server.requests[0].body.contains("password=SECRET2&secret_token=SECRET1"));
        QVERIFY(server.requests[6].body.endsWith("&uuid=seven&version=1.5"));
        QVERIFY(server.requests[11].body.contains("id=7&"));
        for (const char* line : {"city: \"Rome\"", "name \"two\"", "message \"full\""})
            QVERIFY2(lines.contains(line), line);
        QVERIFY(!lines.join('\n').contains("SECRET"));
    }

    void countsRequests()
    {
        TestAccessManager manager(nullptr);
        ApiServer server;
        QSignalSpy finished(&manager, &QNetworkAccessManager::finished);
        manager.get(QNetworkRequest(server.address()));
        QVERIFY(finished.wait());
        QCOMPARE(lines, QStringList("request created"));
        QCOMPARE(server.requests.size(), 1);
    }

private:
    QtMessageHandler m_handler = nullptr;
};

static const TestCase<ApiTestTest> apiTestTest("ApiTestTest");
#include "ApiTestTest.moc"
