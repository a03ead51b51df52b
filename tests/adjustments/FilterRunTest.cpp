#include "TestCase.h"

#include "FullMemory.h"
#include "PaintHost.h"
#include "SampleDocument.h"
#include "TryFilter.h"
#include "documents/LayerAdapter.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "filters/InverseFilter.h"
#include "filters/MonochromeFilter.h"
#include "hv_utils/hvu_image.h"
#include "style/HVStyleValues.h"
#include "tools/PaintTarget.h"
#include "tools/paint/BrushTool.h"
#include "tools/select/RectSelector.h"
#include "tools/select/SelectionTool.h"

#include <QPainter>

namespace {

/// Lets pixels pass on the left half only.
class LeftHalf : public PaintTarget
{
public:
    void chain(const QImage& image, const QRect& rect) override
    {
        QImage pixels = input().copy(rect);
        QPainter painter(&pixels);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(QPoint(0, 0), image, QRect(0, 0, rect.width() / 2, rect.height()));
        painter.end();
        PaintTarget::chain(pixels, rect);
    }
    QImage stencil() override
    {
        QImage half(inputRect().size(), QImage::Format_Alpha8);
        half.fill(0);
        QPainter(&half).fillRect(0, 0, half.width() / 2, half.height(), Qt::black);
        return half;
    }
};

/// A selection of two parts, 100 pixels wide each.
class Sides : public PaintTarget
{
public:
    QImage stencil() override
    {
        QImage sides(inputRect().size(), QImage::Format_Alpha8);
        sides.fill(255);
        QPainter painter(&sides);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(sides.rect().adjusted(100, 0, -100, 0), Qt::black);
        return sides;
    }
};

} // namespace

class FilterRunTest : public QObject
{
    Q_OBJECT

private slots:
    void makesOneStepAndBringsTheToolBack();
    void tellsWhyALayerCannotBeFiltered_data();
    void tellsWhyALayerCannotBeFiltered();
    void leavesNoTraceWithoutACommit();
    void leavesNoStepWithoutAChange();
    void filtersTheWholeLayerAndNothingElse();
    void previewsWhatItWrites();
    void showsTheMiddleOfWhatChanges();
    void showsWhatIsSelected();
    void turnsColoursIntoGreys();
    void inverts();
    void memoryRunsOut_data();
    void memoryRunsOut();

private:
    static QColor pixel(const PaintHost& host, const QPoint& pos)
    {
        return host.document()->input().pixelColor(pos);
    }
};

void FilterRunTest::makesOneStepAndBringsTheToolBack()
{
    PaintHost host;
    auto* brush = host->tool<BrushTool>();
    brush->activate();
    host.document()->update(filled({200, 150}, Qt::red), QRect(0, 0, 200, 150));
    const int before = host.steps()->count();

    auto* filter = host->createTool<TryFilter>();
    filter->run = [](FilterRun& run) { run.commit(filled(run.source().size(), Qt::blue), "Blue"); };
    filter->activateInStack();
    QCOMPARE(pixel(host, {5, 5}), QColor(Qt::blue));
    QCOMPARE(host.steps()->count(), before + 1);
    QCOMPARE(host.steps()->undoText(), QString("Blue"));
    QCOMPARE(host->currentToolUuid(), brush->uuid());
    host.steps()->undo();
    QCOMPARE(pixel(host, {5, 5}), QColor(Qt::red));
}

void FilterRunTest::tellsWhyALayerCannotBeFiltered_data()
{
    QTest::addColumn<QString>("state");
    QTest::addColumn<QString>("reason");
    QTest::newRow("locked") << "locked"
                            << "locked";
    QTest::newRow("hidden") << "hidden"
                            << "invisible";
    QTest::newRow("text") << "text"
                          << "text layer";
    QTest::newRow("group") << "group"
                           << "group";
    QTest::newRow("none") << "none"
                          << "No layer";
    QTest::newRow("empty") << "empty"
                           << "is empty";
}

void FilterRunTest::tellsWhyALayerCannotBeFiltered()
{
    QFETCH(QString, state);
    QFETCH(QString, reason);
    PaintHost host;
    LayerAdapter layer = host.document()->selectedLayer();
    if (state != "empty") host.document()->update(filled({9, 9}, Qt::red), QRect(0, 0, 9, 9));
    if (state == "group") {
        host->createNewLayer();
        host.document()->groupLayers({0, 1});
    }
    if (state == "text") {
        Text text;
        text.setText("Text");
        layer.setText(text);
    }
    if (state == "locked") layer.setLocked(true);
    if (state == "hidden") layer.setVisible(false);
    if (state == "none") host.document()->clear();
    const int before = host.steps()->count();

    DialogAnswers answers({QMessageBox::Ok});
    auto* filter = host->createTool<TryFilter>();
    bool ran = false;
    filter->run = [&](FilterRun&) { ran = true; };
    const QString inUse = host->currentToolUuid();
    filter->activateInStack();
    QVERIFY(!ran);
    QCOMPARE(answers.texts.size(), 1);
    QVERIFY2(answers.texts[0].contains(reason), qPrintable(answers.texts[0]));
    QCOMPARE(host.steps()->count(), before);
    QCOMPARE(host->currentToolUuid(), inUse);
}

