#include "TestCase.h"

#include "UserInput.h"
#include "hv_utils/hvu_stream.h"
#include "options/DoubleOption.h"
#include "options/IntOption.h"
#include "tools/view/ScaleOption.h"
#include "widget_style/TEStyle.h"

#include <QSignalSpy>
#include <QToolButton>

namespace {

SliderEx* sliderOf(const Option& option)
{
    return option.widget()->findChild<SliderEx*>();
}

/// The slider's whole range and where it stands.
QList<int> positionOf(const Option& option)
{
    const QSlider* slider = sliderOf(option);
    return {slider->minimum(), slider->value(), slider->maximum()};
}

void press(SliderEx* slider, const QPoint& pos)
{
    QTest::mousePress(slider, Qt::LeftButton, Qt::NoModifier, pos);
}

} // namespace

class NumberOptionTest : public QObject
{
    Q_OBJECT

private slots:
    void theMiddleStaysAtTheCentre()
    {
        IntOption option(150, "Size");
        QCOMPARE(option.value(), 100);
        option.setMaximum(500);
        option.setMiddle(100);
        option.setValue(60);
        QCOMPARE(positionOf(option), (QList<int>{0, 60, 200}));
        option.setValue(300);
        QCOMPARE(positionOf(option), (QList<int>{-300, 300, 500}));
        QCOMPARE(option.value(), 300);
    }

    void slidersAreLitFromTheirStart()
    {
        TEStyle style;
        IntOption option(0, "Size");
        option.setMaximum(500);
        option.setMiddle(100);
        SliderEx* slider = sliderOf(option);
        slider->setStyle(&style);
        const auto groove = [&](double place) {
            const QImage shown = slider->grab().toImage();
            return shown.pixelColor(int(shown.width() * place), 9);
        };
        const QColor dark = groove(0.25);
        option.setValue(300);
        QVERIFY(groove(0.25) != dark);
        QCOMPARE(groove(0.87), dark);
        slider->setStyle(nullptr);
    }

    void typedNumbersLoseNoDigit_data()
    {
        QTest::addColumn<int>("clicks");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("value");
        QTest::newRow("within") << 2 << "60" << 60;
        QTest::newRow("within, after a third click") << 3 << "60" << 60;
        QTest::newRow("too large") << 2 << "9000" << 500;
        QTest::newRow("too small") << 2 << "3" << 10;
    }
    void typedNumbersLoseNoDigit()
    {
        QFETCH(const int, clicks);
        QFETCH(const QString, typed);
        IntOption option(150, "Size");
        option.setMaximum(500);
        option.setMinimum(10);
        option.setSuffix(" px");
        auto* field = option.widget()->findChild<QSpinBox*>();
        field->ensurePolished();
        auto* line = field->findChild<QLineEdit*>();
        line->end(false);
        const QPoint caret = line->inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
        const QPoint end = caret - QPoint(4, 0);
        QTest::mouseDClick(line, Qt::LeftButton, {}, end);
        if (clicks > 2) QTest::mouseClick(line, Qt::LeftButton, {}, end);
        QTest::keyClicks(field, typed);
        QCOMPARE(field->cleanText(), typed);
        QTest::keyClick(field, Qt::Key_Return);
        QTEST(option.value(), "value");
        QCOMPARE(field->cleanText(), QString::number(option.value()));
    }

    void slidersStartAtTheValue()
    {
        const IntOption option(70, "Value");
        QCOMPARE(sliderOf(option)->value(), 70);
    }

    void limitsAndStepsLeaveTheValueAlone()
    {
        IntOption option(70, "Value");
        QSignalSpy changes(&option, &IntOption::changed);
        option.setMinimum(10);
        option.setMaximum(90);
        option.setSingleStep(5);
        QCOMPARE(option.value(), 70);
        QCOMPARE(changes.size(), 0);
    }

    void aSliderPositionIsAStep()
    {
        IntOption option(10, "Value");
        option.setMinimum(10);
        option.setMaximum(90);
        option.setSingleStep(5);
        QSignalSpy changes(&option, &IntOption::changed);
        option.setValue(37);
        QCOMPARE(positionOf(option), (QList<int>{2, 7, 18}));
        QCOMPARE(option.value(), 37);
        sliderOf(option)->setValue(8);
        QCOMPARE(option.value(), 40);
        QCOMPARE(changes.at(0).first().toInt(), 7);
        QCOMPARE(changes.at(1).first().toInt(), 8);
    }

    void aDragIsOneChange()
    {
        Model<int> model(20);
        IntOption option(0, "Value");
        model.addItem(&option);
        SliderEx* slider = sliderOf(option);
        QStringList signalsSeen;
        connect(&option, &IntOption::beginChange, this, [&] { signalsSeen << "begin"; });
        connect(&option, &IntOption::changed, this, [&] { signalsSeen << "changed"; });
        connect(&option, &IntOption::endChange, this, [&] { signalsSeen << "end"; });
        press(slider, {1, 1});
        slider->setValue(50);
        slider->setValue(70);
        QCOMPARE(option.value(), 70);
        QCOMPARE(model.value(), 20);
        QTest::mouseRelease(slider, Qt::LeftButton, Qt::NoModifier, {1, 1});
        QCOMPARE(model.value(), option.value());
        QCOMPARE(signalsSeen, (QStringList{"begin", "begin", "changed", "end", "end"}));
    }

