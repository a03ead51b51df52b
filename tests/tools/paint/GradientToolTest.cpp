#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/GradientTool.h"
#include "vector/VectorLayer.h"

#include <QTableWidget>
#include <QToolButton>

class GradientToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    GradientTool* tool() { return (*m_host)->tool<GradientTool>(); }
    void set(const QString& option, int value)
    {
        ::option<QSpinBox>(tool()->toolSettings(), option)->setValue(value);
    }
    void choose(QWidget* panel, const QString& option, const QString& text)
    {
        ::option<QComboBox>(panel, option)->setCurrentText(text);
    }
    QToolButton* button() { return qobject_cast<QToolButton*>(tool()->toolWidgets()[0].second); }
    /// As a user does, in the popup of pictures.
    void chooseGradient(int index)
    {
        QTest::mousePress(button(), Qt::LeftButton);
        QWidget* popup = QApplication::activePopupWidget();
        QVERIFY(popup);
        auto* table = popup->findChild<QTableWidget*>();
        const QRect cell = table->visualRect(table->model()->index(index / 4, index % 4));
        QTest::mouseClick(table->viewport(), Qt::LeftButton, Qt::NoModifier, cell.center());
        QVERIFY(!popup->isVisible());
    }
    QColor pixel(int x, int y) { return m_host->document()->layer(0).toImage().pixelColor(x, y); }
    int grey(int x) { return pixel(x, 70).red(); }
    QImage shown() { return m_host->canvas()->input().copy(); }
    bool hasLine()
    {
        VectorLayer overlay;
        overlay.deserealize(m_host->canvas()->visualisation()->vectorInput());
        return !overlay.genericItems().isEmpty();
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>();
        tool()->activate();
    }
    void cleanup() { m_host.reset(); }

    void aDragFillsTheLayer()
    {
        m_host->press({10, 10});
        m_host->move({50, 80});
        m_host->move({110, 10});
        const QImage preview = shown();
        QVERIFY(hasLine());
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->release({110, 10});
        QCOMPARE(shown(), preview);
        QVERIFY(!hasLine());
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(grey(5), 255);
        QCOMPARE(grey(115), 0);
        QVERIFY(std::abs(grey(60) - 126) <= 2);
        m_host->steps()->undo();
        QCOMPARE(pixel(5, 5).alpha(), 0);
        QCOMPARE(shown().pixel(5, 5), 0u);
    }

    void aClickChangesNothing()
    {
        m_host->click({50, 50});
        m_host->drag({{10, 10}, {60, 10}, {10, 10}});
        QCOMPARE(m_host->steps()->count(), 0);
        QCOMPARE(shown().pixel(5, 5), 0u);
        QVERIFY(!hasLine());
    }

    void builtInGradients()
    {
        chooseGradient(2);
        m_host->drag({{50, 10}, {100, 10}});
        for (int x : {0, 50, 100, 150}) QVERIFY(pixel(x, 5).red() > 240);
        for (int x : {25, 75, 125, 175}) QVERIFY(pixel(x, 5).red() < 15);

        m_host->steps()->undo();
        chooseGradient(1);
        m_host->drag({{100, 75}, {150, 75}});
        QVERIFY(pixel(100, 75).alpha() < 10);
        QVERIFY(pixel(125, 75).alpha() > 245);
        QVERIFY(pixel(100, 100).alpha() > 245);
        QCOMPARE(pixel(160, 75).alpha(), 0);
    }

    void opacityAndStyleApply()
    {
        set("Opacity", 40);
        m_host->drag({{10, 10}, {110, 10}});
        QCOMPARE(pixel(5, 5).alpha(), 102);
        m_host->steps()->undo();

        set("Opacity", 100);
        choose(tool()->toolWidgets().last().second, "Mode", "Reflect");
        m_host->drag({{0, 10}, {50, 10}});
        QVERIFY(grey(100) > 245);
        QVERIFY(grey(50) < 10);
        // The same built-in gradient again brings its own mode back.
        chooseGradient(0);
        m_host->drag({{0, 10}, {50, 10}});
        QCOMPARE(grey(100), 0);
    }

    void eachDocumentHasItsGradient()
    {
        chooseGradient(3);
        const int first = m_host->document()->id();
        m_host->newDocument({200, 150});
        tool()->activate();
        m_host->drag({{10, 10}, {110, 10}});
        QCOMPARE(pixel(5, 5), QColor(Qt::white));
        m_host->showDocument(first);
        m_host->drag({{10, 10}, {110, 10}});
        QCOMPARE(pixel(5, 5), QColor(Qt::red));
    }

    void reducedViewShowsThePreviewToo()
    {
        m_host->setZoom(50);
        const auto screen = [this] { return m_host->canvas()->grab().toImage(); };
        const QImage before = screen();
        m_host->press({10, 10});
        m_host->move({110, 10});
        const QImage preview = screen();
        QCOMPARE(preview.pixelColor(2, 50), QColor(Qt::white));
        QCOMPARE(preview.pixelColor(90, 50), QColor(Qt::black));
        m_host->release({110, 10});
        QCOMPARE(screen().pixelColor(2, 50), QColor(Qt::white));
        m_host->steps()->undo();
        m_host->drag({{10, 10}, {60, 10}, {10, 10}});
        QCOMPARE(screen(), before);
    }

    void enlargedViewShowsThePreviewEverywhere()
    {
        m_host.reset();
        m_host = std::make_unique<PaintHost>(QSize(1000, 800));
        (*m_host)->viewport()->resize(400, 300);
        (*m_host)->viewport()->show();
        tool()->activate();
        for (int zoom : {200, 100}) {
            m_host->setZoom(zoom);
            const QRect visible = m_host->canvas()->visibleRegion().boundingRect();
            QVERIFY(visible.width() > 300 && visible.width() < 1000);
            const QRect part(visible.topLeft() * 100 / zoom, visible.size() * 100 / zoom);
            m_host->press({0, 0});
            m_host->move({1000, 0});
            const QImage preview = shown();
            QVERIFY(qAlpha(preview.pixel(part.topLeft())) && qAlpha(preview.pixel(part.center())) &&
                    qAlpha(preview.pixel(part.bottomRight())));
            // Colours may be a step apart, since they are counted from the left edge.
            m_host->release({1000, 0});
            QVERIFY(std::abs(qRed(preview.pixel(part.center())) -
                             qRed(shown().pixel(part.center()))) <= 1);
            m_host->steps()->undo();
            QCOMPARE(shown().pixel(part.center()), 0u);
        }
    }

    void onlyItsOwnDragPaints()
    {
        m_host->press({10, 10});
        m_host->press({10, 10}, Qt::RightButton);
        m_host->move({110, 10});
        m_host->release({110, 10}, Qt::RightButton);
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->release({110, 10});
        QCOMPARE(m_host->steps()->count(), 1);

        (*m_host)->tool<BrushTool>()->activate();
        m_host->press({50, 50});
        tool()->activate();
        const int steps = m_host->steps()->count();
        m_host->release({90, 50});
        QCOMPARE(m_host->steps()->count(), steps);

        m_host->press({10, 10});
        m_host->move({110, 10});
        (*m_host)->tool<BrushTool>()->activate();
        QCOMPARE(m_host->steps()->count(), steps + 1);
    }
};

static const TestCase<GradientToolTest> gradientToolTest("GradientToolTest");
#include "GradientToolTest.moc"