void FilterRunTest::leavesNoTraceWithoutACommit()
{
    PaintHost host;
    host.document()->update(filled({9, 9}, Qt::red), QRect(0, 0, 9, 9));
    host.document()->setChanged(false);
    const int before = host.steps()->count();
    auto* filter = host->createTool<TryFilter>();
    filter->run = [](FilterRun& run) { run.commit(QImage(), "Nothing"); };
    filter->activateInStack();
    // Another tool takes over while the run waits for its result.
    filter->run = [&](FilterRun& run) {
        host->tool<BrushTool>()->activate();
        QVERIFY(!run);
        run.commit(filled({200, 150}, Qt::blue));
    };
    filter->activateInStack();
    QCOMPARE(host->currentToolUuid(), host->tool<BrushTool>()->uuid());
    QCOMPARE(host.steps()->count(), before);
    QVERIFY(!host.document()->isChanged());
}

void FilterRunTest::leavesNoStepWithoutAChange()
{
    PaintHost host;
    host.document()->update(filled({200, 150}, QColor(90, 60, 30, 128)), {0, 0, 200, 150});
    host->tool<InverseFilter>()->activateInStack();
    QCOMPARE(host.steps()->undoText(), host->tool<InverseFilter>()->toolName());
    host.steps()->undo();
    auto* filter = host->createTool<TryFilter>();
    filter->run = [](FilterRun& run) {
        run.apply(
            [](const QImage& source) { return source.convertToFormat(QImage::Format_ARGB32); });
    };
    filter->activateInStack();
    QVERIFY(host.steps()->canRedo());
}

void FilterRunTest::filtersTheWholeLayerAndNothingElse()
{
    PaintHost host;
    const NormalLayer* layer = host.document()->selectedLayer().item()->toLayer();
    for (const QRect& rect : {QRect(-30, 20, 60, 40), QRect(50, 20, 60, 40)}) {
        UndoStack::instance()->clearLayer(host.document()->id(), 0);
        host.document()->update(filled(rect.size(), Qt::red), rect);
        host->tool<InverseFilter>()->activateInStack();
        QCOMPARE(layer->realLayerRect(), rect);
        QCOMPARE(layer->realLayerData(), filled(rect.size(), Qt::cyan));
        host.steps()->undo();
        QCOMPARE(layer->realLayerData(), filled(rect.size(), Qt::red));
    }
}

