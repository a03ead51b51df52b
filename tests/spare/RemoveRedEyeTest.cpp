#include "TestCase.h"

#include "spare/RemoveRedEye.h"

#include <QPainter>

class RemoveRedEyeTest : public QObject
{
    Q_OBJECT

private slots:
    void marksStrongRed();
    void correctsEyesAlone();
};

void RemoveRedEyeTest::marksStrongRed()
{
    QVERIFY(RemoveRedEye::check(qRgb(200, 0, 0)));
    QVERIFY(!RemoveRedEye::check(qRgb(120, 0, 0)));
    QVERIFY(RemoveRedEye::check(qRgb(255, 100, 100)));
    QCOMPARE(RemoveRedEye::correctPixel(qRgba(240, 60, 30, 99), 1), qRgba(30, 60, 30, 99));
    QCOMPARE(RemoveRedEye::correctPixel(qRgb(240, 60, 30), 0), qRgb(110, 60, 30));
}

void RemoveRedEyeTest::correctsEyesAlone()
{
    QImage image(200, 100, QImage::Format_ARGB32);
    image.fill(qRgb(40, 60, 60));
    QPainter painter(&image);
    QRadialGradient pupil(50, 50, 14);
    pupil.setColorAt(0, QColor(255, 20, 20));
    pupil.setColorAt(1, QColor(60, 20, 20));
    painter.setPen(Qt::NoPen);
    painter.setBrush(pupil);
    painter.drawEllipse(36, 36, 28, 28);
    painter.fillRect(100, 30, 60, 12, QColor(250, 10, 10)); // lips
    painter.fillRect(180, 10, 3, 3, QColor(250, 10, 10));
    painter.end();

    RemoveRedEye remover(image);
    QCOMPARE(remover.getGroupedRegions().size(), 2);
    QCOMPARE(remover.getGroupedRegions().last(), QRect(99, 29, 62, 14));
    remover.buildMask(100, 50);
    QVERIFY(qRed(remover.mask().pixel(50, 50)) < 30);
    QCOMPARE(remover.mask().pixel(130, 35), image.pixel(130, 35));
    QCOMPARE(remover.mask().pixel(10, 10), image.pixel(10, 10));

    // All of one red: nothing fades there.
    QImage flat(40, 40, QImage::Format_ARGB32);
    flat.fill(qRgb(250, 10, 10));
    RemoveRedEye unchanged(flat);
    unchanged.buildMask(100, 50);
    QCOMPARE(unchanged.mask(), flat);
}

static const TestCase<RemoveRedEyeTest> removeRedEyeTest("RemoveRedEyeTest");

#include "RemoveRedEyeTest.moc"
