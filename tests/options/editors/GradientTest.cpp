#include "TestCase.h"

#include "OptionStreams.h"
#include "options/editors/GradientOption.h"
#include "options/editors/GradientStylesOption.h"

#include <QComboBox>
#include <QMenu>
#include <QSignalSpy>

namespace {

void drag(QWidget* knob, const QPoint& way)
{
    const QPointF start = knob->rect().center();
    QTest::mousePress(knob, Qt::LeftButton, Qt::NoModifier, start.toPoint());
    QMouseEvent move(QEvent::MouseMove, start + way, knob->mapToGlobal(start + way), Qt::NoButton,
                     Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(knob, &move);
    QTest::mouseRelease(knob, Qt::LeftButton, Qt::NoModifier, start.toPoint());
}

void trigger(const GradientPoint* knob, const QString& text)
{
    for (QAction* action : knob->findChild<QMenu*>()->actions())
        if (action->text() == text) action->trigger();
}

/// The editor's knobs from left to right, without those that wait for their deletion.
QList<GradientPoint*> knobsOf(const QWidget* editor)
{
    QList<GradientPoint*> knobs;
    for (GradientPoint* knob : editor->findChildren<GradientPoint*>())
        if (!knob->isHidden()) knobs.append(knob);
    std::sort(knobs.begin(), knobs.end(),
              [](const auto* a, const auto* b) { return a->posF().x() < b->posF().x(); });
    return knobs;
}

} // namespace

class GradientTest : public QObject
{
    Q_OBJECT

private slots:
    void curvesPassTheirPoints()
    {
        const QList<QPointF> points{{255, 200}, {0, 10}, {100, 180}, {180, 90}};
        const Interpolant curve(points);
        for (const QPointF& point : points)
            QVERIFY(std::abs(curve.valuePointAt(point.x()) - point.y()) < 0.5);
        QCOMPARE(curve.pointAtPercent(0), QPointF(0, 10));
        QCOMPARE(curve.pointAtPercent(1), QPointF(255, 200));
        QCOMPARE(curve.controlPoints(), points);
    }

    void curvesHaveTheSlopesOfTheirChords()
    {
        const Interpolant curve({{0, 0}, {1, 1}, {2, 0}});
        // From (0, 0) with slope 1 to (1, 1) with slope 0.
        QVERIFY(std::abs(curve.valuePointAt(0.5) - 0.625) < 1e-6);
        const Interpolant line({{0, 0}, {1, 1}});
        QVERIFY(std::abs(line.valuePointAt(0.3) - 0.3) < 1e-6);
        QCOMPARE(line.elementCount(), 101);
    }

    void curvesOfTooFewPointsAreFlat()
    {
        QVERIFY(Interpolant(QList<QPointF>()).isEmpty());
        QTest::ignoreMessage(QtDebugMsg, "");
        QTest::ignoreMessage(QtDebugMsg, "valueX 0.5");
        QTest::ignoreMessage(QtDebugMsg, "lowerBound is Null");
        QCOMPARE(Interpolant({{0, 7}}).valuePointAt(0.5), 0.0);
    }

    void pointsAboveEachOtherMakeAStep()
    {
        const Interpolant inner({{0, 0}, {0.5, 0.2}, {0.5, 0.8}, {1, 1}});
        for (double x = 0; x <= 1; x += 0.125) {
            const double value = inner.valuePointAt(x);
            QVERIFY2(x <= 0.5 ? value > -0.05 && value < 0.21 : value > 0.79 && value < 1.05,
                     qPrintable(QString("%1 at %2").arg(value).arg(x)));
        }
        const Interpolant atTheEdge({{0, 0}, {0, 0.5}, {1, 1}});
        QCOMPARE(atTheEdge.elementAt(0).y, 0.0);
        QVERIFY(std::abs(atTheEdge.valuePointAt(0) - 0.5) < 1e-6);
    }

    void stopsKeepTheirDistance_data()
    {
        QTest::addColumn<QList<double>>("stops");
        QTest::addColumn<double>("from");
        QTest::addColumn<double>("to");
        QTest::addColumn<double>("landed");
        QTest::newRow("free") << QList<double>{0.5} << 0.2 << 0.4 << 0.4;
        QTest::newRow("from the left") << QList<double>{0.5} << 0.2 << 0.49 << 0.485;
        QTest::newRow("pushed back twice") << QList<double>{0.48, 0.5} << 0.2 << 0.49 << 0.465;
        QTest::newRow("rounding") << QList<double>{0.15} << 0.1 << 0.14 << 0.135;
        QTest::newRow("from the right") << QList<double>{0.51} << 0.53 << 0.52 << 0.525;
    }
    void stopsKeepTheirDistance()
    {
        QFETCH(QList<double>, stops);
        QFETCH(double, from);
        QFETCH(double, to);
        GradientBuilderWidget editor(GradientPoint::ColorValue);
        editor.reset();
        for (double x : stops) editor.addPoint(QPointF(x, 0.1));
        GradientPoint* moved = editor.addPoint(QPointF(from, 0.9));
        moved->move(QPointF(to, 0.9));
        QTEST(moved->posF().x(), "landed");
    }

