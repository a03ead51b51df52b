#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QAction>
#include <QPainter>
#include <QPainterPath>

class ShadingToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    ShadingTool* tool() { return (*m_host)->tool<ShadingTool>(); }
    void set(const QString& option, int value)
    {
        ::option<QSpinBox>(tool()->toolSettings(), option)->setValue(value);
    }
    void trigger(const QKeySequence& shortcut)
    {
        for (const QAction* action : tool()->toolActions().actions())
            if (action->shortcut() == shortcut) return const_cast<QAction*>(action)->trigger();
        QFAIL("no such shortcut");
    }
    QImage layer() { return m_host->document()->layer(0).toImage(); }
    int count(QRgb color)
    {
        const QImage image = layer();
        int result = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x) result += image.pixel(x, y) == color;
        return result;
    }
    void put(const QColor& color, const QRect& rect)
    {
        QImage image(rect.size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(color);
        m_host->document()->update(image, rect);
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>();
        (*m_host)->tool<ToolGlobalSettings>()->setColorPen(Qt::red);
        (*m_host)->tool<ToolGlobalSettings>()->setColorBrush(Qt::blue);
        tool()->activate();
    }
    void cleanup() { m_host.reset(); }

    void opacityAppliesToClicksOnly()
    {
        set("Opacity", 50);
        m_host->click({10, 10});
        QCOMPARE(count(qRgba(128, 0, 0, 128)), 200 * 150);
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(m_host->canvas()->input().pixel(190, 140), qRgba(128, 0, 0, 128));

        auto* brush = (*m_host)->tool<BrushTool>();
        brush->activate();
        trigger(ShadingTool::FILL_FORE_SHORTCUT);
        QCOMPARE(count(qRgb(255, 0, 0)), 200 * 150);
        QCOMPARE((*m_host)->currentToolUuid(), brush->uuid());

        tool()->activate();
        trigger(ShadingTool::FILL_BACK_SHORTCUT);
        QCOMPARE(count(qRgb(0, 0, 255)), 200 * 150);
        QCOMPARE((*m_host)->currentToolUuid(), tool()->uuid());
        QCOMPARE(m_host->steps()->count(), 3);
    }

    void sensitivityDecidesWhatIsSimilar_data()
    {
        QTest::addColumn<int>("sensitivity");
        QTest::addColumn<int>("filled");
        QTest::newRow("one pixel") << 0 << 1;
        QTest::newRow("plain area") << 5 << 200 * 150 - 50 * 150;
        QTest::newRow("grey, too") << 50 << 200 * 150 - 10 * 150;
    }
    void sensitivityDecidesWhatIsSimilar()
    {
        QFETCH(int, sensitivity);
        put(Qt::black, {0, 0, 200, 150});
        put(QColor(100, 100, 100), {150, 0, 40, 150});
        put(Qt::white, {190, 0, 10, 150});
        set("Sensitivity", sensitivity);
        m_host->click({10, 10});
        QTEST(count(qRgb(255, 0, 0)), "filled");
    }

    void theButtonChoosesTheColour()
    {
        m_host->press({10, 10}, Qt::RightButton);
        m_host->press({10, 10}, Qt::LeftButton);
        m_host->release({10, 10}, Qt::LeftButton);
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->release({10, 10}, Qt::RightButton);
        QCOMPARE(count(qRgb(0, 0, 255)), 200 * 150);

        QPainterPath path;
        path.addRect(20, 20, 30, 10);
        (*m_host)->tool<ToolGlobalSettings>()->setColorBrush(Qt::green);
        tool()->receviePath(path, (*m_host)->layerManager()->paintChain());
        QCOMPARE(count(qRgb(0, 255, 0)), 30 * 10);
    }

    void nothingToFillLeavesNoStep()
    {
        set("Opacity", 0);
        (*m_host)->tool<ToolGlobalSettings>()->setColorPen(Qt::black);
        m_host->click({10, 10});
        QCOMPARE(m_host->steps()->count(), 0);
        QVERIFY(!m_host->document()->isChanged());

        (*m_host)->removeDocument(m_host->document()->id());
        trigger(ShadingTool::FILL_FORE_SHORTCUT);
        (*m_host)->deactivateCurrentTool();
        trigger(ShadingTool::FILL_FORE_SHORTCUT);
        QVERIFY((*m_host)->currentToolUuid().isEmpty());
    }

    void dragOfAnotherToolFillsNothing()
    {
        (*m_host)->tool<BrushTool>()->activate();
        m_host->press({10, 10});
        tool()->activate();
        const int steps = m_host->steps()->count();
        m_host->release({10, 10});
        QCOMPARE(m_host->steps()->count(), steps);
    }

    void outlinesStayAndNoSeamRemains()
    {
        QImage drawing(200, 150, QImage::Format_ARGB32_Premultiplied);
        drawing.fill(Qt::transparent);
        QPainter painter(&drawing);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(Qt::black, 4));
        painter.drawEllipse(QPointF(100.3, 75.2), 50, 40);
        painter.end();
        m_host->document()->update(drawing, drawing.rect());
        m_host->click({100, 75});
        const QImage filled = layer();
        QCOMPARE(filled.pixel(100, 75), qRgb(255, 0, 0));
        QCOMPARE(filled.pixel(10, 10), QRgb(0));
        // From the middle to the line nothing shines through, and the line is still black.
        int darkest = 255;
        for (int x = 100; x < 150; ++x) {
            QVERIFY2(qAlpha(filled.pixel(x, 75)) > 250, qPrintable(QString::number(x)));
            darkest = std::min(darkest, qRed(filled.pixel(x, 75)));
        }
        QCOMPARE(darkest, 0);
    }

    void theLayerGrowsByTheAreaOnly()
    {
        const auto layerRect = [this] { return m_host->document()->layer(0).realRect(); };
        UndoStack::instance()->clearLayer(m_host->document()->id(), 0);
        put(Qt::black, {50, 40, 60, 50});
        put(Qt::white, {60, 50, 20, 10});
        m_host->click({65, 55});
        QCOMPARE(layerRect(), QRect(50, 40, 60, 50));
        QCOMPARE(count(qRgb(255, 0, 0)), 20 * 10);
        QCOMPARE(layer().pixel(60, 50), qRgb(255, 0, 0));
        m_host->click({5, 5});
        QCOMPARE(layerRect(), QRect(0, 0, 200, 150));
    }

    void texturesFillOnlyTheArea()
    {
        put(Qt::white, {0, 0, 100, 150});
        ::option<QCheckBox>(tool()->toolSettings(), "Enable Textures")->setChecked(true);
        const QImage before = layer();
        set("Opacity", 50);
        m_host->click({150, 20});
        const QImage after = layer();
        QCOMPARE(after.copy(0, 0, 100, 150), before.copy(0, 0, 100, 150));
        int strongest = 0;
        for (int y = 0; y < 150; ++y)
            for (int x = 100; x < 200; ++x)
                strongest = std::max(strongest, qAlpha(after.pixel(x, y)));
        QVERIFY2(strongest >= 126 && strongest <= 129, qPrintable(QString::number(strongest)));
    }
};

static const TestCase<ShadingToolTest> shadingToolTest("ShadingToolTest");
#include "ShadingToolTest.moc"
