#include "TestCase.h"

#include "ApiServer.h"
#include "webapi/ApiInteractor.h"
#include "webapi/KyxenMethods.h"
#include "webapi/LoginMethod.h"
#include "webapi/ScriptNodeMethods.h"

class ApiInteractorTest : public QObject
{
    Q_OBJECT

    /// Posts and waits for the answer.
    static void run(ApiInteractor& interactor, AbstractApiMethod& method)
    {
        QSignalSpy finished(&method, &AbstractApiMethod::finished);
        interactor.executeMethod(&method);
        QVERIFY(finished.wait());
        QCOMPARE(finished.size(), 1);
    }

private slots:
    void sendsWhatServersExpect()
    {
        qputenv("TESSARO_APP_TOKEN", QByteArray(128, 'a'));
        qputenv("TESSARO_SECRET_TOKEN", QByteArray(128, 'b'));
        ApiServer server;
        server.answers["get_available_kyxen"] = {
            R"({"Öl": {"version": "2.0", "id": "7", "uuid": "abc"}})"};
        ApiInteractor interactor(server.address(), false);
        DownloadKyxenListMethod list;
        run(interactor, list);
        QVERIFY(!list.failed());
        const QVariantMap entry{{"version", "2.0"}, {"id", "7"}, {"uuid", "abc"}};
        QCOMPARE(list.result(), QVariant(QVariantMap{{QString::fromUtf8("Öl"), entry}}));

        const ApiServer::Request request = server.requests.value(0);
        QVERIFY(request.head.startsWith("POST /api/get_available_kyxen HTTP/1.1\r\n"));
        QCOMPARE(request.header("Connection"), "keep-alive");
        QCOMPARE(request.header("Content-Type"), "application/x-www-form-urlencoded");
        QCOMPARE(request.header("Content-Length"), QByteArray::number(request.body.size()));
        QCOMPARE(request.body,
                 "app_token=" + QByteArray(128, 'a') + "&secret_token=" + QByteArray(128, 'b'));
    }

    void filesArriveByteForByte()
    {
        const QByteArray file = "<a b=\"é\"/>\n";
        ApiServer server;
        ApiInteractor interactor(server.address(), false);
        DownloadKYXScriptNodeXMLContentMethod method;
        for (const char* letter : {"é", "\\u00e9"}) {
            server.answers["download_kyx_script_xml_content"] = {
                "{\"kyx_script_node\": {\"xml_content\": \"<a b=\\\"" + QByteArray(letter) +
                "\\\"/>\\n\"}}"};
            run(interactor, method);
            QCOMPARE(method.xmlContent(), file);
        }
    }

