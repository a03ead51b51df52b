#include "TestCase.h"

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "PressButton.h"
#include "adjustments/CalcHSVImage.h"
#include "adjustments/CalcRGBImage.h"
#include "adjustments/CancelledDialogs.h"
#include "adjustments/ColorSlider.h"
#include "adjustments/ColorSpinBox.h"
#include "adjustments/HSVControllerTool.h"
#include "adjustments/ImagePreview.h"
#include "adjustments/RGBControllerTool.h"

namespace {

QImage row(const QList<QRgb>& pixels)
{
    QImage image(int(pixels.size()), 1, QImage::Format_ARGB32);
    for (int x = 0; x < image.width(); ++x) image.setPixel(x, 0, pixels[x]);
    return image;
}

QList<QRgb> pixels(const QImage& image)
{
    QList<QRgb> list;
    for (int x = 0; x < image.width(); ++x) list.append(image.pixelColor(x, 0).rgba());
    return list;
}

// Where machines multiply and add in one step, Qt's libraries do: a few of QColor's channels are
// one off there. The program's own are the same everywhere.
#ifdef FP_FAST_FMAF
constexpr int QCOLOR_ERROR = 1;
#else
constexpr int QCOLOR_ERROR = 0;
#endif

bool isQColors(QRgb found, const QColor& color)
{
    const auto isNear = [](int a, int b) { return std::abs(a - b) <= QCOLOR_ERROR; };
    return isNear(qRed(found), color.red()) && isNear(qGreen(found), color.green()) &&
           isNear(qBlue(found), color.blue()) && qAlpha(found) == color.alpha();
}

} // namespace

class ColorAdjustmentTest : public QObject
{
    Q_OBJECT

private slots:
    void sliderAndNumberFollowEachOther();
    void balancesChannels_data();
    void balancesChannels();
    void changesColoursAsQColorDoes();
    void leavesColoursAloneWithoutAChange();
    void spreadsBrightnessAroundItsMean();
    void writesWhatThePreviewShows();
    void leavesNoTraceWhenCancelled();
    void asksNothingWithoutADocument();
};

void ColorAdjustmentTest::sliderAndNumberFollowEachOther()
{
    ColorSlider slider(Filters::Multiply);
    ColorSpinBox number(Filters::Multiply);
    connect(&slider, &ColorSlider::scaleValueChanged, &number, &QDoubleSpinBox::setValue);
    connect(&number, &QDoubleSpinBox::valueChanged, &slider, &ColorSlider::setValueDouble);
    const std::pair<int, double> pairs[] = {{150, 11}, {50, 0.5}, {100, 1}, {0, 0}};
    for (const auto& [position, factor] : pairs) {
        slider.setValue(position);
        QCOMPARE(number.value(), factor);
        QCOMPARE(slider.value(), position);
    }
    number.setValue(2.5);
    QCOMPARE(slider.value(), 108);
    slider.setValue(200); // beyond what the number takes
    QCOMPARE(number.value(), 20.0);
    QCOMPARE(slider.value(), 195);

    number.setValue(1.5);
    slider.setTypeFactor(Qt::Checked);
    number.setTypeFactor(Qt::Checked);
    QCOMPARE(number.value(), 0.0);
    number.setValue(-3.9);
    QCOMPARE(slider.value(), -3);
    QCOMPARE(number.value(), -3.9);
    QCOMPARE(number.text(), "-3.9");
    slider.setValue(40);
    QCOMPARE(number.text(), "40");
    slider.setTypeFactor(Qt::Unchecked);
    number.setTypeFactor(Qt::Unchecked);
    QCOMPARE(number.value(), 1.5);
    QCOMPARE(slider.value(), 103);
}

void ColorAdjustmentTest::balancesChannels_data()
{
    QTest::addColumn<QList<double>>("values");
    QTest::addColumn<bool>("adds");
    QTest::addColumn<QRgb>("before");
    QTest::addColumn<QRgb>("after");
    using Values = QList<double>;
    const QRgb color = qRgb(100, 150, 200);
    QTest::newRow("nothing") << Values{0, 0, 0, 0} << true << color << color;
    QTest::newRow("cut to whole") << Values{10.7, -10.7, 0, 0} << true << color
                                  << qRgb(110, 139, 200);
    QTest::newRow("ends") << Values{255, -255, 100, 0} << true << color << qRgb(255, 0, 255);
    QTest::newRow("alpha") << Values{0, 0, 0, -255} << true << color << qRgba(0, 0, 0, 0);
    QTest::newRow("half clear") << Values{55, 0, 0, 0} << true << qRgba(200, 0, 0, 51)
                                << qRgba(255, 0, 0, 51);
    QTest::newRow("factors") << Values{0.5, 1, 20, 1} << false << color << qRgb(50, 150, 255);
}

void ColorAdjustmentTest::balancesChannels()
{
    QFETCH(const QList<double>, values);
    QFETCH(const bool, adds);
    QFETCH(const QRgb, before);
    const QImage result =
        CalcRGBImage::calcImage(row({before}), {values[0], values[1], values[2], values[3]},
                                adds ? Filters::Add : Filters::Multiply);
    QTEST(result.pixelColor(0, 0).rgba(), "after");
}

