#include "TestCase.h"

#include "files/GflAdapter.h"

#include <QPainter>

namespace {

struct FilterCase
{
    const char* name;
    std::function<QImage(GflAdapter&, const QImage&)> run;
    /// Works on transparency too.
    bool smooths = false;
};

const QList<FilterCase>& filterCases()
{
    static const QList<FilterCase> cases = {
        {"gaussianBlur", [](auto& a, auto& i) { return a.gaussianBlur(i, 12); }, true},
        {"blur", [](auto& a, auto& i) { return a.blur(i, 50); }, true},
        {"soften", [](auto& a, auto& i) { return a.soften(i, 50); }, true},
        {"average", [](auto& a, auto& i) { return a.average(i, 7); }, true},
        {"reduceNoise", [](auto& a, auto& i) { return a.reduceNoise(i); }},
        {"emboss", [](auto& a, auto& i) { return a.emboss(i); }},
        {"embosMore", [](auto& a, auto& i) { return a.embosMore(i); }},
        {"edgeLight", [](auto& a, auto& i) { return a.edgeDetectionLight(i); }},
        {"edgeMedium", [](auto& a, auto& i) { return a.edgeDetectionMediaum(i); }},
        {"edgeHeavy", [](auto& a, auto& i) { return a.edgeDetectionHeavy(i); }},
        {"enchanceDetail", [](auto& a, auto& i) { return a.enchanceDetail(i); }},
        {"enchanceFocus", [](auto& a, auto& i) { return a.enchanceFocus(i); }},
        {"focusRestoration", [](auto& a, auto& i) { return a.focusRestoration(i); }},
        {"autoLevels", [](auto& a, auto& i) { return a.autoLevels(i); }},
        {"autoContrast", [](auto& a, auto& i) { return a.autoContrast(i); }},
        {"normalize", [](auto& a, auto& i) { return a.normalize(i); }},
        {"equalize", [](auto& a, auto& i) { return a.equalize(i); }},
        {"logCorrection", [](auto& a, auto& i) { return a.logCorrection(i); }},
    };
    return cases;
}

QImage filled(const QSize& size, QRgb color)
{
    QImage image(size, QImage::Format_ARGB32);
    image.fill(color);
    return image;
}

/// Dark left, light right, the light half starting at x = 20.
QImage edge()
{
    QImage image = filled({40, 10}, qRgb(60, 60, 60));
    QPainter(&image).fillRect(20, 0, 20, 10, QColor(180, 180, 180));
    return image;
}

/// A row of greys, one column each.
QImage greys(const QList<int>& values)
{
    QImage image(int(values.size()), 3, QImage::Format_ARGB32);
    for (int x = 0; x < values.size(); ++x)
        for (int y = 0; y < 3; ++y) image.setPixel(x, y, qRgb(values[x], values[x], values[x]));
    return image;
}

QList<int> reds(const QImage& image, int y = 1)
{
    QList<int> result;
    for (int x = 0; x < image.width(); ++x) result.append(qRed(image.pixel(x, y)));
    return result;
}

int brightest(const QImage& image)
{
    const QList<int> values = reds(image);
    return *std::max_element(values.begin(), values.end());
}

/// Largest step between neighbours: how hard an edge is.
int steepest(const QImage& image)
{
    const QList<int> values = reds(image);
    int result = 0;
    for (int i = 1; i < values.size(); ++i) result = qMax(result, qAbs(values[i] - values[i - 1]));
    return result;
}

} // namespace

class GflFiltersTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsSizeAndTransparency_data();
    void keepsSizeAndTransparency();
    void changesNothingAtStrengthZero();
    void blursMoreWithEveryStep();
    void blursWithoutDarkFringes();
    void averagesAWindow();
    void removesSpecks();
    void embosses();
    void findsEdges();
    void sharpens();
    void ignoresTransparentNeighbours();
    void stretchesLevels();
    void balancesWhite();
    void keepsWhatIsBurntOut();
    void leavesPaperAlone();
    void equalizes();
    void correctsByLogarithm();

private:
    GflAdapter m_adapter;
};

void GflFiltersTest::keepsSizeAndTransparency_data()
{
    QTest::addColumn<int>("index");
    for (int i = 0; i < filterCases().size(); ++i) QTest::newRow(filterCases()[i].name) << i;
}

void GflFiltersTest::keepsSizeAndTransparency()
{
    QFETCH(int, index);
    const FilterCase& filter = filterCases()[index];
    QVERIFY(filter.run(m_adapter, QImage()).isNull());
    QCOMPARE(filter.run(m_adapter, filled({1, 1}, qRgb(1, 2, 3))).size(), QSize(1, 1));

    QImage image = edge();
    image.setPixel(7, 7, qRgb(250, 10, 100));
    QImage result = filter.run(m_adapter, image);
    QCOMPARE(result.size(), image.size());
    QVERIFY(result != image);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x) QCOMPARE(qAlpha(result.pixel(x, y)), 255);

    if (filter.smooths) return;
    image.setPixel(3, 3, qRgba(9, 8, 7, 0));
    image.setPixel(30, 3, qRgba(90, 80, 70, 100));
    result = filter.run(m_adapter, image);
    QCOMPARE(result.pixel(3, 3), qRgba(9, 8, 7, 0));
    QCOMPARE(qAlpha(result.pixel(30, 3)), 100);
}

