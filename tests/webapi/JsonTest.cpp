#include "TestCase.h"

#include "webapi/Json.h"

class JsonTest : public QObject
{
    Q_OBJECT

private slots:
    void readsWhatServersWrite_data()
    {
        QTest::addColumn<QString>("json");
        QTest::addColumn<QVariant>("value");
        QTest::addColumn<bool>("success");
        const QVariantMap a2{{"a", "2"}};
        const QVariantMap none;
        const QVariantList list{"1", "2", "3"};
        const auto row = [](const char* json, const QVariant& value, bool success = true) {
            QTest::newRow(json) << QString(json) << value << success;
        };
        QTest::newRow("null text") << QString() << QVariant() << true;
        row("", {}, false);
        row(" \t\r\n", {}, false);
        row("42", "42");
        row("-0.5e3", "-0.5e3");
        row("1-2", "1-2");
        row("+1", {}, false);
        row("null", {});
        row("trueX", true);
        row("tru", {}, false);
        row("False", {}, false);
        row("[1 2,,3]", list);
        row("[1,2", QVariantList(), false);
        row("{\"a\":1,\"a\":2}", a2);
        row("{,,\"a\" : 2 ,} rest", a2);
        row("{\"a\":2", none, false);
        row("{\"a\" 2}", none, false);
        row("{\"a\":[2}}", none, false);
        row("{\"b\":{\"a\":2},\"c\":false}", QVariantMap{{"b", a2}, {"c", false}});
        row("[\f1]", QVariantList(), false);
        row("{}\f", none);
        row("\"\\\"\\\\\\/\\b\\f\\n\\r\\t\"", "\"\\/\b\f\n\r\t");
        row("\"a\\xb\"", "ab");
        row("\"\\u00e9\\ud83d\\ude00\\uzzzz.\"", QString::fromUtf8("é😀") + QChar(0) + '.');
        row("\"\\u00e", {}, false);
        row("\"\\u00e9", {}, false);
        row("\"a\\", {}, false);
        row("\"a\nb\"", "a\nb");
    }

    void readsWhatServersWrite()
    {
        QFETCH(QString, json);
        bool success;
        QTEST(Json::parse(json, success), "value");
        QTEST(success, "success");
    }

    void knowsEmptyTexts() { QVERIFY(Json::parse("\"\"").toString().isNull()); }

    void refusesDeepNesting()
    {
        bool success;
        Json::parse(QString(250, '[') + QString(250, ']'), success);
        QVERIFY(success);
        QCOMPARE(Json::parse(QString(100'000, '['), success), QVariant(QVariantList()));
        QVERIFY(!success);
    }
};

static const TestCase<JsonTest> jsonTest("JsonTest");
#include "JsonTest.moc"
