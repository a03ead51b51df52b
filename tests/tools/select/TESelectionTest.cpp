#include "TestCase.h"

#include "hv_utils/hvu_stream.h"
#include "tools/select/SelectionItem.h"
#include "tools/select/SelectionMask.h"
#include "tools/select/SelectionMimeData.h"
#include "tools/select/TESelection.h"
#include "vector/VectorLayer.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QRandomGenerator>

static QPainterPath box(const QRectF& rect)
{
    QPainterPath path;
    path.addRect(rect);
    return path;
}

/// An outline along the edges of scattered pixels, as the magic wand makes it.
static QPainterPath scattered(QRandomGenerator* random, const QRect& area)
{
    return PixelArea(area,
                     [&, seed = random->generate()](int y, uchar* row) {
                         QRandomGenerator pixels(seed + uint(y));
                         for (int x = 0; x < area.width(); ++x) row[x] = pixels.bounded(3) == 0;
                     })
        .outlines();
}

class TESelectionTest : public QObject
{
    Q_OBJECT

private slots:
    void combinesShapes_data()
    {
        QTest::addColumn<int>("mode");
        QTest::addColumn<QRectF>("second");
        QTest::addColumn<QRectF>("result");
        const QRectF half(5, 0, 10, 10);
        QTest::newRow("replace") << 1 << half << half;
        QTest::newRow("unite") << 2 << half << QRectF(0, 0, 15, 10);
        QTest::newRow("unite with a part") << 2 << QRectF(2, 2, 3, 3) << QRectF(0, 0, 10, 10);
        QTest::newRow("subtract") << 4 << half << QRectF(0, 0, 5, 10);
        QTest::newRow("subtract all") << 4 << QRectF(-1, -1, 20, 20) << QRectF();
        QTest::newRow("intersect") << 8 << half << QRectF(5, 0, 5, 10);
        QTest::newRow("no mode") << 3 << half << QRectF(0, 0, 10, 10);
    }
    void combinesShapes()
    {
        QFETCH(int, mode);
        QFETCH(QRectF, second);
        QFETCH(QRectF, result);
        TESelection selection(box({0, 0, 10, 10}), 1);
        selection.update(box(second), TESelection::Mode(mode));
        QCOMPARE(selection.boundingRect(false), result);
        QCOMPARE(selection.isValid(), !result.isEmpty());
    }

    void combinesPixelsAsShapes()
    {
        QRandomGenerator random(4);
        const QRect area(-3, 2, 40, 30);
        for (const TESelection::Mode mode :
             {TESelection::Union, TESelection::Subtraction, TESelection::Intersection}) {
            const QPainterPath first = scattered(&random, area);
            const QPainterPath second = scattered(&random, area.translated(5, 7));
            TESelection selection(first, 1);
            selection.update(second, mode);
            const QPainterPath result = selection.fullPath();
            const QRect all = area.adjusted(-5, -5, 20, 20);
            for (int y = all.top(); y <= all.bottom(); ++y) {
                for (int x = all.left(); x <= all.right(); ++x) {
                    const QPointF middle(x + 0.5, y + 0.5);
                    const bool a = first.contains(middle);
                    const bool b = second.contains(middle);
                    const bool expected = mode == TESelection::Union         ? a || b
                                          : mode == TESelection::Subtraction ? a && !b
                                                                             : a && b;
                    QCOMPARE(result.contains(middle), expected);
                }
            }
        }
    }

    /// As shapes they would take seconds.
    void combinesManyPixelsWithACircle()
    {
        QRandomGenerator random(4);
        const QPainterPath pixels = scattered(&random, {0, 0, 400, 300});
        const QPointF centre(200.3, 150.6);
        constexpr double RADIUS = 120.4;
        QPainterPath circle;
        circle.addEllipse(centre, RADIUS, RADIUS);
        TESelection selection(pixels, 1);
        selection.update(circle, TESelection::Subtraction);
        QVERIFY(PixelArea::isOnEdges(selection.fullPath()));
        const QRect area(0, 0, 400, 300);
        const QImage before = SelectionMask::createMask({pixels, 0}, area, SelectionMask::Hard);
        const QImage after = SelectionMask::createMask(selection, area, SelectionMask::Hard);
        for (int y = 0; y < area.height(); ++y) {
            for (int x = 0; x < area.width(); ++x) {
                const QPointF way = QPointF(x + 0.5, y + 0.5) - centre;
                const double distance = std::hypot(way.x(), way.y()) - RADIUS;
                if (std::abs(distance) < 1) continue;
                const int expected = distance < 0 ? 0 : before.constScanLine(y)[x];
                QCOMPARE(int(after.constScanLine(y)[x]), expected);
            }
        }
    }

