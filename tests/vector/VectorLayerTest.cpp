#include "TestCase.h"

#include "hv_utils/hvu_stream.h"
#include "vector/GenericRectItem.h"
#include "vector/Shape.h"
#include "vector/VectorLayer.h"

#include <QGraphicsSceneMouseEvent>
#include <QSignalSpy>

namespace {

QPainterPath linePath()
{
    QPainterPath path;
    path.lineTo(100, 0);
    return path;
}

QList<QRectF> rectsOf(const VectorLayer& layer)
{
    QList<QRectF> rects;
    for (const GenericVectorItem* item : layer.genericItems())
        rects.append(item->boundingRect().adjusted(10, 10, -20, -20));
    return rects;
}

QMouseEvent mouse(QEvent::Type type, const QPointF& pos)
{
    const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
    return QMouseEvent(type, pos, pos, pos, button, Qt::LeftButton, Qt::NoModifier);
}

} // namespace

class VectorLayerTest : public QObject
{
    Q_OBJECT

private slots:
    void anEmptyOverlayHasFiveBytes()
    {
        VectorLayer layer;
        QCOMPARE(qUncompress(layer.serealize()), QByteArray("\1\0\0\0\0", 5));
        // A shape without curves is not stored.
        layer.createShape();
        QCOMPARE(qUncompress(layer.serealize()), QByteArray("\1\0\0\0\0", 5));
    }

    void bytesReplaceShapeAndItems()
    {
        VectorLayer source;
        source.addNewPath(linePath());
        source.addGenericItem(new GenericRectItem({5, 5, 10, 10}));
        source.addGenericItem(new GenericRectItem({1, 2, 3, 4}));
        const QByteArray bytes = source.serealize();

        VectorLayer target;
        target.setSceneRect(0, 0, 300, 200);
        target.m_shapeEditing = true;
        GenericRectItem kept;
        target.addGenericItem(&kept);
        target.addGenericItem(new GenericRectItem({9, 9, 9, 9}));
        target.takeGenericItem(&kept);
        QSignalSpy rects(&target, &VectorLayer::rectsUpdated);
        target.deserealize(bytes);

        QCOMPARE(rectsOf(target), (QList<QRectF>{{5, 5, 10, 10}, {1, 2, 3, 4}}));
        QCOMPARE(target.currentShapePath().currentPosition(), QPointF(100, 0));
        QVERIFY(!target.m_shapeEditing);
        QVERIFY(!kept.scene());
        QCOMPARE(rects.size(), 1);
        QCOMPARE(rects.first().first().value<QList<QRectF>>(), {QRectF(0, 0, 300, 200)});
        QCOMPARE(target.serealize(), bytes);

        target.deserealize(VectorLayer().serealize());
        QVERIFY(!target.hasShape());
        QVERIFY(target.items().isEmpty());
    }

    void foreignBytesChangeNothing()
    {
        VectorLayer layer;
        layer.addNewPath(linePath());
        layer.m_shapeEditing = true;
        QSignalSpy updates(&layer, &VectorLayer::updated);
        layer.deserealize(QByteArray());
        layer.deserealize("no overlay at all");
        QVERIFY(layer.hasShape());
        QVERIFY(layer.m_shapeEditing);
        QCOMPARE(updates.size(), 0);
    }

    void readingStopsAtAnUnknownItem()
    {
        QByteArray bytes;
        HVUtils::OutStream stream(&bytes);
        stream << true << qint32(0x7fffffff) << QString("RectItem") << QRectF(1, 2, 3, 4)
               << QString("Unheard of") << 1 << QString("RectItem") << QRectF(1, 2, 3, 4);
        VectorLayer layer;
        layer.deserealize(qCompress(bytes));
        QCOMPARE(rectsOf(layer), {QRectF(1, 2, 3, 4)});
        layer.deserealize(qCompress(bytes.first(40)));
        QVERIFY(layer.genericItems().isEmpty());
    }

    void canvasEventsEditTheShape()
    {
        VectorLayer layer;
        layer.createShape();
        layer.m_shapeEditing = true;
        for (const QPointF& place : {QPointF(10.5, 10), QPointF(90, 10)}) {
            QMouseEvent press = mouse(QEvent::MouseButtonPress, place);
            QMouseEvent release = mouse(QEvent::MouseButtonRelease, place);
            layer.event(&press);
            layer.event(&release);
        }
        QCOMPARE(QPointF(layer.currentShapePath().elementAt(0)), QPointF(10.5, 10));
        QCOMPARE(layer.currentShapePath().currentPosition(), QPointF(90, 10));
    }

    void mouseEventsAreConverted()
    {
        QMouseEvent doubleClick = mouse(QEvent::MouseButtonDblClick, {3.25, 4.5});
        const std::unique_ptr<QGraphicsSceneMouseEvent> converted(
            toGraphicsSceneMouseEvent(&doubleClick));
        QCOMPARE(converted->type(), QEvent::GraphicsSceneMouseDoubleClick);
        QCOMPARE(converted->scenePos(), QPointF(3.25, 4.5));
        QCOMPARE(converted->screenPos(), QPoint(3, 5));
    }

    void updatesNameTheirRectangle()
    {
        VectorLayer layer;
        layer.setSceneRect(0, 0, 30, 20);
        QSignalSpy rects(&layer, &VectorLayer::rectsUpdated);
        layer.update(QRectF());
        layer.update(3, 4, 0, 0);
        QCOMPARE(rects.at(0).first().value<QList<QRectF>>(), {QRectF(0, 0, 30, 20)});
        QCOMPARE(rects.at(1).first().value<QList<QRectF>>(), {QRectF(3, 4, 0, 0)});
    }

    void shapesFarOutAreRendered()
    {
        VectorLayer layer;
        layer.setSceneRect(0, 0, 1000, 1000);
        QPainterPath path;
        path.moveTo(800, 800);
        path.lineTo(900, 800);
        layer.addNewPath(path);
        QImage part(100, 100, QImage::Format_ARGB32_Premultiplied);
        part.fill(Qt::transparent);
        QPainter painter(&part);
        layer.render(&painter, part.rect(), QRectF(800, 750, 100, 100));
        painter.end();
        QVERIFY(part.pixelColor(50, 50).alpha() > 0);
    }
};

static const TestCase<VectorLayerTest> vectorLayerTest("VectorLayerTest");
#include "VectorLayerTest.moc"
