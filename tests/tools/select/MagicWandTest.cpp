#include "TestCase.h"

#include "PaintHost.h"
#include "tools/select/MagicWand.h"
#include "tools/select/SelectionTool.h"

class MagicWandTest : public QObject
{
    Q_OBJECT

private:
    static void draw(const PaintHost& host, const QImage& image)
    {
        host.document()->update(image.convertToFormat(QImage::Format_ARGB32_Premultiplied),
                                image.rect());
    }
    static int pixelsIn(const QPainterPath& path)
    {
        int count = 0;
        for (int y = 0; y < 5; ++y)
            for (int x = 0; x < 5; ++x) count += path.contains(QPointF(x + 0.5, y + 0.5));
        return count;
    }

private slots:
    void selectsWhatResembles()
    {
        PaintHost host({5, 5});
        QImage image(5, 5, QImage::Format_ARGB32);
        image.fill(Qt::white);
        image.setPixel(2, 2, 0xff00ff00);
        draw(host, image);
        auto* wand = host->tool<MagicWand>();
        const auto* tool = host->tool<SelectionTool>();
        wand->activate();
        host.click({1, 1});
        QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 24);

        const auto clickWith = [&](int key, const QPointF& place) {
            QKeyEvent down(QEvent::KeyPress, key, Qt::NoModifier);
            QApplication::sendEvent(host.canvas(), &down);
            host.click(place, key == Qt::Key_Shift ? Qt::ShiftModifier : Qt::AltModifier);
            QKeyEvent up(QEvent::KeyRelease, key, Qt::NoModifier);
            QApplication::sendEvent(host.canvas(), &up);
        };
        clickWith(Qt::Key_Shift, {2, 2});
        QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 25);
        clickWith(Qt::Key_Alt, {2, 2});
        QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 24);
        // Out of the picture there is nothing to resemble.
        host.drag({{2, 2}, {4, 4}, {20, 2}});
        QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 24);
        host.key(Qt::Key_Escape);
        QVERIFY(!tool->currentSelection().isValid());
        host.steps()->undo();
        QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 24);
        clickWith(Qt::Key_Alt, {1, 1});
        QVERIFY(!tool->currentSelection().isValid());

        // Another field may have got the key.
        host.click({1, 1});
        host.click({2, 2}, Qt::ShiftModifier);
        QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 25);
    }

    void leavesStepsForChangesOnly()
    {
        PaintHost host({5, 5});
        QImage image(5, 5, QImage::Format_ARGB32);
        image.fill(Qt::white);
        image.setPixel(2, 2, 0xff00ff00);
        draw(host, image);
        host.steps()->clear();
        host->tool<MagicWand>()->activate();
        // A single pixel is too small to be selected.
        host.click({2, 2});
        QCOMPARE(host.steps()->count(), 0);
        host.click({1, 1});
        host.doubleClick({1, 1});
        host.release({1, 1});
        host.click({3, 3}, Qt::ShiftModifier);
        QCOMPARE(host.steps()->count(), 1);
        host.click({2, 2});
        QCOMPARE(host.steps()->count(), 2);
    }

    void tellsBlackFromClear()
    {
        PaintHost host({5, 5});
        QImage image(5, 5, QImage::Format_ARGB32);
        image.fill(Qt::transparent);
        for (int i = 0; i < 5; ++i) image.setPixel(2, i, 0xff000000);
        draw(host, image);
        auto* wand = host->tool<MagicWand>();
        wand->activate();
        QComboBox* compared = option<QComboBox>(wand->toolSettings(), "Mode");
        for (int i = 0; i < compared->count(); ++i) {
            compared->setCurrentIndex(i);
            host.click({0, 0});
            const auto* tool = host->tool<SelectionTool>();
            QCOMPARE(pixelsIn(tool->currentSelection().fullPath()), 10);
        }
    }
};

static const TestCase<MagicWandTest> test("MagicWandTest");
#include "MagicWandTest.moc"
