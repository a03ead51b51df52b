#include "TestCase.h"

#include "PaintHost.h"
#include "SampleDocument.h"
#include "tools/ToolActionFlags.h"

#include <QTemporaryDir>

/// Two pictures of which the canvas shows the middle: nothing takes away what lies around it.
class BeyondTheEdgeTest : public QObject
{
    Q_OBJECT

private:
    static constexpr QRect PLACE{-50, -40, 200, 160};
    std::unique_ptr<PaintHost> m_host;

    /// The fewest opaque pixels of a layer that has any.
    int fewestPixels() const
    {
        int fewest = std::numeric_limits<int>::max();
        for (int i = 0; i < m_host->document()->layersCount(); ++i) {
            for (const NormalLayer* layer : m_host->document()->item(i)->layers()) {
                const QImage image = layer->realLayerData();
                int count = 0;
                for (int y = 0; y < image.height(); ++y)
                    for (int x = 0; x < image.width(); ++x)
                        count += qAlpha(image.pixel(x, y)) == 255;
                if (count > 0) fewest = std::min(fewest, count);
            }
        }
        return fewest;
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>(QSize(100, 80));
        m_host->document()->update(pattern(PLACE.size()), PLACE);
        (*m_host)->createNewLayer();
        m_host->document()->update(pattern(PLACE.size(), 1), PLACE);
        m_host->document()->setChecked({0, 1});
    }
    void cleanup() { m_host.reset(); }

    void commandsKeepIt_data()
    {
        QTest::addColumn<QString>("command");
        constexpr unsigned menus =
            ToolActionFlags::ImageMenu | ToolActionFlags::LayersMenu | ToolActionFlags::BasicFilter;
        PaintHost host;
        for (Tool* tool : host->toolPlainList())
            for (const auto& [flags, action] : tool->toolActions())
                if (flags & menus) QTest::newRow(qPrintable(action->text())) << action->text();
    }
    void commandsKeepIt()
    {
        QFETCH(QString, command);
        const DialogAnswers::Work accept = [](QWidget* dialog) {
            static_cast<QDialog*>(dialog)->accept();
        };
        const DialogAnswers answers({accept});
        m_host->trigger(command);
        QCoreApplication::processEvents();
        QCOMPARE(fewestPixels(), PLACE.width() * PLACE.height());
    }

    void drawingsKeepIt()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("wide.vrk");
        QVERIFY((*m_host)->saveToFile(file));
        QVERIFY((*m_host)->loadFile(file));
        for (int i = 0; i < 2; ++i) {
            QCOMPARE(m_host->document()->layer(i).realRect(), PLACE);
            QCOMPARE(m_host->document()->layer(i).realData(), pattern(PLACE.size(), i));
        }
    }
};

static const TestCase<BeyondTheEdgeTest> beyondTheEdgeTest("BeyondTheEdgeTest");
#include "BeyondTheEdgeTest.moc"
