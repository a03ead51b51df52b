#include "TestCase.h"

#include "options/editors/GradientOption.h"
#include "spare/FalloffOption.h"

class FalloffOptionTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsTheContoursOfItsShapes()
    {
        QImage shape(30, 30, QImage::Format_ARGB32);
        shape.fill(Qt::black);
        QPainter(&shape).fillRect(10, 10, 10, 10, Qt::white);
        FalloffOption option(4, "Falloff");
        option.setImages({shape, shape});
        QCOMPARE(option.imagesCount(), 2);
        QVERIFY(option.getImage(1).isNull());
        QCOMPARE(option.builders().size(), 2);
        GradientOption curve(GradientPoint::AlphaValue, "Falloff");
        for (GradientBuilder builder : option.builders())
            QCOMPARE(builder.buildGradient(1, 0.5, curve).size(), shape.size());
    }
};

static const TestCase<FalloffOptionTest> registration("FalloffOptionTest");
#include "FalloffOptionTest.moc"