void ColorAdjustmentTest::changesColoursAsQColorDoes()
{
    // Close to a grey, to the ends and to each other, colours of all hues.
    QImage image(400, 400, QImage::Format_ARGB32);
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 400; ++x)
            image.setPixel(x, y, qRgba(x % 256, y % 256, (x * 7 + y * 13) % 256, 1 + x % 255));
    const std::pair<HSVValues, Filters::TYPE_CHANGE> changes[] = {
        {{40, -20, 0}, Filters::Add},
        {{-255, 0, 0}, Filters::Add},
        {{0, 1, 0}, Filters::Add},
        {{1.3, 0.8, 0}, Filters::Multiply}};
    for (const auto& [values, type] : changes) {
        const QImage result = CalcHSVImage::calcImage(image, values, type);
        const auto change = [type = type](int part, double number) {
            return std::clamp(int(type == Filters::Add ? part + number : part * number), 0, 255);
        };
        for (int y = 0; y < 400; ++y) {
            for (int x = 0; x < 400; ++x) {
                QColor color = QColor::fromRgba(image.pixel(x, y));
                color.setHsv(color.hue(), change(color.hsvSaturation(), values.saturation),
                             change(color.value(), values.value), color.alpha());
                if (!isQColors(result.pixel(x, y), color))
                    QCOMPARE(QColor::fromRgba(result.pixel(x, y)), color);
            }
        }
    }
}

void ColorAdjustmentTest::leavesColoursAloneWithoutAChange()
{
    const QList<QRgb> colors = {qRgb(13, 200, 77), qRgb(250, 251, 252), qRgba(255, 0, 0, 51), 0};
    QCOMPARE(pixels(CalcHSVImage::adjusted(row(colors), {0, 0, 0}, Filters::Add)), colors);
    QCOMPARE(pixels(CalcHSVImage::adjusted(row(colors), {1, 1, 0}, Filters::Multiply)), colors);
}

void ColorAdjustmentTest::spreadsBrightnessAroundItsMean()
{
    const QRgb dark = qRgb(100, 100, 100);
    const QRgb light = qRgb(200, 200, 200);
    // Neither black nor what is transparent counts.
    const QImage image = row({dark, light, qRgb(0, 0, 0), 0, 0, 0});
    const auto greys = [&](const HSVValues& values) {
        const QImage result = CalcHSVImage::adjusted(image, values, Filters::Add);
        return QList<int>{qRed(result.pixel(0, 0)), qRed(result.pixel(1, 0))};
    };
    QCOMPARE(greys({0, 0, 100}), QList<int>({50, 250}));
    QCOMPARE(greys({0, 0, -100}), QList<int>({150, 150}));
    const QImage black = row({qRgb(0, 0, 0)});
    QCOMPARE(CalcHSVImage::changeContrastImage(black, 100), black);
    const QImage clear = row({dark, dark, 0, 0, 0});
    QCOMPARE(qRed(CalcHSVImage::adjusted(clear, {0, 50, 255}, Filters::Add).pixel(0, 0)), 150);
}

void ColorAdjustmentTest::writesWhatThePreviewShows()
{
    PaintHost host({500, 500});
    // A small layer is to be seen in full size.
    QImage patch(100, 50, QImage::Format_ARGB32_Premultiplied);
    patch.fill(qRgb(100, 100, 100));
    host.document()->update(patch, QRect(300, 300, 100, 50));
    const int before = host.steps()->count();

    QImage shown;
    QImage reset;
    DialogAnswers answers({[&](QWidget* dialog) {
        auto* preview = dialog->findChild<ImagePreview*>();
        option<ColorSpinBox>(dialog, "Red")->setValue(30);
        dialog->findChild<QPushButton*>("reset")->click();
        reset = preview->image();
        option<ColorSlider>(dialog, "Red slider")->setValue(50);
        shown = preview->image();
        pressButton(dialog, QDialogButtonBox::Ok);
    }});
    host->tool<RGBControllerTool>()->activateInStack();
    QVERIFY(answers.isDone());
    QCOMPARE(reset.pixel(125, 62), qRgb(100, 100, 100));
    QCOMPARE(shown.pixel(125, 62), qRgb(150, 100, 100));
    QCOMPARE(shown.width(), 250);
    QCOMPARE(host.document()->input().pixel(350, 325), qRgb(150, 100, 100));
    QCOMPARE(host.steps()->count(), before + 1);
}

void ColorAdjustmentTest::leavesNoTraceWhenCancelled()
{
    expectNoTraceWhenCancelled<RGBControllerTool, HSVControllerTool>([](QWidget* dialog) {
        for (ColorSpinBox* number : dialog->findChildren<ColorSpinBox*>()) number->setValue(77);
    });
}

void ColorAdjustmentTest::asksNothingWithoutADocument()
{
    PaintTool host(nullptr);
    const DialogAnswers answers;
    host.tool<HSVControllerTool>()->activateInStack();
    QCOMPARE(answers.texts, QStringList());
    QVERIFY(host.currentToolUuid() != HSVControllerTool::UUID);
}

static const TestCase<ColorAdjustmentTest> colorAdjustmentTest("ColorAdjustmentTest");

#include "ColorAdjustmentTest.moc"