    void tellsFailures_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("reason");
        QTest::newRow("refused") << QByteArray("{}") << 500 << "The server answers: 500 Answer";
        QTest::newRow("empty") << QByteArray() << 200 << "The server's answer cannot be read.";
        QTest::newRow("no JSON") << QByteArray("<html>") << 200
                                 << "The server's answer cannot be read.";
        QTest::newRow("own words") << QByteArray(R"({"errors": "Closed."})") << 503 << "Closed.";
    }

    void tellsFailures()
    {
        QFETCH(QByteArray, body);
        QFETCH(int, status);
        ApiServer server;
        server.answers["download_kyxen_xml_content"] = {body, status};
        ApiInteractor interactor(server.address(), false);
        DownloadKyxenXMLContentMethod method;
        run(interactor, method);
        QVERIFY(method.failed());
        QTEST(method.errorText(), "reason");
        QVERIFY(!method.isSuccess());

        server.answers.clear();
        method.setUUID("test-invert");
        run(interactor, method);
        QVERIFY(!method.failed());
        QVERIFY(method.isSuccess());
    }

    void tellsThatNobodyAnswers()
    {
        ApiServer server;
        ApiInteractor interactor(server.address(), false);
        server.stop();
        DownloadKyxenListMethod list;
        run(interactor, list);
        QVERIFY(list.failed());
    }

    void endsAnswersWithoutEnd()
    {
        ApiServer server;
        server.answers["get_available_kyxen"] = {QByteArray(1 << 20, ' '), 200, {}, true};
        ApiInteractor interactor(server.address(), false);
        DownloadKyxenListMethod list;
        QSignalSpy finished(&list, &AbstractApiMethod::finished);
        interactor.executeMethod(&list);
        QVERIFY(finished.wait(60000));
        QCOMPARE(list.errorText(), "The server's answer is too long.");
    }

    void sendsNothingToWhereItIsRedirected()
    {
        ApiServer server;
        ApiServer other;
        const QByteArray address = "Location: " + other.address().toUtf8() + "get_user_session\r\n";
        server.answers["get_user_session"] = {{}, 307, address};
        ApiInteractor interactor(server.address(), false);
        LoginMethod login;
        login.setPassword("secret");
        run(interactor, login);
        QVERIFY(login.failed());
        QCOMPARE(server.requests.size(), 1);
        QVERIFY(other.requests.isEmpty());
    }

    void onlyTheLatestPostCounts()
    {
        ApiServer first;
        ApiServer second;
        first.isHolding = true;
        second.answers["get_available_kyxen"] = {"[2]"};
        ApiInteractor one(first.address(), false);
        ApiInteractor two(second.address(), false);
        DownloadKyxenListMethod list;
        QSignalSpy finished(&list, &AbstractApiMethod::finished);
        one.executeMethod(&list);
        QTRY_COMPARE(first.requests.size(), 1);
        one.executeMethod(&list);
        QTRY_COMPARE(first.requests.size(), 2);
        two.executeMethod(&list);
        first.release();
        QVERIFY(finished.wait());
        QTest::qWait(50);
        QCOMPARE(finished.size(), 1);
        QCOMPARE(list.result(), QVariant(QVariantList{"2"}));
    }

    void listenersMayDoAnything()
    {
        ApiServer server;
        auto interactor = std::make_unique<ApiInteractor>(server.address(), false);
        auto list = std::make_unique<DownloadKyxenListMethod>();
        int count = 0;
        connect(list.get(), &AbstractApiMethod::finished, this, [&] {
            if (++count == 1) {
                interactor->executeMethod(list.get());
            } else {
                interactor.reset();
                list.release()->deleteLater();
            }
        });
        interactor->executeMethod(list.get());
        QTRY_VERIFY(!list);
        QCOMPARE(count, 2);
    }

    void callsMayDieWhileTheyRun()
    {
        ApiServer server;
        server.isHolding = true;
        ApiInteractor interactor(server.address(), false);
        {
            DownloadKyxenListMethod list;
            interactor.executeMethod(&list);
            QTRY_COMPARE(server.requests.size(), 1);
        }
        server.release();
        DownloadKyxenListMethod next;
        run(interactor, next);
        QVERIFY(!next.failed());
    }

    void theShippedCatalogueAnswersWithoutServers()
    {
        const QString folder = testData("../catalogue");
        qputenv("TESSARO_CATALOGUE", folder.toUtf8());
        ApiInteractor interactor({}, false);
        DownloadKyxenListMethod filters;
        run(interactor, filters);
        const QVariantMap filter = filters.result().toMap().value("Test invert").toMap();
        QCOMPARE(filter.value("uuid"), "test-invert");
        QCOMPARE(filter.value("version"), "01.000");
        T3DDownloadKYXScriptNodeListMethod scripts;
        run(interactor, scripts);
        QCOMPARE(scripts.result().toMap().keys(), QStringList("Test script"));

        DownloadKyxenXMLContentMethod download;
        download.setUUID("test-invert");
        run(interactor, download);
        QFile file(folder + "/test-invert");
        QVERIFY(file.open(QIODevice::ReadOnly));
        QCOMPARE(download.xmlContent(), file.readAll());
        download.setUUID("../test-invert");
        run(interactor, download);
        QVERIFY(download.failed());

        LoginMethod login;
        run(interactor, login);
        QVERIFY(login.failed());

        qputenv("TESSARO_CONTENT_SERVER", "https://localhost/api/");
        run(interactor, filters);
        QVERIFY(filters.failed());
        QVERIFY(!filters.result().toMap().contains("Test invert"));
    }
};

static const TestCase<ApiInteractorTest> apiInteractorTest("ApiInteractorTest");
#include "ApiInteractorTest.moc"
