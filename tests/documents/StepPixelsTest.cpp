/*
 * Checks that the pixels held by undo steps leave memory once a limit is passed and come back
 * unaltered, for single pictures and for steps on a real undo stack. Tests set the limit, make or
 * undo steps, then compare the bytes still held and the pictures read back. The limit and the list
 * of held pictures are shared, so what one test leaves behind would be counted in the next.
 */
#include "TestCase.h"

#include "SampleDocument.h"
#include "documents/StepPixels.h"
#include "hv_utils/hvu_limits.h"

#ifdef Q_OS_UNIX
#include "FullDisk.h"
#endif

class StepPixelsTest : public QObject
{
    Q_OBJECT

private:
    static qint64 bytesInMemory()
    {
        qint64 bytes = 0;
        for (const QImage& picture : StepPixels::inMemory()) bytes += picture.sizeInBytes();
        return bytes;
    }

private slots:
    // The limit outlives the test that sets it, so the large one is put back for
    // aStepKeepsOnlyWhatItChanges, which sets none.
    void cleanup() { StepPixels::setMemoryLimit(HVUtils::largestImageMemory()); }

    /// Whatever order they are asked for in, and however large those are that come in between.
    void oldPicturesComeBackFromTheFile()
    {
        constexpr int COUNT = 40;
        constexpr qint64 LIMIT = 20000;
        StepPixels::setMemoryLimit(LIMIT);
        // Sizes run from 10 to 59 wide and 20 to 59 high: picture 8 is 16 by 44, from 56 % 50 and
        // 104 % 40.
        const auto picture = [](int i) { return pattern({10 + i * 7 % 50, 20 + i * 13 % 40}, i); };
        std::vector<StepPixels> steps;
        for (int i = 0; i < COUNT; ++i) steps.emplace_back(picture(i));
        for (int round = 0; round < 5; ++round) {
            for (int i = round; i < COUNT; i += 3) {
                QCOMPARE(steps[i].image(), picture(i));
                // Taking empties the step, hence the null check; keep fills it again for the later
                // rounds that return to it.
                QCOMPARE(steps[i].take(), picture(i));
                QVERIFY(steps[i].isNull());
                steps[i].keep(picture(i));
            }
            // The newest one is still shared with whoever made it.
            QVERIFY(bytesInMemory() < LIMIT + 60 * 60 * 4);
        }
        steps.clear();
        QCOMPARE(bytesInMemory(), 0);
    }

#ifdef Q_OS_UNIX
    /// Those for which the disk has no room stay in memory until it has, whole.
    void fullDisksLoseNothing()
    {
        const QImage picture = pattern({50, 50});
        StepPixels::setMemoryLimit(0);
        const StepPixels first(pattern({50, 50}));
        // One byte short of two pictures, so the second cannot be stored whole beside the first.
        std::optional<FullDisk> disk(picture.sizeInBytes() * 2 - 1);
        const StepPixels second(pattern({50, 50}, 1));
        StepPixels::setMemoryLimit(0);
        QCOMPARE(StepPixels::inMemory(), QList<QImage>({pattern({50, 50}, 1)}));
        QCOMPARE(first.image(), picture);
        disk.reset();
        // Setting the limit again makes another attempt to move out what had to stay.
        StepPixels::setMemoryLimit(0);
        QCOMPARE(bytesInMemory(), 0);
        QCOMPARE(first.image(), picture);
        QCOMPARE(second.image(), pattern({50, 50}, 1));
    }
#endif

    /// As when a layer and its copy are both deleted.
    void aPictureOfTwoStepsLeavesTheMemory()
    {
        const StepPixels first(pattern({50, 50}));
        const StepPixels second(first.image());
        StepPixels::setMemoryLimit(0);
        QCOMPARE(bytesInMemory(), 0);
        QCOMPARE(second.image(), first.image());
        QCOMPARE(first.image(), pattern({50, 50}));
    }

    /// A stroke from corner to corner changes little of its rectangle.
    void aStepKeepsOnlyWhatItChanges()
    {
        SampleDocument sample({2000, 1000});
        UndoStack* undo = UndoStack::instance();
        const LayerAdapter layer = sample.layer(SampleDocument::Full);
        const QRect rect(70, 30, 1900, 950);
        QImage picture = layer.dataForRect(rect);
        QPainter(&picture).drawLine(0, 0, rect.width(), rect.height());
        const QStringList before = sample.dump();
        undo->drawLayer(layer, picture, rect);
        // At four bytes a pixel the bound is 1900 * 950 * 4 / 2, or 3610000 bytes. No small limit
        // is set here, as pixels moved to the file would lower the count too.
        QVERIFY(bytesInMemory() < picture.sizeInBytes() / 2);
        QCOMPARE(layer.dataForRect(rect), picture);
        const QStringList after = sample.dump();
        undo->undo();
        QCOMPARE(sample.dump(), before);
        undo->redo();
        QCOMPARE(sample.dump(), after);
    }

    /// Undo and redo find in memory what their step needs, and only that.
    void aStepIsBroughtBackBeforeItRuns()
    {
        StepPixels::setMemoryLimit(0);
        SampleDocument sample;
        UndoStack* undo = UndoStack::instance();
        const LayerAdapter layer = sample.layer(SampleDocument::Small);
        const QImage before = layer.dataForRect({0, 0, 40, 40});
        for (int i = 0; i < 3; ++i) undo->drawLayer(layer, pattern({40, 40}, i), {0, 0, 40, 40});
        for (int i = 0; i < 3; ++i) {
            const qint64 bytes = bytesInMemory();
            // Undo runs the command just below the index: with three steps that is command 2, then
            // 1, then 0.
            StepPixels::fetch(undo->stack()->command(undo->stack()->index() - 1));
            // The newest step's picture never left.
            QVERIFY(i == 0 || bytesInMemory() > bytes);
            undo->undo();
        }
        QCOMPARE(layer.dataForRect({0, 0, 40, 40}), before);
        for (int i = 0; i < 3; ++i) undo->redo();
        QCOMPARE(layer.dataForRect({0, 0, 40, 40}), pattern({40, 40}, 2));
    }

    /// However far a jump is, each step on the way keeps its own pixels.
    void jumpsLeaveEachStepItsPictures()
    {
        StepPixels::setMemoryLimit(0);
        SampleDocument sample;
        UndoStack* undo = UndoStack::instance();
        const LayerAdapter layer = sample.layer(SampleDocument::Small);
        for (int i = 0; i < 4; ++i) undo->drawLayer(layer, pattern({40, 40}, i), {0, 0, 40, 40});
        // Targets beyond the history stop at its end, so 99 leads to index 4. At index n the layer
        // shows pattern n - 1, the last one drawn.
        for (const int step : {1, 4, 2, 99}) {
            undo->goTo(step);
            QCOMPARE(undo->stack()->index(), std::min(step, 4));
            QCOMPARE(layer.dataForRect({0, 0, 40, 40}),
                     pattern({40, 40}, undo->stack()->index() - 1));
        }
        undo->goTo(0);
        const qint64 bytes = bytesInMemory();
        // The jump back to 0 must have left the third step's pixels out of memory, else fetching
        // them would add nothing.
        StepPixels::fetch(undo->stack()->command(2));
        QVERIFY(bytesInMemory() > bytes);
    }
};

static const TestCase<StepPixelsTest> stepPixelsTest("StepPixelsTest");
#include "StepPixelsTest.moc"
