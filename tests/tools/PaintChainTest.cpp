#include "TestCase.h"

#include "tools/PaintMouseEvent.h"
#include "tools/VectorPaintChain.h"
#include "tools/VectorPaintTarget.h"

namespace {

QImage pixel(QRgb color)
{
    QImage image(1, 1, QImage::Format_ARGB32_Premultiplied);
    image.fill(color);
    return image;
}

/// Remembers what reaches it; hands down what it is told to.
struct VectorStation : VectorPaintTarget
{
    QByteArray vectorInput() override { return "input"; }
    void vectorChain(const QByteArray& data, const QRect& rect) override
    {
        received.append({data, rect});
    }
    QList<QRect> vectorAffectedArea() override { return changed; }
    QByteArray vectorOutput() override { return output; }

    QList<QPair<QByteArray, QRect>> received;
    QList<QRect> changed;
    QByteArray output;
};

struct Root : PaintTarget
{
    QImage input() override { return pixel(qRgb(1, 2, 3)); }
    void chain(const QImage& image, const QRect& rect) override
    {
        received.append({image.pixel(0, 0), rect});
    }
    QList<QPair<QRgb, QRect>> received;
};

} // namespace

class PaintChainTest : public QObject
{
    Q_OBJECT

private slots:
    void handsPixelsDownInOrder()
    {
        PaintChain chain;
        Root root;
        PaintTarget middle;
        PaintTarget top;
        chain.addTarget(&root);
        chain.addTarget(&middle);
        chain.addTarget(&top);
        QSignalSpy changed(&chain, &PaintChain::imageChanged);

        chain.commit(pixel(qRgb(10, 0, 0)), QRect(0, 0, 1, 1));
        chain.commit(pixel(qRgb(20, 0, 0)), QRect(5, 5, 1, 1));
        chain.updateChain();

        const QList<QPair<QRgb, QRect>> expected = {{qRgb(10, 0, 0), QRect(0, 0, 1, 1)},
                                                    {qRgb(20, 0, 0), QRect(5, 5, 1, 1)}};
        QCOMPARE(root.received, expected);
        QCOMPARE(changed.size(), 1);
        chain.updateChain();
        QCOMPARE(root.received, expected);
        QCOMPARE(chain.topTarget().pixel(0, 0), qRgb(1, 2, 3));
    }

    void carriesVectorsPastRasterTargets()
    {
        VectorPaintChain chain;
        VectorStation root;
        VectorStation manager;
        PaintTarget raster;
        VectorStation top;
        chain.addVectorTarget(&root);
        chain.addVectorTarget(&manager);
        chain.addTarget(&raster);
        chain.addVectorTarget(&top);
        top.changed = {QRect(0, 0, 4, 4), QRect(8, 8, 2, 2)};
        top.output = "drawn";
        manager.changed = {QRect(1, 1, 1, 1)};
        manager.output = "overlay";

        chain.updateChain();

        const QList<QPair<QByteArray, QRect>> toManager = {{"drawn", QRect(0, 0, 4, 4)},
                                                           {"drawn", QRect(8, 8, 2, 2)}};
        const QList<QPair<QByteArray, QRect>> toRoot = {{"overlay", QRect(1, 1, 1, 1)}};
        QCOMPARE(manager.received, toManager);
        QCOMPARE(root.received, toRoot);
    }

    void mouseEventCarriesTheDocumentPosition()
    {
        const QMouseEvent press(QEvent::MouseButtonPress, QPointF(7, 8), QPointF(70, 80),
                                Qt::LeftButton, Qt::LeftButton, Qt::ShiftModifier);
        PaintMouseEvent event(press);
        QCOMPARE(event.pressure(), 1.0);
        event.accept();
        event.setPosF({2.5, -2.5});
        QCOMPARE(event.pos(), QPoint(3, -2));
        QCOMPARE(event.realPos(), QPointF(7, 8));
        QVERIFY(event.isAccepted());
        const QMouseEvent& base = event;
        QCOMPARE(base.position(), QPointF(2.5, -2.5));
        QCOMPARE(base.modifiers(), Qt::ShiftModifier);
        const std::unique_ptr<PaintMouseEvent> copy(event.clone());
        QCOMPARE(copy->pos(), event.pos());
    }
};

static const TestCase<PaintChainTest> paintChainTest("PaintChainTest");
#include "PaintChainTest.moc"