    void aDragEndsWhenThePanelGoes()
    {
        Model<int> model(20);
        IntOption option(0, "Value");
        model.addItem(&option);
        option.widget()->show();
        press(sliderOf(option), {1, 1});
        sliderOf(option)->setValue(70);
        option.widget()->hide();
        QCOMPARE(model.value(), 70);
    }

    void typedFractionsStay()
    {
        Model<double> model(0);
        DoubleOption option(0, "Value");
        model.addItem(&option);
        QSignalSpy changes(&option, &DoubleOption::changed);
        option.setValue(0.25);
        QCOMPARE(option.value(), 0.25);
        QCOMPARE(model.value(), 0.25);
        QCOMPARE(changes.first().first().toDouble(), 0.25);
        sliderOf(option)->setValue(12);
        QCOMPARE(model.value(), 1.2);
    }

    void streamsHoldTheBareNumber()
    {
        IntOption option(42, "Value");
        QByteArray bytes;
        HVUtils::OutStream out(&bytes);
        option.serialize(&out);
        QCOMPARE(bytes, QByteArray("\0\0\0\x2a", 4));
        IntOption small(0, "Small");
        small.setMaximum(40);
        HVUtils::InStream in(bytes);
        small.deserialize(&in);
        QCOMPARE(small.value(), 40);
        small.deserialize(&in);
        QCOMPARE(small.value(), 40);
    }

    void zoomGoesByItsSteps()
    {
        ScaleIntOption option(50, "Zoom");
        option.setMaximum(1600);
        option.setMinimum(12);
        auto* spinBox = option.widget()->findChild<SpinBoxMutableStep*>();
        const QList<int> steps{12, 16, 25, 33, 50, 66, 100, 200, 300};
        option.setValue(12);
        for (int step : steps) {
            QCOMPARE(option.value(), step);
            spinBox->stepBy(3);
        }
        for (int i = int(steps.size()) - 1; i >= 0; --i) {
            spinBox->stepBy(-1);
            QCOMPARE(option.value(), steps.at(i));
        }
        spinBox->stepBy(-1);
        QCOMPARE(option.value(), 12);
        const QMap<int, int> below{{80, 66}, {40, 33}, {250, 200}, {101, 100}};
        for (auto [value, lower] : below.asKeyValueRange()) {
            option.setValue(value);
            spinBox->stepBy(-1);
            QCOMPARE(option.value(), lower);
        }
    }

    void zoomFollowsATouchpad()
    {
        ScaleIntOption option(100, "Zoom");
        option.setMaximum(1600);
        auto* spinBox = option.widget()->findChild<SpinBoxMutableStep*>();
        for (int i = 0; i < 9; ++i) Mouse().turn(spinBox, {5, 5}, {0, 12});
        QCOMPARE(option.value(), 100);
        Mouse().turn(spinBox, {5, 5}, {0, 12});
        QCOMPARE(option.value(), 200);
    }

    void zoomButtonsGoByTen()
    {
        ScaleIntOption option(95, "Zoom");
        option.setMaximum(1600);
        const QList<QToolButton*> buttons = option.widget()->findChildren<QToolButton*>();
        QCOMPARE(buttons.size(), 2);
        QTest::mouseClick(buttons.at(0), Qt::LeftButton);
        QCOMPARE(option.value(), 105);
        QTest::mouseClick(buttons.at(1), Qt::LeftButton);
        QTest::mouseClick(buttons.at(1), Qt::LeftButton);
        QCOMPARE(option.value(), 85);
    }

    void theNavigatorComesBack()
    {
        ScaleOption option("Navigator");
        QCOMPARE(option.valueScale(), 100);
        QCOMPARE(positionOf(option), (QList<int>{12, 100, 188}));
        option.setValueScale(250);
        option.setNavigationRect({1, 2, 30, 20});
        option.setRatioForPreview(0.5);
        QByteArray bytes;
        HVUtils::OutStream out(&bytes);
        option.serialize(&out);
        QCOMPARE(bytes.size(), 4 + 32 + 1 + 8);

        ScaleOption copy("Navigator");
        Model<int> model(100);
        model.addItem(&copy);
        QSignalSpy rects(&copy, &ScaleOption::visibleRectChanged);
        HVUtils::InStream in(bytes);
        copy.deserialize(&in);
        QCOMPARE(model.value(), 250);
        QCOMPARE(copy.currentRect(), QRectF(1, 2, 30, 20));
        QCOMPARE(copy.navigationRectDeserialized(), QRectF(1, 2, 30, 20));
        QCOMPARE(copy.ratioForPreview(), 0.5);
        QCOMPARE(rects.size(), 1);
    }
};

static const TestCase<NumberOptionTest> numberOptionTest("NumberOptionTest");
#include "NumberOptionTest.moc"
