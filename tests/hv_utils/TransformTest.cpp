#include "TestCase.h"

#include "hv_utils/hvu_transform.h"

using namespace HVUtils;

namespace {

/// Red grows to the right, green downwards; opaque.
QImage slope(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            image.setPixel(x, y, qRgb(255 * x / size.width(), 255 * y / size.height(), 40));
    return image;
}

/// The largest difference of any channel between two pictures of one size, without their borders.
int difference(const QImage& a, const QImage& b, int border)
{
    int largest = 0;
    for (int y = border; y < a.height() - border; ++y) {
        for (int x = border; x < a.width() - border; ++x) {
            const QRgb p = a.pixel(x, y), q = b.pixel(x, y);
            largest =
                std::max({largest, std::abs(qRed(p) - qRed(q)), std::abs(qGreen(p) - qGreen(q)),
                          std::abs(qBlue(p) - qBlue(q)), std::abs(qAlpha(p) - qAlpha(q))});
        }
    }
    return largest;
}

} // namespace

class TransformTest : public QObject
{
    Q_OBJECT

private slots:
    void quarterTurnsMovePixels()
    {
        const QImage picture = slope({70, 45});
        for (int quarter = 0; quarter < 4; ++quarter) {
            for (int side : {1, -1}) {
                QTransform transform = QTransform::fromScale(side, 1);
                for (int i = 0; i < quarter; ++i) transform *= QTransform(0, 1, -1, 0, 0, 0);
                QCOMPARE(turned(picture, transform), picture.transformed(transform));
            }
        }
    }

    void sizesKeepSlopes_data()
    {
        QTest::addColumn<QSize>("size");
        for (const QSize& size : {QSize(200, 150), QSize(100, 75), QSize(401, 299), QSize(31, 150),
                                  QSize(200, 20), QSize(1, 1), QSize(3, 700)})
            QTest::addRow("%d x %d", size.width(), size.height()) << size;
    }
    void sizesKeepSlopes()
    {
        QFETCH(QSize, size);
        const QImage result = resized(slope({200, 150}), size);
        QCOMPARE(result.size(), size);
        const auto isNear = [](int channel, double place, int length) {
            return std::abs(channel - 255 * (place - 0.5 / length)) < 3;
        };
        for (int y = 0; y < size.height(); ++y) {
            for (int x = 0; x < size.width(); ++x) {
                const QRgb pixel = result.pixel(x, y);
                QCOMPARE(pixel & 0xff0000ff, 0xff000028);
                QVERIFY(isNear(qRed(pixel), (x + 0.5) / size.width(), 200));
                QVERIFY(isNear(qGreen(pixel), (y + 0.5) / size.height(), 150));
            }
        }
    }

    /// What is turned, tilted or shrunk shows the same picture in another place.
    void warpsComeBack()
    {
        const QImage picture = slope({200, 150});
        const QRect all = picture.rect();
        const auto moved = QTransform::fromTranslate(-7, 5);
        QCOMPARE(warped(picture, moved, all.translated(-7, 5)), picture);
        const QImage shrunk =
            warped(picture, QTransform::fromScale(0.25, 1 / 3.0), QRect(0, 0, 50, 50));
        QVERIFY(difference(shrunk, resized(picture, {50, 50}), 3) <= 1);
        const QTransform tilted(1, 0, 0.002, 0, 1, 0.001, 0, 0, 1);
        for (const QTransform& way : {QTransform().rotate(30), tilted}) {
            const QRect place = way.mapRect(all).adjusted(-2, -2, 2, 2);
            const QImage there = warped(picture, way, place);
            const auto toPlace = QTransform::fromTranslate(place.x(), place.y());
            const QImage back = warped(there, toPlace * way.inverted(), all);
            QVERIFY(difference(back, picture, 4) <= 1);
        }
        QVERIFY(warped(picture, QTransform::fromScale(0, 1), all).isNull());
    }

    void computedTransformsLoseTheirNoise()
    {
        QTransform turn;
        for (int i = 0; i < 36; ++i) turn.rotate(10).translate(1e-6, 0);
        QCOMPARE(withoutNoise(turn).type(), QTransform::TxNone);
        QVERIFY(keepsRightAngles(withoutNoise(QTransform().rotate(30).rotate(60))));
        QCOMPARE(onWholePixels({2.6, -0.5, 0.1, 2.2}), QRect(3, 0, 1, 2));
    }
};

static const TestCase<TransformTest> transformTest("TransformTest");
#include "TransformTest.moc"
