#include "TestCase.h"

#include "PaintHost.h"
#include "SampleDocument.h"
#include "tools/guides/GuidesTool.h"
#include "tools/paint/BrushTool.h"
#include "tools/transform/CropItem.h"
#include "tools/transform/CropTool.h"

class CropToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    CropTool* tool() { return (*m_host)->tool<CropTool>(); }
    QRect dragged(const QList<QPointF>& way)
    {
        m_host->drag(way);
        return tool()->cropRect();
    }
    QSpinBox* field(const QString& name) { return option<QSpinBox>(tool()->toolSettings(), name); }
    QString fields()
    {
        QStringList values;
        for (const char* name : {"Left edge", "Top edge", "Width", "Height"})
            values << QString::number(field(name)->value());
        return values.join(' ');
    }
    /// The rectangle on the canvas.
    QRectF shown()
    {
        VectorLayer overlay;
        overlay.deserealize((*m_host)->viewport()->canvas()->visualisation()->vectorInput());
        const QList<GenericVectorItem*> items = overlay.genericItems();
        auto* item = items.isEmpty() ? nullptr : dynamic_cast<CropItem*>(items.first());
        return item ? item->innerRect() : QRectF();
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>(QSize(100, 50));
        tool()->activate();
    }
    void cleanup() { m_host.reset(); }

    void aDragSpansTheRectangle_data()
    {
        QTest::addColumn<QList<QPointF>>("way");
        QTest::addColumn<QRect>("expected");
        const auto row = [](const char* name, const QList<QPointF>& way, const QRect& expected) {
            QTest::newRow(name) << way << expected;
        };
        row("downwards", {{10, 10}, {40, 30}}, {10, 10, 31, 21});
        row("upwards", {{40, 30}, {10, 10}}, {10, 10, 31, 21});
        row("past the edge: shifted", {{80, 10}, {120, 30}}, {59, 10, 41, 21});
        row("larger than the document", {{-20, 10}, {130, 80}}, {0, 0, 100, 50});
        row("a click", {{20, 20}}, {20, 20, 10, 10});
        row("a click at the edge", {{98, 48}}, {90, 40, 10, 10});
    }
    void aDragSpansTheRectangle()
    {
        QFETCH(QList<QPointF>, way);
        QTEST(dragged(way), "expected");
        QCOMPARE(shown(), QRectF(tool()->cropRect()));
    }

    void theRectangleIsMovedAndResized()
    {
        dragged({{20, 10}, {59, 39}});
        QCOMPARE(dragged({{40, 25}, {45, 28}}), QRect(25, 13, 40, 30));
        QCOMPARE(dragged({{40, 25}, {70, 25}, {95, 25}}), QRect(60, 13, 40, 30));
        QCOMPARE(dragged({{99, 13}, {89, 5}}), QRect(60, 5, 30, 38));
        // Past the opposite edge it turns over, and turns back.
        QCOMPARE(dragged({{60, 25}, {80, 25}, {95, 25}, {98, 25}}), QRect(89, 5, 10, 38));
        QCOMPARE(dragged({{60, 2}, {70, 12}}), QRect(60, 2, 11, 11));
    }

    void linesHoldExactlyWhatIsBetween()
    {
        m_host->trigger("Show/Hide Grid");
        QCOMPARE(dragged({{15, 15}, {60, 30}, {69, 35}}), QRect(17, 17, 50, 16));
        m_host->trigger("Show/Hide Grid");
        m_host->key(Qt::Key_Escape);

        auto* guides = (*m_host)->tool<GuidesTool>();
        for (int x : {20, 100}) {
            guides->processAddingGuide({x, 0}, Qt::Vertical);
            guides->endCreatingGuide({x, 0});
        }
        tool()->activate();
        QCOMPARE(dragged({{22, 10}, {60, 30}, {98, 30}}), QRect(20, 10, 80, 21));
        m_host->key(Qt::Key_Escape);
        QCOMPARE(dragged({{98, 30}, {60, 10}, {22, 10}}), QRect(20, 10, 80, 21));
        dragged({{20, 20}, {50, 20}});
        QCOMPARE(dragged({{99, 20}, {60, 20}}), QRect(50, 10, 11, 21));
        QCOMPARE(dragged({{60, 20}, {97, 20}}), QRect(50, 10, 50, 21));
        // Past the other edge, too.
        QCOMPARE(dragged({{99, 20}, {60, 20}, {22, 20}}), QRect(20, 10, 31, 21));

        // The second one lies on the picture's edge, which may attract as well.
        m_host->key(Qt::Key_Escape);
        m_host->snapToBoundaries();
        QCOMPARE(dragged({{22, 15}, {98, 30}}), QRect(20, 15, 80, 16));
    }

    /// That of another button, and one that Escape has ended.
    void anythingButADragLeavesNoRectangle()
    {
        m_host->press({10, 10}, Qt::MiddleButton);
        m_host->move({40, 30});
        m_host->release({40, 30}, Qt::MiddleButton);
        QVERIFY(!tool()->cropRect().isValid());
        m_host->press({10, 10});
        m_host->key(Qt::Key_Escape);
        m_host->move({40, 30});
        m_host->release({40, 30});
        QVERIFY(!tool()->cropRect().isValid());
    }

    /// As wide on screen at every zoom.
    void handlesFollowTheZoom()
    {
        m_host = std::make_unique<PaintHost>(QSize(4000, 3000));
        tool()->activate();
        dragged({{1000, 1000}, {2999, 1999}});
        m_host->setZoom(25);
        QCOMPARE(dragged({{976, 1500}, {900, 1500}}).left(), 900);
        m_host->setZoom(800);
        QCOMPARE(dragged({{900.5, 1500}, {890, 1500}}).left(), 890);
        QCOMPARE(dragged({{895, 1500}, {896, 1500}}).left(), 891);
    }

    void theFrameEnclosesWhatIsKept_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {100, 110, 133, 200, 330, 400, 800}) QTest::addRow("%d %%", zoom) << zoom;
    }
    void theFrameEnclosesWhatIsKept()
    {
        QFETCH(int, zoom);
        const QRect kept(QPoint(17, 11), QPoint(63, 38));
        m_host->document()->update(filled({100, 50}, Qt::white), {0, 0, 100, 50});
        m_host->document()->update(filled(kept.size(), Qt::red), kept);
        m_host->setZoom(zoom);
        const auto seen = [this](const QColor& color) {
            const QImage canvas = m_host->canvas()->grab().toImage();
            QRect found;
            for (int y = 0; y < canvas.height(); ++y)
                for (int x = 0; x < canvas.width(); ++x)
                    if (canvas.pixelColor(x, y) == color) found |= QRect(x, y, 1, 1);
            return found;
        };
        const QRect picture = seen(Qt::red);
        field("Width")->setValue(kept.width());
        field("Height")->setValue(kept.height());
        field("Left edge")->setValue(kept.left());
        field("Top edge")->setValue(kept.top());
        QCOMPARE(seen(QColor(128, 128, 128)), picture);
    }

    void numbersFollowAndCanBeTyped()
    {
        dragged({{10, 10}, {40, 30}});
        QCOMPARE(fields(), "10 10 31 21");
        QCOMPARE(field("Left edge")->maximum(), 69);
        field("Width")->setValue(50);
        QCOMPARE(tool()->cropRect(), QRect(10, 10, 50, 21));
        field("Width")->setValue(95);
        QCOMPARE(fields(), "5 10 95 21");
        field("Top edge")->setValue(3);
        QCOMPARE(shown(), QRectF(5, 3, 95, 21));

        m_host->key(Qt::Key_Escape);
        QCOMPARE(shown(), QRectF());
        field("Left edge")->setValue(30);
        field("Width")->setValue(20);
        QCOMPARE(tool()->cropRect(), QRect(30, 0, 20, 10));
    }

    void returnCutsTheDocumentInOneStep()
    {
        m_host->key(Qt::Key_Return);
        QCOMPARE(m_host->steps()->count(), 0);
        dragged({{10, 10}, {40, 30}});
        m_host->key(Qt::Key_Return);
        QCOMPARE(m_host->document()->size(), QSize(31, 21));
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(m_host->steps()->undoText(), "Modify canvas");
        QCOMPARE((*m_host)->currentToolUuid(), BrushTool::UUID);
        QCOMPARE(shown(), QRectF());

        tool()->activate();
        dragged({{0, 0}, {30, 20}});
        m_host->steps()->undo();
        QCOMPARE(m_host->document()->size(), QSize(100, 50));
        QCOMPARE(dragged({{15, 10}, {100, 50}}), QRect(69, 29, 31, 21));
    }
};

static const TestCase<CropToolTest> cropToolTest("CropToolTest");
#include "CropToolTest.moc"
