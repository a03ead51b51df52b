#include "TestCase.h"

#include "hv_utils/hvu_stream.h"
#include "style/HVStyleConfig.h"
#include "vector/TransformItem.h"
#include "vector/VectorLayer.h"

namespace {

/// The item as it stands in an overlay that was written and read again.
std::unique_ptr<TransformItem> restored(TransformItem* item)
{
    VectorLayer source;
    source.addGenericItem(item);
    VectorLayer target;
    target.deserealize(source.serealize());
    if (target.genericItems().size() != 1) return nullptr;
    auto* copy = static_cast<TransformItem*>(target.genericItems().first());
    target.takeGenericItem(copy);
    return std::unique_ptr<TransformItem>(copy);
}

QImage picture(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::red);
    return image;
}

/// What the item looks like on a white ground of 100 x 100 pixels at the given zoom.
QImage drawn(TransformItem* item, double zoom)
{
    VectorLayer layer;
    layer.setSceneRect(0, 0, 100 / zoom, 100 / zoom);
    layer.addGenericItem(item);
    QImage image(100, 100, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    layer.render(&painter, image.rect(), layer.sceneRect());
    painter.end();
    return image;
}

QRect inkOf(const QImage& image)
{
    QRect ink;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, y) != Qt::white) ink |= QRect(x, y, 1, 1);
    return ink;
}

} // namespace

class TransformItemTest : public QObject
{
    Q_OBJECT

private slots:
    void itemsSurviveTheOverlay()
    {
        const QPolygonF triangle({{0, 0}, {30, 0}, {0, 20}});
        QPainterPath curve(QPointF(1, 2));
        curve.cubicTo(10, 0, 20, 30, 40, 5);

        auto* line = new TransformItem(QLineF(1, 2, 30, 40));
        line->setPen(QPen(Qt::red, 0, Qt::DashLine));
        line->setSecondPen(QPen(Qt::blue, 3));
        line->setBrush(Qt::green);
        line->setPos(5, 6);
        const std::unique_ptr<TransformItem> lineCopy = restored(line);
        QVERIFY(lineCopy);
        QCOMPARE(lineCopy->line(), QLineF(1, 2, 30, 40));
        QCOMPARE(lineCopy->pen(), QPen(Qt::red, 0, Qt::DashLine));
        QCOMPARE(lineCopy->secondPen(), QPen(Qt::blue, 3));
        QCOMPARE(lineCopy->brush(), QBrush(Qt::green));
        QCOMPARE(lineCopy->pos(), QPointF(5, 6));

        QCOMPARE(restored(new TransformItem(triangle))->polygon(), triangle);
        QCOMPARE(restored(new TransformItem(curve))->path(), curve);

        auto* label = new TransformItem(QStringLiteral("+90.0"));
        QFont font = label->font();
        font.setPixelSize(8);
        label->setFont(font);
        const std::unique_ptr<TransformItem> labelCopy = restored(label);
        QCOMPARE(labelCopy->text(), QString("+90.0"));
        QCOMPARE(labelCopy->font().pixelSize(), 8);

        const auto handle = restored(
            new TransformItem(QPixmap::fromImage(picture({64, 32})), TransformItem::Small));
        QCOMPARE(handle->itemType(), TransformItem::Pixmap);
        QCOMPARE(handle->pixmap().size(), QSize(16, 8));
        QVERIFY(handle->acceptHoverEvents());
    }

    void damagedStreamsGiveHarmlessItems()
    {
        const auto read = [](qint32 type, quint32 count) {
            QByteArray bytes;
            HVUtils::OutStream out(&bytes);
            out << type << QPointF(3, 4) << count;
            HVUtils::InStream in(bytes);
            auto item = std::make_unique<TransformItem>();
            item->deserialize(in);
            return item;
        };
        const auto unknown = read(7, 0);
        QCOMPARE(unknown->itemType(), TransformItem::None);
        QCOMPARE(unknown->pos(), QPointF(3, 4));
        QVERIFY(read(TransformItem::Polygon, 0x7fffffff)->polygon().isEmpty());
        QVERIFY(read(TransformItem::Path, 0x7fffffff)->path().isEmpty());
    }

    void picturesAndPensKeepTheirSizeAtEveryZoom_data()
    {
        QTest::addColumn<double>("zoom");
        QTest::newRow("50 %") << 0.5;
        QTest::newRow("100 %") << 1.0;
        QTest::newRow("400 %") << 4.0;
    }
    void picturesAndPensKeepTheirSizeAtEveryZoom()
    {
        QFETCH(double, zoom);
        auto* handle =
            new TransformItem(QPixmap::fromImage(picture({10, 10})), TransformItem::OwnSize);
        handle->setPos(50 / zoom, 40 / zoom);
        QCOMPARE(inkOf(drawn(handle, zoom)), QRect(45, 35, 10, 10));

        auto* line = new TransformItem(QLineF(20 / zoom, 30 / zoom, 60 / zoom, 30 / zoom));
        line->setPen(QPen(Qt::red, 0));
        const QRect ink = inkOf(drawn(line, zoom));
        QCOMPARE(ink.height(), 1);
        QVERIFY(std::abs(ink.width() - 41) <= 1);

        auto* label = new TransformItem(QStringLiteral("H"));
        label->setPos(50 / zoom, 60 / zoom);
        const QRect text = inkOf(drawn(label, zoom));
        QVERIFY(text.bottom() >= 58 && text.bottom() <= 61);
        QVERIFY(text.left() >= 49 && text.left() <= 53);
    }

    void cursorsFollowTheirIds()
    {
        HVStyleConfig::instance()->add("transform_top_left", QPixmap::fromImage(picture({32, 32})));
        TransformCursorBuilder builder(nullptr);
        const QImage before = builder.makeCursor(1).pixmap().toImage();
        QSignalSpy updated(&builder, &CursorBuilder::updated);
        builder.setCursorById(TransformCursorBuilder::TopLeft);
        const QCursor corner = builder.makeCursor(2);
        QCOMPARE(corner.pixmap().toImage().pixelColor(16, 16), QColor(Qt::red));
        QCOMPARE(corner.hotSpot(), QPoint(16, 16));
        builder.setPixmap(QPixmap());
        QCOMPARE(builder.makeCursor(1).pixmap().toImage(), corner.pixmap().toImage());
        builder.reset();
        QCOMPARE(builder.makeCursor(1).pixmap().toImage(), before);
        QCOMPARE(updated.size(), 3);
    }
};

static const TestCase<TransformItemTest> transformItemTest("TransformItemTest");
#include "TransformItemTest.moc"
