#include "TestCase.h"

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "PressButton.h"
#include "UserInput.h"
#include "adjustments/CancelledDialogs.h"
#include "adjustments/CurvesFilter.h"
#include "adjustments/CurvesFilterWidget.h"
#include "adjustments/Histogram.h"
#include "adjustments/HistogramTool.h"
#include "adjustments/ImagePreview.h"
#include "adjustments/LevelsFilter.h"
#include "adjustments/MultiSlider.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

using Levels = Histogram::LevelsConfig;

/// The same level for every channel.
QRgb all(int level)
{
    return QRgb(level) * 0x01010101;
}

QImage greys()
{
    QImage image(256, 1, QImage::Format_ARGB32);
    for (int x = 0; x < 256; ++x) image.setPixel(x, 0, qRgb(x, x, x));
    return image;
}

/// How many pixels of the column are covered.
int barHeight(const QImage& picture, int column)
{
    int height = 0;
    for (int y = 0; y < picture.height(); ++y) height += qAlpha(picture.pixel(column, y)) > 0;
    return height;
}

/// By parts of its width.
void drag(QWidget* widget, const QList<QPointF>& way, Qt::KeyboardModifiers modifiers = {})
{
    const auto place = [&](const QPointF& part) {
        return QPoint(qRound(part.x() * (widget->width() - 1)),
                      qRound(part.y() * (widget->height() - 1)));
    };
    QList<QPointF> places;
    for (const QPointF& part : way) places.append(place(part));
    Mouse().drag(widget, places, modifiers);
}

} // namespace

class HistogramTest : public QObject
{
    Q_OBJECT

private slots:
    void countsColoursBeforeAlpha();
    void drawsBarsToScale();
    void mapsLevels_data();
    void mapsLevels();
    void mapsChosenChannelsByTheCurve();
    void hitsEveryPointOfACurve();

    void keepsHandlesInOrder();
    void movesHandlesAsFarAsOneTurns();
    void bendsTheCurveByItsPoints();
    void movesHandlesByKeys();
    void bendsTheCurveByKeys();

    void writesWhatThePreviewShows();
    void leavesNoTraceWhenCancelled();
    void countsOnlyWhatIsSeen();
};

void HistogramTest::countsColoursBeforeAlpha()
{
    QImage image(3, 1, QImage::Format_ARGB32_Premultiplied);
    image.setPixelColor(0, 0, QColor(255, 255, 255));
    image.setPixelColor(1, 0, QColor(255, 0, 0, 51));
    image.setPixelColor(2, 0, Qt::transparent);
    Histogram histogram;
    QCOMPARE(histogram.minChannel(Histogram::Red), 256);
    QCOMPARE(histogram.maxChannel(Histogram::Red), 0);
    histogram.initialize(image);
    QCOMPARE(histogram.countChannel(Histogram::Red, 255), 2);
    QCOMPARE(histogram.countChannel(Histogram::Green, 0), 2);
    QCOMPARE(histogram.countChannel(Histogram::Alpha, 51), 1);
    QCOMPARE(histogram.countChannel(Histogram::Luminance, 255), 1);
    QCOMPARE(histogram.countChannel(Histogram::Luminance, 11 * 255 / 32), 1);
    histogram.update(image);
    QCOMPARE(histogram.countChannel(Histogram::Red, 255), 4);
    QCOMPARE(histogram.minChannel(Histogram::Alpha), 0);
    constexpr int ROWS = 1000;
    histogram.initialize(image.scaled(image.width(), ROWS));
    QCOMPARE(histogram.countChannel(Histogram::Alpha, 51), ROWS);
}

void HistogramTest::drawsBarsToScale()
{
    // 512 pixels of 100, 128 of 200, and any number of black ones.
    QImage image(64, 64, QImage::Format_RGB32);
    image.fill(Qt::black);
    for (int i = 0; i < 640; ++i)
        image.setPixel(i % 64, i / 64, i < 512 ? qRgb(100, 0, 0) : qRgb(200, 0, 0));
    Histogram histogram;
    histogram.initialize(image);
    const QImage picture = histogram.createImage(Histogram::DrawRed);
    QCOMPARE(barHeight(picture, 0), 256);
    QCOMPARE(barHeight(picture, 100), 256);
    QCOMPARE(barHeight(picture, 200), 65);
    QCOMPARE(barHeight(picture, 150), 1);
    QCOMPARE(picture.pixel(200, 255), qRgb(255, 0, 0));
    const QImage blended = histogram.createImage(Histogram::DrawRed | Histogram::DrawGreen |
                                                 Histogram::DrawBlue | Histogram::DrawBlended);
    QCOMPARE(qAlpha(blended.pixel(200, 200)), 85);
}