    /// Else each further change would take seconds.
    void turnedPixelsArePixelsAgain()
    {
        QRandomGenerator random(4);
        const QRect area(0, 0, 200, 200);
        const TESelection turned =
            TESelection(scattered(&random, area), 1).transformed(QTransform().rotate(10));
        const TESelection cut = turned.intersected(area);
        QVERIFY(!cut.pixels().isEmpty());
        QCOMPARE(SelectionMask::createMask(cut, area, SelectionMask::Hard),
                 SelectionMask::createMask(turned, area, SelectionMask::Hard));
    }

    void knowsWhatEnclosesNothing()
    {
        QPainterPath line;
        line.lineTo(9, 0);
        QVERIFY(!TESelection(line, 1).isValid());
        line.lineTo(4, 0);
        QVERIFY(!TESelection(line, 1).isValid());
        line.lineTo(4, 4);
        QVERIFY(TESelection(line, 1).isValid());
        QCOMPARE(TESelection(box({10, 10, 20, 20}), 1).boundingRect(true), QRectF(9, 9, 23, 23));
    }

    void comesBackFromAStream_data()
    {
        QTest::addColumn<QPainterPath>("second");
        QTest::newRow("shapes") << box({20, 0, 10, 10});
        QRandomGenerator random(4);
        QTest::newRow("many pixels") << scattered(&random, {-3, 2, 100, 80});
    }
    void comesBackFromAStream()
    {
        QFETCH(QPainterPath, second);
        TESelection selection(box({0, 0, 10, 10}), 2);
        selection.update(second, TESelection::Union);
        QByteArray bytes;
        HVUtils::OutStream out(&bytes);
        out << selection;
        HVUtils::InStream in(bytes);
        TESelection read;
        in >> read;
        QCOMPARE(read.fullPath(), selection.fullPath());
        QCOMPARE(read.margin(), 2.0);
    }

    /// Previews in a reduced view are cut as the document is: here one pixel stands for 4 × 4.
    void masksManyPixelsInReducedPictures()
    {
        QRandomGenerator random(4);
        const QRect reduced(0, 0, 100, 75);
        const QImage blocks = PixelArea(scattered(&random, reduced), reduced).mask(reduced);
        const PixelArea pixels({0, 0, 400, 300}, [&](int y, uchar* row) {
            for (int x = 0; x < 400; ++x) row[x] = blocks.constScanLine(y / 4)[x / 4];
        });
        const QRect part(3, 5, 60, 40);
        for (const SelectionMask::Edge edge : {SelectionMask::Hard, SelectionMask::Soft}) {
            const QImage mask = SelectionMask::createMask({pixels, 0}, part, edge, 0.25);
            QCOMPARE(mask, blocks.copy(part));
        }
    }

    void goesThroughOverlays_data()
    {
        QTest::addColumn<QPainterPath>("outline");
        QPainterPath circle;
        circle.addEllipse(3, 4, 50, 60);
        QTest::newRow("a shape") << circle;
        QRandomGenerator random(4);
        QTest::newRow("many pixels") << scattered(&random, {-3, 2, 100, 80});
    }
    void goesThroughOverlays()
    {
        QFETCH(QPainterPath, outline);
        QByteArray overlay;
        {
            // What is shown already would not be read again.
            auto* item = new SelectionItem;
            item->setSelection({outline, 2});
            VectorLayer layer;
            layer.addGenericItem(item);
            layer.addGenericItem(new SelectionItem);
            overlay = layer.serealize();
        }
        VectorLayer layer;
        layer.deserealize(overlay);
        QCOMPARE(layer.genericItems().size(), 2);
        const auto* item = dynamic_cast<SelectionItem*>(layer.genericItems().first());
        QVERIFY(item);
        QCOMPARE(item->selection().fullPath(), outline);
        QCOMPARE(item->selection().margin(), 2.0);
    }

    /// Its dashes move five times a second, and a selection can fill the largest screen.
    void onlyTheLineIsDrawn()
    {
        auto* item = new SelectionItem;
        item->setSelection({box({20, 10, 300, 200}), 1});
        VectorLayer layer;
        layer.addGenericItem(item);
        QImage shown(800, 600, QImage::Format_ARGB32_Premultiplied);
        shown.fill(Qt::red);
        QPainter painter(&shown);
        // What is drawn takes the place of what was there, even if it is clear.
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.translate(30, 20);
        drawZoomed(&painter, &layer, {0, 0, 770, 580}, 2);
        painter.end();

        const QRect outside(70, 40, 601, 401);
        const QRect inside = outside.adjusted(1, 1, -1, -1);
        for (int y = 0; y < shown.height(); ++y)
            for (int x = 0; x < shown.width(); ++x) {
                const QColor colour = shown.pixelColor(x, y);
                const bool isLine = outside.contains(x, y) && !inside.contains(x, y);
                QCOMPARE(colour == Qt::black || colour == Qt::white, isLine);
            }
        QCOMPARE(shown.pixelColor(inside.center()), QColor(Qt::red));
    }

