#include "TestCase.h"

#include "OnScreen.h"
#include "canvas/HorizontalRulerBar.h"
#include "canvas/VerticalRulerBar.h"

namespace {

constexpr QRgb mark = qRgb(56, 56, 56);

/// The places of marks at least `length` pixels long on a horizontal ruler.
QList<int> marks(RulerBar* ruler, int length)
{
    const QImage image = ruler->grab().toImage();
    const int edge = image.height() - 1;
    QList<int> found;
    for (int x = 0; x < image.width(); ++x) {
        bool whole = true;
        for (int i = 0; i < length; ++i) whole &= image.pixel(x, edge - i) == mark;
        if (whole) found.append(x);
    }
    return found;
}

} // namespace

class RulerBarTest : public QObject
{
    Q_OBJECT

private slots:
    void marksAtFullSize()
    {
        HorizontalRulerBar ruler;
        ruler.resize(220, 16);
        ruler.setCurrentPos(7);
        QCOMPARE(marks(&ruler, 15), QList<int>({0, 100, 200}));
        QCOMPARE(marks(&ruler, 5), QList<int>({0, 50, 100, 150, 200}));
        QCOMPARE(marks(&ruler, 3).size(), 22);
    }

    void captionStep_data()
    {
        QTest::addColumn<QString>("unit");
        QTest::addColumn<int>("dpi");
        QTest::addColumn<double>("scale");
        QTest::addColumn<double>("distance");
        QTest::addColumn<double>("step");
        QTest::newRow("pixels") << "Pixels" << 96 << 100.0 << 100.0 << 100.0;
        QTest::newRow("pixels 12 %") << "Pixels" << 96 << 12.0 << 120.0 << 1000.0;
        QTest::newRow("pixels 800 %") << "Pixels" << 96 << 800.0 << 96.0 << 12.0;
        QTest::newRow("pixels 1600 %") << "Pixels" << 96 << 1600.0 << 192.0 << 12.0;
        QTest::newRow("beyond the last divisor") << "Pixels" << 96 << 3200.0 << 384.0 << 12.0;
        QTest::newRow("inches") << "Inches" << 72 << 100.0 << 72.0 << 1.0;
        QTest::newRow("inches 300 dpi") << "Inches" << 300 << 100.0 << 150.0 << 0.5;
        QTest::newRow("points are pixels") << "Points" << 300 << 100.0 << 100.0 << 100.0;
        QTest::newRow("percents") << "Percents" << 96 << 100.0 << 80.0 << 10.0;
    }

    void captionStep()
    {
        QFETCH(QString, unit);
        QFETCH(int, dpi);
        QFETCH(double, scale);
        QFETCH(double, distance);
        QFETCH(double, step);
        HorizontalRulerBar ruler;
        ruler.setDocumentSize({800, 600});
        ruler.setDPI(dpi);
        ruler.setUnits(unit);
        ruler.scale(scale);
        QCOMPARE(ruler.transformValue(100) - ruler.transformValue(0), distance);
        QCOMPARE(ruler.valueStep(), step);
    }

    void percentsFollowTheDocument()
    {
        HorizontalRulerBar ruler;
        ruler.setDocumentSize({800, 600});
        ruler.setUnits("Percents");
        ruler.setDocumentSize({1200, 600});
        QCOMPARE(ruler.transformValue(100) - ruler.transformValue(0), 120.0);
        QCOMPARE(ruler.valueStep(), 10.0);
    }

    void originAndScrolling()
    {
        HorizontalRulerBar ruler;
        ruler.translate(40);
        ruler.setPos0(250.9);
        QCOMPARE(ruler.transformValue(0), 250.0);
        ruler.translate(-60);
        QCOMPARE(ruler.transformValue(0), 150.0);
        ruler.scale(50);
        QCOMPARE(ruler.transformValue(0), 45.0);
        QCOMPARE(ruler.origin(), 210);
        ruler.scale(100);
        ruler.resetPos0();
        QCOMPARE(ruler.transformValue(0), -60.0);
        // Scrolled far, the ruler still has its marks.
        ruler.resize(220, 16);
        ruler.scale(1600);
        ruler.translate(-60000);
        QVERIFY(!marks(&ruler, 15).isEmpty());
    }

    void stateComesBack()
    {
        VerticalRulerBar ruler;
        ruler.resize(16, 300);
        ruler.setDocumentSize({800, 600});
        ruler.setUnits("Percents");
        ruler.scale(50);
        ruler.translate(30);
        ruler.setPos0(70);
        ruler.grab();
        const QByteArray state = ruler.serialize();

        VerticalRulerBar other;
        other.resize(16, 300);
        QSignalSpy serialized(&other, &RulerBar::serialized);
        other.deserialize(state);
        QCOMPARE(serialized.last().value(0).toByteArray(), state);
        QCOMPARE(other.grab().toImage(), ruler.grab().toImage());

        for (const qsizetype length : {0, 3, 14, 200}) other.deserialize(state.left(length));
        QByteArray damaged = state;
        damaged.replace(12, 4, "\x7f\xff\xff\xff");
        other.deserialize(damaged);
        QCOMPARE(other.grab().toImage(), ruler.grab().toImage());
    }

    /// Runs on finer screens, too.
    void thePointersMarkLeavesNothingBehind()
    {
        QWidget window;
        window.resize(150, 150);
        HorizontalRulerBar across(&window);
        across.setGeometry(17, 1, 40, 16);
        VerticalRulerBar down(&window);
        down.setGeometry(1, 17, 16, 40);
        window.show();
        QVERIFY(QTest::qWaitForWindowExposed(&window));
        for (RulerBar* ruler : {static_cast<RulerBar*>(&across), static_cast<RulerBar*>(&down)}) {
            onScreen(&window);
            for (int pos = 0; pos < 40; ++pos) {
                ruler->setCurrentPos(pos);
                QVERIFY(isPaintedWhole(ruler));
            }
        }
    }

    void noDocumentSizeForPercents()
    {
        HorizontalRulerBar ruler;
        ruler.resize(220, 16);
        ruler.setUnits("Percents");
        ruler.grab();
    }
};

static const TestCase<RulerBarTest> rulerBarTest("RulerBarTest");
#include "RulerBarTest.moc"
