#include "TestCase.h"

#include "options/editors/GradientBuilder.h"
#include "options/editors/GradientOption.h"

namespace {

QImage disc(int size, int radius)
{
    QImage image(size, size, QImage::Format_ARGB32);
    image.fill(Qt::black);
    QPainter painter(&image);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawEllipse(QPointF(size / 2.0, size / 2.0), radius, radius);
    return image;
}

} // namespace

class GradientBuilderTest : public QObject
{
    Q_OBJECT

private slots:
    void tipsFadeTowardsTheContour()
    {
        GradientBuilder builder;
        builder.buildFactors(disc(100, 40));
        GradientOption curve(GradientPoint::AlphaValue, "Falloff");
        const QImage tip = builder.buildGradient(2, 0.5, curve);
        QCOMPARE(tip.size(), QSize(200, 200));
        // Opaque up to half the way, then falling; the same in all directions.
        for (const QPointF& way :
             {QPointF(1, 0), QPointF(0, 1), QPointF(-0.6, 0.8), QPointF(0, -1)}) {
            const auto alphaAt = [&](double distance) {
                return tip.pixelColor((QPointF(100, 100) + way * distance).toPoint()).alpha();
            };
            QCOMPARE(alphaAt(36), 255);
            QVERIFY(std::abs(alphaAt(60) - 128) < 12);
            QVERIFY(alphaAt(76) < 40);
            QCOMPARE(alphaAt(84), 0);
        }
    }

    void shapesInOneHalfLeaveTheOtherEmpty()
    {
        QImage half = disc(100, 40);
        for (int y = 50; y < 100; ++y)
            for (int x = 0; x < 100; ++x) half.setPixel(x, y, 0xff000000);
        GradientBuilder builder;
        builder.buildFactors(half);
        GradientOption curve(GradientPoint::AlphaValue, "Falloff");
        const QImage tip = builder.buildGradient(1, 0.5, curve);
        QCOMPARE(tip.pixelColor(50, 80).alpha(), 0);
        QVERIFY(tip.pixelColor(50, 30).alpha() > 0);
    }

    void plainShapesMaskNothing()
    {
        QImage plain(20, 20, QImage::Format_ARGB32);
        plain.fill(Qt::white);
        GradientBuilder builder;
        GradientOption curve(GradientPoint::AlphaValue, "Falloff");
        QVERIFY(builder.buildGradient(1, 0.5, curve).isNull());
        builder.buildFactors(plain);
        QVERIFY(builder.buildGradient(1, 0.5, curve).isNull());
    }
};

static const TestCase<GradientBuilderTest> gradientBuilderTest("GradientBuilderTest");
#include "GradientBuilderTest.moc"