    void refusesDamagedClipboardData()
    {
        const QString format = SelectionMimeData::FormatString;
        const SelectionMimeData own(QImage(3, 4, QImage::Format_ARGB32), {box({1, 2, 3, 4}), 1});
        QVERIFY(own.hasFormat(format));
        QMimeData data;
        data.setData(format, own.data(format));
        QCOMPARE(SelectionMimeData::selectionIn(&data).fullPath(), box({1, 2, 3, 4}));
        data.setData(format, QByteArray("\x7f\xff\xff\xff more", 9));
        QVERIFY(!SelectionMimeData::selectionIn(&data).isValid());
    }

    /// The desktop fetches all that is named when the program ends, and gives up after seconds.
    void namesOnlyOnePictureOnTheClipboard()
    {
        QImage pixels(3, 4, QImage::Format_ARGB32_Premultiplied);
        pixels.fill(QColor(255, 0, 0, 51));
        const SelectionMimeData own(pixels, {box({1, 2, 3, 4}), 1});
        QCOMPARE(own.formats().filter("image"), QStringList("image/png"));
        const QImage read = QImage::fromData(own.data("image/png"), "png");
        QCOMPARE(read.convertToFormat(pixels.format()), pixels);
        QCOMPARE(SelectionMimeData::pictureIn(&own), pixels);
        QVERIFY(!own.hasImage()); // Qt would write it anew on Wayland
    }

    /// Other programs don't wait until a photo is packed.
    void givesPhotosToOthersUnpacked()
    {
        QImage photo(4000, 3000, QImage::Format_RGB32);
        photo.fill(Qt::red);
        const SelectionMimeData own(photo, {});
        const QByteArray file = own.data("image/png");
        QVERIFY(file.size() > photo.width() * 3 * photo.height());
        QCOMPARE(QImage::fromData(file, "png").convertToFormat(photo.format()), photo);
    }

    /// Deleting it is up to Qt, which keeps it for ever on some desktops.
    void freesThePixelsThatHaveLeftTheClipboard()
    {
        QImage pixels(3, 4, QImage::Format_ARGB32_Premultiplied);
        pixels.fill(Qt::red);
        const SelectionMimeData former(pixels, {box({1, 2, 3, 4}), 1});
        auto* copied = new SelectionMimeData(pixels, {box({1, 2, 3, 4}), 1});
        QClipboard* clipboard = QGuiApplication::clipboard();
        clipboard->setMimeData(copied);
        QVERIFY(SelectionMimeData::pictureIn(&former).isNull());
        QVERIFY(!SelectionMimeData::selectionIn(&former).isValid());
        // Some desktops say so again whenever the window comes to the front.
        emit clipboard->dataChanged();
        QCOMPARE(SelectionMimeData::pictureIn(copied), pixels);
        QVERIFY(SelectionMimeData::selectionIn(copied).isValid());
    }

    /// Straight edges between pixels are exact, so that nothing of the old picture stays along
    /// them.
    void masksTellInsideFromOutside()
    {
        const QRect area(0, 0, 12, 12);
        QImage red(area.size(), QImage::Format_ARGB32_Premultiplied);
        red.fill(Qt::red);
        const QImage square =
            SelectionMask::createMask({box({3, 3, 6, 6}), 0}, area, SelectionMask::Soft);
        const QImage left = SelectionMask::clearedInner(red, square);
        for (int y = 0; y < 12; ++y)
            for (int x = 0; x < 12; ++x)
                QCOMPARE(qAlpha(left.pixel(x, y)), QRect(3, 3, 6, 6).contains(x, y) ? 0 : 255);

        QPainterPath circle;
        circle.addEllipse(1, 1, 10, 10);
        const QImage soft = SelectionMask::clearedOuter(
            red, SelectionMask::createMask({circle, 0}, area, SelectionMask::Soft));
        QVERIFY(qAlpha(soft.pixel(2, 2)) > 0 && qAlpha(soft.pixel(2, 2)) < 255);
        QCOMPARE(soft.pixel(6, 6), qRgb(255, 0, 0));
    }
};

static const TestCase<TESelectionTest> test("TESelectionTest");
#include "TESelectionTest.moc"