void HistogramTest::mapsLevels_data()
{
    QTest::addColumn<QList<int>>("levels"); // black, middle, white, then those of the result
    QTest::addColumn<QList<int>>("before");
    QTest::addColumn<QList<int>>("after");
    QTest::newRow("neutral") << QList{0, 128, 255, 0, 255} << QList{0, 100, 127, 128, 255}
                             << QList{0, 101, 128, 129, 255};
    QTest::newRow("dialog's start")
        << QList{0, 127, 255, 0, 255} << QList{1, 64, 128, 255} << QList{0, 63, 127, 255};
    QTest::newRow("spread") << QList{50, 125, 200, 0, 255}
                            << QList{49, 50, 51, 100, 125, 150, 199, 200, 201}
                            << QList{0, 0, 1, 85, 128, 170, 254, 255, 255};
    QTest::newRow("narrow result")
        << QList{0, 128, 255, 10, 200} << QList{0, 1, 64, 128, 255} << QList{10, 10, 57, 106, 200};
    QTest::newRow("black is white")
        << QList{90, 90, 90, 0, 255} << QList{89, 90, 91} << QList{0, 0, 255};
    QTest::newRow("middle is black")
        << QList{50, 50, 200, 0, 255} << QList{50, 199, 200} << QList{0, 0, 255};
    QTest::newRow("middle is white")
        << QList{50, 200, 200, 0, 255} << QList{49, 50, 199} << QList{0, 255, 255};
}

void HistogramTest::mapsLevels()
{
    QFETCH(const QList<int>, levels);
    QFETCH(const QList<int>, before);
    const Levels config{all(levels[0]), all(levels[1]), all(levels[2]), all(levels[3]),
                        all(levels[4])};
    QList<int> after;
    for (int value : before)
        after.append(qGreen(Histogram::map(qRgb(value, value, value), config)));
    QTEST(after, "after");
    const QImage result = Histogram::levels(greys(), config);
    QCOMPARE(result.format(), greys().format());
    for (int value : before)
        QCOMPARE(result.pixel(value, 0), Histogram::map(greys().pixel(value, 0), config));
}

void HistogramTest::mapsChosenChannelsByTheCurve()
{
    const QImage same = Histogram::curves(
        greys(), {Histogram::MaskRed | Histogram::MaskGreen, Interpolant({{0, 0}, {255, 255}})});
    for (int x = 0; x < 256; ++x) QCOMPARE(same.pixel(x, 0), greys().pixel(x, 0));
    const QImage lifted =
        Histogram::curves(greys(), {Histogram::MaskGreen, Interpolant({{0, 100}, {255, 255}})});
    QCOMPARE(lifted.pixel(0, 0), qRgb(0, 0, 0));
    QCOMPARE(lifted.pixel(255, 0), qRgb(255, 255, 255));
    QCOMPARE(lifted.pixel(51, 0), qRgb(51, 131, 51));
    const QImage flat =
        Histogram::curves(greys(), {Histogram::MaskRed, Interpolant({{50, 30}, {200, 240}})});
    QCOMPARE(QList({qRed(flat.pixel(1, 0)), qRed(flat.pixel(49, 0)), qRed(flat.pixel(250, 0))}),
             QList({30, 30, 240}));
    // Without a point there is nothing but 0.
    const QImage empty = Histogram::curves(greys(), {Histogram::MaskBlue, Interpolant()});
    QCOMPARE(empty.pixel(200, 0), qRgb(200, 200, 0));
}

void HistogramTest::hitsEveryPointOfACurve()
{
    for (int x = 20; x < 240; x += 3) {
        const int y = (x * 7) % 256;
        const QImage result = Histogram::curves(
            greys(), {Histogram::MaskRed, Interpolant({{0, 0}, QPointF(x, y), {255, 255}})});
        QCOMPARE(qRed(result.pixel(x, 0)), y);
    }
}