void GflFiltersTest::changesNothingAtStrengthZero()
{
    const QImage image = edge();
    QCOMPARE(m_adapter.gaussianBlur(image, 0), image);
    QCOMPARE(m_adapter.blur(image, 0), image);
    QCOMPARE(m_adapter.soften(image, 0), image);
    QCOMPARE(m_adapter.average(image, 0), image);
}

void GflFiltersTest::blursMoreWithEveryStep()
{
    int steepness = steepest(edge());
    for (int size = 1; size <= 12; ++size) {
        const QImage result = m_adapter.gaussianBlur(edge(), size);
        QVERIFY2(steepest(result) < steepness, qPrintable(QString::number(size)));
        steepness = steepest(result);
        const QList<int> values = reds(result);
        QVERIFY(qAbs(std::accumulate(values.begin(), values.end(), 0) / 40 - 120) <= 1);
    }
    QVERIFY(steepest(m_adapter.blur(edge(), 100)) < steepest(m_adapter.blur(edge(), 50)));
    QVERIFY(steepest(m_adapter.blur(edge(), 50)) < steepest(m_adapter.soften(edge(), 50)));
}

void GflFiltersTest::blursWithoutDarkFringes()
{
    QImage image = filled({20, 20}, 0);
    QPainter(&image).fillRect(5, 5, 10, 10, QColor(255, 200, 0));
    const QColor fringe = m_adapter.gaussianBlur(image, 6).pixelColor(4, 10);
    QVERIFY(fringe.alpha() > 20 && fringe.alpha() < 235);
    QVERIFY(fringe.red() > 250 && qAbs(fringe.green() - 200) < 5);
}

void GflFiltersTest::averagesAWindow()
{
    QImage image = filled({5, 5}, qRgb(0, 0, 0));
    image.setPixel(2, 2, qRgb(255, 255, 255));
    QCOMPARE(reds(m_adapter.average(image, 1)), QList<int>({0, 28, 28, 28, 0}));
    QCOMPARE(reds(m_adapter.average(image, 1), 0), QList<int>({0, 0, 0, 0, 0}));
}

void GflFiltersTest::removesSpecks()
{
    QImage image = edge();
    image.setPixel(5, 5, qRgb(255, 255, 255));
    QCOMPARE(m_adapter.reduceNoise(image), edge());
    // The same with transparency in the picture.
    image.setPixel(0, 9, 0);
    QImage expected = edge();
    expected.setPixel(0, 9, 0);
    QCOMPARE(m_adapter.reduceNoise(image), expected);
}

void GflFiltersTest::embosses()
{
    QImage image = edge();
    image.fill(qRgb(200, 10, 40));
    QPainter(&image).fillRect(20, 0, 20, 10, QColor(100, 10, 40));
    const QImage weak = m_adapter.emboss(image);
    const QImage strong = m_adapter.embosMore(image);
    QCOMPARE(weak.pixel(5, 5), qRgb(128, 128, 128));
    QVERIFY(brightest(weak) > 150);
    QVERIFY(brightest(strong) > brightest(weak) + 40);
    QVERIFY(weak.allGray());
}

void GflFiltersTest::findsEdges()
{
    const QImage light = m_adapter.edgeDetectionLight(edge());
    QCOMPARE(light.pixel(5, 5), qRgb(0, 0, 0));
    QCOMPARE(brightest(light), 180);
    QCOMPARE(brightest(m_adapter.edgeDetectionMediaum(edge())), 255);
    QImage soft = m_adapter.gaussianBlur(edge(), 6);
    QVERIFY(brightest(m_adapter.edgeDetectionHeavy(soft)) >
            brightest(m_adapter.edgeDetectionMediaum(soft)));
}

void GflFiltersTest::sharpens()
{
    const int before = steepest(edge());
    const QImage detail = m_adapter.enchanceDetail(edge());
    QCOMPARE(detail.pixel(5, 5), edge().pixel(5, 5));
    const int first = steepest(detail);
    const int second = steepest(m_adapter.enchanceFocus(edge()));
    const int third = steepest(m_adapter.focusRestoration(edge()));
    QVERIFY(before < first && first < second && second < third);
}

