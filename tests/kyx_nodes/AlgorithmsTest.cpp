#include "TestCase.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_nodecache.h"

#include <cmath>

using namespace HVKYXNodes;

/// Numbers that stored filters count on.
class AlgorithmsTest : public QObject
{
    Q_OBJECT

private slots:
    void encodesColours();
    void mapsRanges();
    void stretches();
    void makesGammaTables();
    void convertsHsy();
    void cutsHalves();
    void runsThroughGradients();
    void cachesInsideTheImage();
};

static TestCase<AlgorithmsTest> test("AlgorithmsTest");

void AlgorithmsTest::encodesColours()
{
    for (int byte = 0; byte < 256; ++byte) QCOMPARE(encodeChannel(linearGrey(byte).red), byte);
    for (float channel = 0; channel < 1.2f; channel += 0.0001f) {
        const double power = std::pow(double(channel), 0.45454543828964233) * 255.99899291992188;
        QCOMPARE(encodeChannel(channel), std::min(255, int(power)));
    }
    QCOMPARE(encodeChannel(-1.0f), 0);
    QCOMPARE(encodeChannel(std::nanf("")), 0);
    QCOMPARE(encodeColor({1.0f, 0.0f, 7.0f, 0.5f}), 0xFF00FFu);
}

void AlgorithmsTest::mapsRanges()
{
    QCOMPARE(transformToNewBounds(50, 0, 100, 0, 255), 128);
    QCOMPARE(transformToNewBounds(500, 0, 100, 0, 255), 255);
    QCOMPARE(transformToNewBounds(5, 7, 7, 3, 255), 3);
    QCOMPARE(transformToNewBounds(0.5, 0.0, 1.0, 0.0, 255.0), 127.5);
    QCOMPARE(transformFromRealOne(1.5, 0, 255), 255);
    QCOMPARE(transformFromRealOne(0.5, 0, 255), 128);
    QCOMPARE(transformToRealOne(300, 0, 255), 1.0);
    QCOMPARE(blendVal(0, 255, 0.5), 127);
    QCOMPARE(blend(0x000000, 0xFF8000, 0.5), 0xFF7F4000u);
    QCOMPARE(HVKYXNodes::log(8, 2), 3.0);
    QCOMPARE(HVKYXNodes::log(8, 1), 0.0);
}

void AlgorithmsTest::stretches()
{
    QCOMPARE(linearCorrection(0x123456, 9, 9), 0u);
    QCOMPARE(linearCorrection(0x123456, 5, 9), 0xFF000000u);
    QCOMPARE(int(linearCorrectionOneChannel(200, 255, 0)), 200);
    QCOMPARE(int(linearCorrectionOneChannel(150, 200, 100)), 127);
    QCOMPARE(int(linearCorrectionOneChannel(200, 200, 100)), 254);
}

void AlgorithmsTest::makesGammaTables()
{
    GammaLUT lut;
    initGammaLUT(255, 0, 0, lut);
    QCOMPARE(lut.power, 1.0);
    for (int i = 0; i < 256; ++i) QCOMPARE(int(lut.table[i]), i);
    initGammaLUT(255, 0, -100, lut);
    QVERIFY(std::isinf(lut.power));
    QCOMPARE(int(lut.table[254]), 0);
    QCOMPARE(int(lut.table[255]), 255);
    initGammaLUT(255, 0, 150, lut);
    QCOMPARE(lut.power, 5.0 / 105);
    initGammaLUT(9, 9, 0, lut);
    QCOMPARE(int(lut.table[255]), 0);
}

void AlgorithmsTest::convertsHsy()
{
    const HSYColor red(0xFF0000);
    QCOMPARE(red.hueF(), 0.0);
    QVERIFY(red.saturationF() == 1.0000000000000002);
    QCOMPARE(red.brightnessF(), 0.2125);
    QCOMPARE(HSYColor(0x00FF00).hueF(), 120 / 360.0);
    QCOMPARE(HSYColor(0x0000FF).hueF(), 240 / 360.0);
    QCOMPARE(HSYColor(0xFFFF00).hueF(), 59 / 360.0);
    QCOMPARE(HSYColor(0x808080).saturationF(), 0.0);
    QCOMPARE(HSYColor::fromHSYint(0, 255, 54), 0xFFFF0000u);
    for (const unsigned int colour : {0xFF0000u, 0x00FF00u, 0x0000FFu, 0x808080u, 0xFFFFFFu}) {
        const unsigned int back = HSYColor(colour).toRgb();
        QVERIFY(std::abs(qRed(back) - qRed(colour)) <= 1);
        QVERIFY(std::abs(qGreen(back) - qGreen(colour)) <= 1);
        QVERIFY(std::abs(qBlue(back) - qBlue(colour)) <= 1);
    }
}

/// Where a channel lies between two bytes, the last digit of a division decides.
void AlgorithmsTest::cutsHalves()
{
    QCOMPARE(fromHsv({69, 255, 150}), 0x809600u);
    QCOMPARE(fromHsv({77, 150, 153}), 0x7F993Fu);
    QCOMPARE(toCmyk(0x010202).cyan, 128);
    QCOMPARE(toCmyk(0x0C1818).cyan, 127);
}

void AlgorithmsTest::runsThroughGradients()
{
    KYXGradient gradient;
    QCOMPARE(gradient.colorForPos(5), 0u);
    gradient.addPoint({{0, 0, 1, 1}, 20, 1});
    gradient.addPoint({{1, 0, 0, 1}, 10, 0});
    QCOMPARE(gradient.colorForPos(15), 0xFF7F007Fu);
    QCOMPARE(gradient.colorForPos(20), 0xFF0000FFu);
    // From 20 on round the ring to 10.
    QCOMPARE(gradient.colorForPos(5), blend(0x0000FF, 0xFF0000, 85 / 90.0));
    QCOMPARE(gradient.colorForPos(25), blend(0x0000FF, 0xFF0000, 5 / 90.0));
    gradient.addPoint({{0, 1, 0, 1}, 10, 5});
    QCOMPARE(gradient.colorForPos(10), 0xFF00FF00u);
}

void AlgorithmsTest::cachesInsideTheImage()
{
    NodeCache<unsigned char> grey;
    unsigned char value = 0;
    grey.cache(0, 0, 5);
    QVERIFY(!grey.find({0, 0}, &value));
    grey.init(4, 3);
    grey.cache(3, 2, 0);
    grey.cache(4, 0, 9);
    grey.cache(-1, 1, 9);
    QVERIFY(grey.find({3, 2}, &value));
    QCOMPARE(int(value), 0);
    for (const QPoint& point : {QPoint(0, 1), QPoint(3, 0), QPoint(4, 0), QPoint(-1, 1)})
        QVERIFY(!grey.find(point, &value));
    grey.init(4, 3);
    QVERIFY(!grey.find({3, 2}, &value));
    // More than there is: nothing is remembered, nothing breaks.
    grey.init(2000000000, 2000000000);
    grey.cache(0, 0, 5);
    QVERIFY(!grey.isEnabled());
}

#include "AlgorithmsTest.moc"