void HistogramTest::keepsHandlesInOrder()
{
    MultiSlider slider;
    slider.resize(201 + 2 * MultiSlider::HANDLE, 15);
    const auto move = [&](const QList<double>& values) {
        QList<QPointF> way;
        for (double value : values)
            way.append({(200 * value + MultiSlider::HANDLE) / (slider.width() - 1), 0});
        drag(&slider, way);
    };
    const QSignalSpy changes(&slider, &MultiSlider::changed);
    // In hundredths.
    const auto values = [&] {
        return QList{qRound(slider.left() * 100), qRound(slider.middle() * 100),
                     qRound(slider.right() * 100)};
    };
    slider.setValues(0, 0.5, 1);
    QCOMPARE(changes.size(), 0);
    move({0.1, 0.2});
    QCOMPARE(values(), QList({20, 60, 100}));
    QVERIFY(!changes.isEmpty());
    // Where two are equally near it is the one in the middle.
    slider.setValues(0.25, 0.5, 1);
    move({0.375, 0.1});
    QCOMPARE(values(), QList({25, 25, 100}));

    // Handles that have met stay usable.
    slider.setValues(0.5, 0.5, 0.5);
    move({0.5, 0.4});
    QCOMPARE(values(), QList({50, 50, 50}));
    slider.setValues(0.2, 0.4, 0.6);
    move({0.6, 0.2, 0.8});
    QVERIFY(slider.left() <= slider.middle() && slider.middle() < slider.right());
    QCOMPARE(slider.right(), 0.8);

    // As far as the other one and back.
    slider.setValues(0, 0.3, 0.6);
    move({0.05, 0.9});
    QCOMPARE(values(), QList({60, 60, 60}));
    move({0.55, 0.2});
    QCOMPARE(values(), QList({20, 40, 60}));
    // The one below the middle can go back to its side.
    slider.setValues(0.5, 0.5, 1);
    move({0.45, 0.2});
    QCOMPARE(slider.left(), 0.2);

    slider.setMiddleShown(false);
    slider.setValues(0, 0.5, 1);
    move({0.45, 0.7});
    QCOMPARE(slider.left(), 0.7);
}

/// By the wheel, or by a touchpad, which goes sideways, too.
void HistogramTest::movesHandlesAsFarAsOneTurns()
{
    MultiSlider slider;
    slider.resize(201 + 2 * MultiSlider::HANDLE, 15);
    slider.setValues(0, 0.5, 1);
    const auto turn = [&](const QPoint& angle) {
        Mouse().turn(&slider, slider.rect().center(), angle);
    };
    turn({0, 120});
    QCOMPARE(slider.middle(), 0.55);
    for (int i = 0; i < 20; ++i) {
        turn({0, -12});
        turn({-12, 0});
    }
    QCOMPARE(slider.middle(), 0.45);
}

void HistogramTest::bendsTheCurveByItsPoints()
{
    CurvesFilterWidget editor;
    editor.initialize(QImage(256, 128, QImage::Format_RGB32));
    editor.resize(263, 263); // a pixel for each value, and the margins
    const auto at = [](int x, int y) { return QPointF((x + 4) / 262.0, (255 - y + 4) / 262.0); };
    const QSignalSpy changes(&editor, &CurvesFilterWidget::changed);
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {255, 255}}));

    drag(&editor, {at(100, 100), at(128, 200)});
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {128, 200}, {255, 255}}));
    QVERIFY(!changes.isEmpty());
    // Over another point: the curve has one value there.
    drag(&editor, {at(60, 60), at(128, 20)});
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {128, 20}, {255, 255}}));
    QVERIFY(std::isfinite(editor.curve().valuePointAt(100)));

    drag(&editor, {at(128, 200)}, Qt::ControlModifier);
    drag(&editor, {at(128, 20)}, Qt::ControlModifier);
    drag(&editor, {at(200, 20)}, Qt::ControlModifier); // nothing there to be removed
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {255, 255}}));
    drag(&editor, {at(0, 0), at(50, 30)});
    QCOMPARE(editor.points(), QList<QPointF>({{50, 30}, {255, 255}}));
    drag(&editor, {at(50, 30)}, Qt::ControlModifier);
    drag(&editor, {at(255, 255)}, Qt::ControlModifier);
    QVERIFY(editor.points().isEmpty());
}

void HistogramTest::movesHandlesByKeys()
{
    QWidget window;
    QVBoxLayout column(&window);
    MultiSlider slider;
    MultiSlider next;
    column.addWidget(&slider);
    column.addWidget(&next);
    slider.setValues(0, 0.5, 1);
    next.setValues(0, 0.5, 1);
    next.setMiddleShown(false);
    window.show();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    slider.setFocus(Qt::TabFocusReason);
    const auto press = [](int key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key(key), modifiers);
    };
    const auto level = [](double value) { return qRound(value * 255); };

    press(Qt::Key_Right, Qt::ShiftModifier);
    press(Qt::Key_Left);
    QCOMPARE(level(slider.left()), 9);
    press(Qt::Key_Tab);
    press(Qt::Key_Tab);
    press(Qt::Key_Down);
    press(Qt::Key_Right, Qt::ShiftModifier);
    QCOMPARE(slider.right(), 1.0);
    press(Qt::Key_Left);
    QCOMPARE(level(slider.right()), 254);
    QCOMPARE(slider.accessibleDescription(), "254");
    press(Qt::Key_Tab);
    press(Qt::Key_Tab);
    press(Qt::Key_Left);
    QCOMPARE(level(next.right()), 254);
}