void GflFiltersTest::ignoresTransparentNeighbours()
{
    // A flat shape on a transparent layer whose hidden colour is white.
    QImage image = filled({12, 12}, qRgba(255, 255, 255, 0));
    for (int y = 4; y < 8; ++y)
        for (int x = 4; x < 8; ++x) image.setPixel(x, y, qRgb(50, 60, 70));
    QCOMPARE(m_adapter.focusRestoration(image), image);
    QCOMPARE(m_adapter.edgeDetectionHeavy(image).pixel(4, 4), qRgb(0, 0, 0));
    QCOMPARE(m_adapter.autoLevels(image), image);
}

void GflFiltersTest::stretchesLevels()
{
    QImage image(2, 1, QImage::Format_ARGB32);
    image.setPixel(0, 0, qRgb(50, 100, 7));
    image.setPixel(1, 0, qRgb(150, 120, 7));
    // Each channel on its own, but no farther than half of the way.
    QCOMPARE(m_adapter.autoLevels(image).pixel(0, 0), qRgb(45, 145, 7));
    QCOMPARE(m_adapter.autoLevels(image).pixel(1, 0), qRgb(255, 208, 7));
    QCOMPARE(reds(m_adapter.autoLevels(greys({50, 100, 150}))), QList<int>({0, 128, 255}));

    const QImage normalized = m_adapter.normalize(greys({50, 100, 150}));
    QCOMPARE(reds(normalized), QList<int>({0, 128, 255}));
    // One stretch for all channels keeps their distances.
    QCOMPARE(m_adapter.normalize(image).pixel(1, 0), qRgb(255, 202, 0));
}

void GflFiltersTest::balancesWhite()
{
    const auto balanced = [this](QRgb dark, QRgb light) {
        QImage image(2, 1, QImage::Format_ARGB32);
        image.setPixel(0, 0, dark);
        image.setPixel(1, 0, light);
        return m_adapter.autoContrast(image).pixelColor(1, 0);
    };
    const QColor paper = balanced(qRgb(100, 100, 80), qRgb(200, 200, 160));
    QVERIFY2(paper.saturation() < 10 && paper.value() == 255, qPrintable(paper.name()));
    // A flower is no white thing in yellow light.
    const QColor flower = balanced(qRgb(30, 20, 0), qRgb(240, 200, 20));
    QVERIFY2(flower.saturation() > 220, qPrintable(flower.name()));
    const QColor sky = balanced(qRgb(60, 50, 30), qRgb(160, 190, 225));
    QVERIFY2(sky.saturation() > 60, qPrintable(sky.name()));
}

/// White has no cast that could be taken away, and what fades into it gets no edge there.
void GflFiltersTest::keepsWhatIsBurntOut()
{
    QImage image(256, 40, QImage::Format_ARGB32);
    for (int x = 0; x < 256; ++x)
        for (int y = 0; y < 40; ++y)
            image.setPixel(x, y, qRgb(x, std::min(255, x * 11 / 10), std::min(255, x * 13 / 10)));
    const QImage result = m_adapter.autoContrast(image);
    QCOMPARE(result.pixel(255, 9), qRgb(255, 255, 255));
    QVERIFY(result.pixelColor(150, 9).saturation() < image.pixelColor(150, 9).saturation() / 2);
    for (int x = 1; x < 256; ++x) {
        const QColor before = result.pixelColor(x - 1, 9);
        const QColor now = result.pixelColor(x, 9);
        QVERIFY(now.red() >= before.red() && now.green() >= before.green() &&
                now.blue() >= before.blue());
    }
}

/// A page with one small word, and around it the traces that JPEG files have.
void GflFiltersTest::leavesPaperAlone()
{
    QImage page = filled({200, 200}, qRgb(255, 255, 255));
    QPainter painter(&page);
    painter.fillRect(40, 50, 30, 12, QColor(252, 251, 255));
    painter.fillRect(44, 54, 20, 4, QColor(40, 60, 220));
    painter.end();
    for (const auto filter :
         {&GflAdapter::autoContrast, &GflAdapter::normalize, &GflAdapter::autoLevels}) {
        const QImage result = filter(page);
        QCOMPARE(result.pixel(5, 5), qRgb(255, 255, 255));
        QVERIFY(qGray(result.pixel(41, 51)) > 245);
        const QColor word = result.pixelColor(50, 55);
        QVERIFY2(word.blue() > 150 && word.red() < 60, qPrintable(word.name()));
    }
}

void GflFiltersTest::equalizes()
{
    const QImage result =
        m_adapter.equalize(greys({100, 101, 102, 103, 104, 105, 106, 107, 108, 109}));
    QCOMPARE(reds(result), QList<int>({0, 28, 57, 85, 113, 142, 170, 198, 227, 255}));
    QCOMPARE(m_adapter.equalize(greys({7, 7})), greys({7, 7}));
}

void GflFiltersTest::correctsByLogarithm()
{
    QCOMPARE(reds(m_adapter.logCorrection(greys({0, 32, 64, 128, 255}))),
             QList<int>({0, 64, 110, 174, 255}));
}

static const TestCase<GflFiltersTest> gflFiltersTest("GflFiltersTest");

#include "GflFiltersTest.moc"
