#include "TestCase.h"

#include "hv_utils/Unit.h"

class UnitsTest : public QObject
{
    Q_OBJECT

private slots:
    void namesAndValues()
    {
        QCOMPARE(UnitsOperation::allUnits(), QStringList({"Centimeters", "Inches", "Millimeters",
                                                          "Picas", "Pixels", "Points"}));
        QCOMPARE(UnitsOperation::fromStringToEnum("Inches"), Units::Inches);
        QCOMPARE(UnitsOperation::fromStringToEnum("inches"), Units::Pixels);
        QCOMPARE(UnitsOperation::fromEnumToString(Units::Percents), "Percents");
        QVERIFY(UnitsOperation::fromEnumToString(Units::UnitsType(7)).isNull());
        QVERIFY(!Unit("Cubits").isValid());
    }

    void conversions_data()
    {
        QTest::addColumn<QString>("unit");
        QTest::addColumn<double>("pixels");
        QTest::addColumn<double>("inches");
        QTest::newRow("pixels") << "Pixels" << 1.0 << 1 / 300.0;
        QTest::newRow("inches") << "Inches" << 300.0 << 1.0;
        QTest::newRow("centimetres") << "Centimeters" << 300 / 2.54 << 1 / 2.54;
        QTest::newRow("millimetres") << "Millimeters" << 300 / 25.4 << 1 / 25.4;
        QTest::newRow("points are pixels") << "Points" << 1.0 << 1 / 300.0;
        QTest::newRow("picas") << "Picas" << 50.0 << 1 / 6.0;
        QTest::newRow("percents stay") << "Percents" << 1.0 << 1.0;
    }

    void conversions()
    {
        QFETCH(QString, unit);
        QFETCH(double, pixels);
        QFETCH(double, inches);
        QCOMPARE(UnitsOperation::convertValueToPixels(2, unit, 300), 2 * pixels);
        QCOMPARE(UnitsOperation::convertValueFromPixels(2 * pixels, unit, 300), 2.0);
        QCOMPARE(UnitsOperation::convertValueToInches(2, unit, 300), 2 * inches);
        QCOMPARE(UnitsOperation::convertValueFromInches(2 * inches, unit, 300), 2.0);
        QCOMPARE(UnitsOperation::ratioBetweenUnits("Pixels", unit, 300, 300), pixels);
    }

    void ratioCountsTheFirstUnitInTheSecond()
    {
        QCOMPARE(UnitsOperation::ratioBetweenUnits("Millimeters", "Inches", 90, 90), 25.4);
        Unit inches("Inches");
        inches.setDPI(72);
        QCOMPARE(UnitsOperation::convertValue(2, inches, Unit(Units::Pixels)), 144.0);
    }
};

static const TestCase<UnitsTest> unitsTest("UnitsTest");
#include "UnitsTest.moc"