    void endStopsOnlyChangeTheirHeight()
    {
        GradientOption option(GradientPoint::ColorValue, "Stops");
        option.widget()->resize(218, 80);
        option.widget()->show();
        option.setPoints({{{0, 0}, Qt::red}, {{0.5, 0}, Qt::green}, {{1, 0}, Qt::blue}});
        const QList<GradientPoint*> knobs = knobsOf(option.widget());
        drag(knobs.at(0), {50, 31});
        drag(knobs.at(1), {50, 31});
        QCOMPARE(knobs.at(0)->posF(), QPointF(0, 0.5));
        QCOMPARE(knobs.at(1)->posF(), QPointF(0.75, 0.5));
        QVERIFY(std::abs(option.points().at(1).color.alphaF() - 0.5) < 0.001);

        trigger(knobs.at(0), "Delete");
        QCOMPARE(option.points().size(), 3);
        trigger(knobs.at(1), "fixed to vertical");
        drag(knobs.at(1), {-50, 20});
        QCOMPARE(knobs.at(1)->posF(), QPointF(0.5, 0.5));
        trigger(knobs.at(1), "Delete");
        QCOMPARE(option.points().size(), 2);
    }

    void aNewEditorLosesBothStopsAtOnce()
    {
        GradientBuilderWidget editor(GradientPoint::AlphaValue);
        QCOMPARE(editor.positionPoints(), (QList<QPointF>{{0, 0}, {1, 1}}));
        editor.show();
        trigger(knobsOf(&editor).first(), "Delete");
        QVERIFY(editor.points().isEmpty());
        // The last curve still answers.
        QVERIFY(std::abs(editor.alphaAt(0.25) - 0.75) < 1e-6);
        editor.resize(300, 80);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QTest::mouseDClick(&editor, Qt::LeftButton, Qt::NoModifier, {150, 40});
        QCOMPARE(editor.positionPoints(), (QList<QPointF>{{0.5, 0.5}}));
    }

    void stopsGoToTheModelAndTheStream()
    {
        Model<QList<ColorPoint>> model(
            {{{0, 0}, Qt::red}, {{0.25, 0}, Qt::green}, {{1, 0}, Qt::blue}});
        GradientOption option(GradientPoint::ColorValue, "Stops");
        QSignalSpy changes(&option, &GradientOption::changed);
        model.addItem(&option);
        QCOMPARE(changes.size(), 6);
        QCOMPARE(option.points().at(1).color, QColor(Qt::green));

        GradientOption copy(GradientPoint::ColorValue, "Copy");
        read(copy, bytesOf(option));
        QCOMPARE(copy.points(), option.points());
        copy.setPoints({{{0, 0}, Qt::white}, {{1, 0}, Qt::black}});
        model.addItem(&copy);
        QCOMPARE(copy.points().size(), 3);
        copy.setPoints({{{0, 0}, Qt::white}, {{1, 0}, Qt::black}});
        QCOMPARE(model.value().size(), 2);
        QCOMPARE(option.points().size(), 2);

        // A damaged count neither takes memory nor changes anything.
        QByteArray damaged = bytesOf(option);
        damaged[0] = char(0xff);
        read(copy, damaged);
        QCOMPARE(copy.points(), option.points());
        delete option.widget();
        QVERIFY(bytesOf(option).isEmpty());
    }

    void stylesFollowTheirMembers()
    {
        GradientStylesOption option("Styles");
        QSignalSpy changes(&option, &GradientStylesOption::changed);
        option.spread = QGradient::RepeatSpread;
        option.updateView();
        QCOMPARE(option.modeOption()->comboBox()->currentText(), "Repeat");
        QVERIFY(!changes.isEmpty());
        option.typeOption()->setCurrentValue("Radial");
        QCOMPARE(option.type, QGradient::RadialGradient);
        GradientStylesOption copy("Copy");
        read(copy, bytesOf(option));
        QCOMPARE(copy.type, QGradient::RadialGradient);
        QCOMPARE(copy.spread, QGradient::RepeatSpread);
    }
};

static const TestCase<GradientTest> gradientTest("GradientTest");
#include "GradientTest.moc"