void HistogramTest::bendsTheCurveByKeys()
{
    CurvesFilterWidget editor;
    editor.initialize(QImage(256, 128, QImage::Format_RGB32));
    editor.show();
    QVERIFY(QTest::qWaitForWindowActive(&editor));
    const auto press = [&](int key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(&editor, Qt::Key(key), modifiers);
    };
    press(Qt::Key_Tab);
    press(Qt::Key_Insert);
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {127, 127}, {255, 255}}));
    press(Qt::Key_Up, Qt::ShiftModifier);
    press(Qt::Key_Left);
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {126, 137}, {255, 255}}));
    press(Qt::Key_Tab);
    press(Qt::Key_Down);
    QCOMPARE(editor.points().last(), QPointF(255, 254));
    press(Qt::Key_Backtab);
    press(Qt::Key_Delete);
    QCOMPARE(editor.points(), QList<QPointF>({{0, 0}, {255, 254}}));
    for (int i = 0; i < 3; ++i) press(Qt::Key_Delete);
    QVERIFY(editor.points().isEmpty());
    press(Qt::Key_Up);
}

void HistogramTest::writesWhatThePreviewShows()
{
    PaintHost host({200, 150});
    QImage image(200, 150, QImage::Format_ARGB32_Premultiplied);
    image.fill(qRgb(100, 150, 200));
    host.document()->update(image, image.rect());
    const int before = host.steps()->count();

    QImage shown;
    const auto look = [&](QWidget* dialog) {
        shown = dialog->findChild<ImagePreview*>()->image();
        pressButton(dialog, QDialogButtonBox::Ok);
    };
    DialogAnswers answers(
        {[&](QWidget* dialog) {
             option<QComboBox>(dialog, "Channel")->setCurrentText("Green");
             drag(option<MultiSlider>(dialog, "Input levels"), {{0.1, 0}, {0.4, 0}});
             look(dialog);
         },
         [&](QWidget* dialog) {
             QCOMPARE(option<QComboBox>(dialog, "Channel")->currentText(), "RGB");
             drag(dialog->findChild<CurvesFilterWidget*>(), {{0.5, 0.5}, {0.5, 0.2}});
             look(dialog);
         }});
    host->tool<LevelsFilter>()->activateInStack();
    const QRgb levelled = host.document()->input().pixel(10, 10);
    QCOMPARE(levelled, shown.pixel(125, 90));
    QVERIFY(qGreen(levelled) < 120);
    QCOMPARE(qAlpha(levelled), 255);
    host->tool<CurvesFilter>()->activateInStack();
    const QRgb curved = host.document()->input().pixel(10, 10);
    QCOMPARE(curved, shown.pixel(125, 90));
    QVERIFY(qRed(curved) > qRed(levelled) + 20);
    QVERIFY(answers.isDone());
    QCOMPARE(host.steps()->count(), before + 2);
}

void HistogramTest::leavesNoTraceWhenCancelled()
{
    expectNoTraceWhenCancelled<LevelsFilter, CurvesFilter>([](QWidget* dialog) {
        for (auto* slider : dialog->findChildren<MultiSlider*>()) drag(slider, {{0, 0}, {0.3, 0}});
        for (auto* editor : dialog->findChildren<CurvesFilterWidget*>())
            drag(editor, {{0.5, 0.5}, {0.5, 0.1}});
    });
}

void HistogramTest::countsOnlyWhatIsSeen()
{
    PaintHost host;
    auto* page = qobject_cast<QLabel*>(host->tool<HistogramTool>()->toolWidgets().first().second);
    const auto paint = [&](const QColor& color) {
        QImage image(200, 150, QImage::Format_ARGB32_Premultiplied);
        image.fill(color);
        host.document()->update(image, image.rect());
    };
    const auto hasBar = [&](int column) {
        return barHeight(page->pixmap(Qt::ReturnByValue).toImage(), column) > 100;
    };
    paint(QColor(100, 100, 100));
    QTest::qWait(50);
    QVERIFY(!hasBar(100));
    page->show();
    QTRY_VERIFY(hasBar(100));
    paint(QColor(200, 200, 200));
    QTRY_VERIFY(hasBar(200) && !hasBar(100));
    page->hide();
    paint(QColor(50, 50, 50));
    QTest::qWait(50);
    QVERIFY(hasBar(200));
    page->show();
    QTRY_VERIFY(hasBar(50));
}

static const TestCase<HistogramTest> histogramTest("HistogramTest");

#include "HistogramTest.moc"