void FilterRunTest::previewsWhatItWrites()
{
    LeftHalf half;
    PaintHost host({400, 200});
    QImage picture = filled({400, 200}, Qt::red);
    QPainter(&picture).fillRect(0, 100, 400, 100, Qt::green);
    host.document()->update(picture, picture.rect());
    host->registerPaintTarget("half", &half, true);

    auto* filter = host->createTool<TryFilter>();
    QImage preview;
    filter->run = [&](FilterRun& run) {
        const FilterPreview overview = run.overview({100, 100});
        QCOMPARE(overview.source().size(), QSize(100, 50));
        preview = overview.result(MonochromeFilter::convertImage(overview.source()));
        run.commit(MonochromeFilter::convertImage(run.source()));
    };
    filter->activateInStack();
    const QImage written = host.document()->input();
    QCOMPARE(preview, written.scaled({100, 50}, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    QCOMPARE(written.pixelColor(10, 10), QColor(76, 76, 76));
    QCOMPARE(written.pixelColor(390, 10), QColor(Qt::red));
}

void FilterRunTest::showsTheMiddleOfWhatChanges()
{
    PaintHost host({400, 200});
    QImage picture = HVUtils::transparentImage({400, 200});
    QPainter(&picture).fillRect(300, 120, 40, 40, Qt::red);
    host.document()->update(picture, picture.rect());
    auto* filter = host->createTool<TryFilter>();
    filter->run = [](FilterRun& run) {
        const FilterPreview preview = run.detail({60, 60}, 10);
        QCOMPARE(preview.source().size(), QSize(80, 80));
        const QImage result = preview.result(preview.source());
        QCOMPARE(result.size(), QSize(60, 60));
        QCOMPARE(result.pixelColor(30, 30), QColor(Qt::red));
        QVERIFY(result.pixelColor(2, 2) != QColor(Qt::red));
        // A picture smaller than the dialog is shown as it is.
        QCOMPARE(run.detail({1000, 1000}, 10).result(run.source()).size(), QSize(400, 200));
    };
    filter->activateInStack();
}

/// The middle between two selected parts lies in neither.
void FilterRunTest::showsWhatIsSelected()
{
    Sides sides; // outlives the chain that it joins
    PaintHost host({400, 200});
    host.document()->update(filled({400, 200}, Qt::red), {0, 0, 400, 200});
    host->registerPaintTarget("sides", &sides, true);
    auto* filter = host->createTool<TryFilter>();
    filter->run = [](FilterRun& run) {
        const FilterPreview preview = run.detail({60, 60}, 0);
        const QImage result = preview.result(filled({60, 60}, Qt::blue));
        QCOMPARE(result.pixelColor(27, 30), QColor(Qt::blue));
        QCOMPARE(result.pixelColor(32, 30), QColor(Qt::red));
    };
    filter->activateInStack();
}

void FilterRunTest::turnsColoursIntoGreys()
{
    // The 16-bit rounding of QColor, on colours of all kinds.
    QImage image(256, 256, QImage::Format_RGB32);
    for (int y = 0; y < 256; ++y)
        for (int x = 0; x < 256; ++x) image.setPixel(x, y, qRgb(x, y, (x * 7 + y * 13) % 256));
    const QImage greys = MonochromeFilter::convertImage(image);
    for (int y = 0; y < 256; ++y) {
        for (int x = 0; x < 256; ++x) {
            const QColor c = image.pixelColor(x, y);
            const auto grey =
                float(0.587 * c.greenF() + 0.299 * c.redF() + 0.114 * double(c.blueF()));
            QCOMPARE(greys.pixel(x, y), QColor::fromRgbF(grey, grey, grey).rgba());
        }
    }
    const QImage clear = MonochromeFilter::convertImage(filled({1, 1}, QColor(255, 0, 0, 128)));
    QCOMPARE(clear.pixelColor(0, 0).rgba(), qRgba(76, 76, 76, 128));
}

void FilterRunTest::inverts()
{
    PaintHost host({3, 1});
    QImage image(3, 1, QImage::Format_ARGB32);
    image.setPixel(0, 0, qRgb(255, 100, 0));
    image.setPixel(1, 0, qRgba(255, 0, 0, 51));
    image.setPixel(2, 0, 0);
    host.document()->update(image, image.rect());
    const QImage before = host.document()->input();
    host->tool<InverseFilter>()->activateInStack();
    QCOMPARE(pixel(host, {0, 0}), QColor(0, 155, 255));
    QCOMPARE(pixel(host, {1, 0}), QColor(0, 255, 255, 51));
    QCOMPARE(pixel(host, {2, 0}).alpha(), 0);
    host->tool<InverseFilter>()->activateInStack();
    QCOMPARE(host.document()->input(), before);
}

void FilterRunTest::memoryRunsOut_data()
{
    QTest::addColumn<bool>("isClone");
    QTest::newRow("layer") << false;
    QTest::newRow("clone, which shares its pixels") << true;
}

/// Whenever it happens, the program says it, and everything is as before.
void FilterRunTest::memoryRunsOut()
{
    if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
    QFETCH(const bool, isClone);
    constexpr QSize LARGE(3000, 2000);
    constexpr QRect SELECTED(100, 100, 100, 100);
    const QImage before = pattern(LARGE);
    PaintHost host(LARGE);
    host.document()->update(pattern(LARGE), before.rect());
    if (isClone) host.document()->cloneLayer(0, 1);
    host->tool<SelectionTool>()->selectors().value(RectSelector::UUID)->activate();
    host.drag({SELECTED.topLeft(), SELECTED.center(), SELECTED.bottomRight() + QPoint(1, 1)});
    host.document()->setChanged(false);
    const int steps = host.steps()->count();
    const auto layer = [&] { return host.document()->selectedLayer().item()->toImage(); };

    constexpr qint64 STEP = 8 << 20;
    int refused = 0;
    for (qint64 room = 2 * STEP; refused < 100; room += STEP) {
        DialogAnswers dialogs;
        {
            const FullMemory memory(room);
            host->tool<InverseFilter>()->activateInStack();
        }
        if (dialogs.texts.isEmpty()) break;
        ++refused;
        QCOMPARE(dialogs.texts.size(), 1);
        QVERIFY(dialogs.texts.first().startsWith("There is not enough memory"));
        QCOMPARE(layer(), before);
        QCOMPARE(host.canvas()->input(), before);
        QCOMPARE(host.steps()->count(), steps);
        QVERIFY(!host.document()->isChanged());
    }
    QVERIFY(refused > 0);
    QImage negative = before.copy(SELECTED);
    negative.invertPixels();
    QImage after = before;
    QPainter(&after).drawImage(SELECTED.topLeft(), negative);
    QCOMPARE(layer(), after);
    QCOMPARE(host.canvas()->input(), after);
    host.steps()->undo();
    QCOMPARE(layer(), before);
}

static const TestCase<FilterRunTest> filterRunTest("FilterRunTest");

#include "FilterRunTest.moc"
