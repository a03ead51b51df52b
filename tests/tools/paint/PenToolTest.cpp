#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/PenTool.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QTableWidget>

class PenToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    PenTool* tool() { return (*m_host)->tool<PenTool>(); }
    void set(const QString& option, int value)
    {
        ::option<QSpinBox>(tool()->toolSettings(), option)->setValue(value);
    }
    void choose(const QString& option, const QString& text)
    {
        ::option<QComboBox>(tool()->toolSettings(), option)->setCurrentText(text);
    }
    void optimize()
    {
        ::option<QCheckBox>(tool()->toolSettings(), "Use Optimization")->setChecked(true);
    }
    QImage layer() { return m_host->document()->layer(0).toImage(); }
    QRgb pixel(int x, int y) { return layer().pixel(x, y); }
    QImage shown() { return m_host->canvas()->input().copy(); }
    /// The area with pixels that are not transparent.
    QRect painted()
    {
        const QImage image = layer();
        QRect rect;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (qAlpha(image.pixel(x, y))) rect |= QRect(x, y, 1, 1);
        return rect;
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

    void theReleaseKeepsWhatThePreviewShows_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<QString>("style");
        QTest::addColumn<QString>("cap");
        QTest::newRow("round") << 12 << "Solid"
                               << "Round";
        QTest::newRow("square") << 30 << "Solid"
                                << "Square";
        QTest::newRow("dashes") << 5 << "Dash"
                                << "Round";
        QTest::newRow("thin") << 1 << "Solid"
                              << "Round";
        QTest::newRow("thin dashes") << 1 << "Dash"
                                     << "Round";
    }
    void theReleaseKeepsWhatThePreviewShows()
    {
        QFETCH(int, width);
        QFETCH(QString, style);
        QFETCH(QString, cap);
        set("Width", width);
        set("Opacity", 50);
        choose("Style", style);
        choose("Cap Style", cap);
        // A loop that crosses itself, leaves the canvas and comes back.
        m_host->press({20, 20});
        const auto pos = [](int i) {
            return QPointF(60 + 50 * std::sin(i * 0.11) + i * 0.4, 60 + 70 * std::sin(i * 0.17));
        };
        for (int i = 0; i < 150; ++i) m_host->move(pos(i));
        const QImage preview = shown();
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->release(pos(149));
        QCOMPARE(shown(), preview);
        QCOMPARE(m_host->steps()->count(), 1);
        // Nowhere darker than a single line.
        const QImage result = layer();
        for (int y = 0; y < result.height(); ++y)
            for (int x = 0; x < result.width(); ++x) QVERIFY(qAlpha(result.pixel(x, y)) <= 129);
        m_host->steps()->undo();
        QVERIFY(painted().isEmpty());
    }

    void clickLeavesADot()
    {
        set("Width", 10);
        choose("Cap Style", "Square");
        m_host->press({50, 40});
        const QImage preview = shown();
        QCOMPARE(preview.pixel(50, 40), qRgb(255, 0, 0));
        m_host->release({50, 40});
        QCOMPARE(shown(), preview);
        QCOMPARE(painted(), QRect(45, 35, 10, 10));
        QCOMPARE(m_host->steps()->count(), 1);
    }

    void levelLinesHaveCrispEdges_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<QRect>("line");
        QTest::newRow("1") << 1 << QRect(20, 50, 41, 1);
        QTest::newRow("2") << 2 << QRect(19, 49, 42, 2);
        QTest::newRow("3") << 3 << QRect(19, 49, 43, 3);
        QTest::newRow("4") << 4 << QRect(18, 48, 44, 4);
        QTest::newRow("7") << 7 << QRect(17, 47, 47, 7);
    }
    void levelLinesHaveCrispEdges()
    {
        QFETCH(const int, width);
        QFETCH(const QRect, line);
        set("Width", width);
        choose("Cap Style", "Square");
        for (const QList<QPointF>& way :
             {QList<QPointF>{{20, 50}, {60, 50}}, QList<QPointF>{{60, 50}, {20, 50}}}) {
            m_host->drag(way);
            QCOMPARE(painted(), line);
            const QImage pixels = layer();
            for (int y = line.top(); y <= line.bottom(); ++y)
                for (int x = line.left(); x <= line.right(); ++x)
                    QCOMPARE(pixels.pixel(x, y), qRgb(255, 0, 0));
            m_host->steps()->undo();
        }
    }

    void onlyTheFirstButtonDraws()
    {
        m_host->press({20, 20});
        m_host->press({20, 20}, Qt::RightButton);
        m_host->move({60, 20});
        m_host->release({60, 20}, Qt::RightButton);
        m_host->move({100, 20});
        m_host->release({100, 20});
        m_host->release({100, 100});
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(pixel(60, 20), qRgb(255, 0, 0));
        QCOMPARE(qAlpha(pixel(100, 80)), 0);

        m_host->press({20, 50}, Qt::RightButton);
        m_host->move({60, 50});
        m_host->release({60, 50}, Qt::RightButton);
        QCOMPARE(pixel(40, 50), qRgb(0, 0, 255));
        m_host->drag({{20, 80}, {60, 80}});
        QCOMPARE(pixel(40, 80), qRgb(255, 0, 0));
    }

    void anotherToolEndsTheStroke()
    {
        m_host->press({20, 20});
        m_host->move({60, 20});
        (*m_host)->deactivateCurrentTool();
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(pixel(40, 20), qRgb(255, 0, 0));
        m_host->release({60, 60});
        QCOMPARE(m_host->steps()->count(), 1);
    }

    void shiftDrawsStraightLines()
    {
        const QImage before = shown();
        QKeyEvent down(QEvent::KeyPress, Qt::Key_Shift, Qt::ShiftModifier);
        QApplication::sendEvent(m_host->canvas(), &down);
        m_host->click({20, 20}, Qt::ShiftModifier);
        QVERIFY(shown() != before);
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->click({80, 60}, Qt::ShiftModifier);
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(pixel(50, 40), qRgb(255, 0, 0));
    }

    void optimizationStraightensTheResult()
    {
        optimize();
        m_host->press({20, 50});
        for (int x = 21; x <= 120; ++x) m_host->move({double(x), 50.0 + x % 2});
        m_host->release({120, 50});
        const QRect line = painted();
        QVERIFY2(line.height() <= 5, qPrintable(QString::number(line.height())));
        QVERIFY(line.contains(QRect(20, 50, 100, 1)));
        QCOMPARE(shown().pixel(60, 50), layer().pixel(60, 50));
    }

    void widthIsTheSameInBothPlacesAndPerDocument()
    {
        QSpinBox* bar = nullptr;
        for (const auto& [flags, widget] : tool()->toolWidgets())
            if (!bar && widget != tool()->toolSettings()) bar = widget->findChild<QSpinBox*>();
        QVERIFY(bar);
        QCOMPARE(bar->value(), 3);
        bar->setValue(20);
        m_host->click({50, 50});
        QCOMPARE(painted().width(), 20);

        const int first = m_host->document()->id();
        m_host->newDocument({100, 100});
        QCOMPARE(bar->value(), 3);
        m_host->showDocument(first);
        QCOMPARE(bar->value(), 20);
    }

    void cursorShowsTheFootprint_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<double>("scale");
        QTest::addColumn<int>("side");
        QTest::newRow("small") << 10 << 0.05 << 3;
        QTest::newRow("enlarged") << 3 << 2.0 << 8;
    }
    void cursorShowsTheFootprint()
    {
        QFETCH(int, width);
        QFETCH(double, scale);
        PenCursorBuilder builder;
        builder.setPen(QPen(Qt::red, width, Qt::SolidLine, Qt::RoundCap));
        const QImage cursor = builder.createCursor(scale);
        QTEST(cursor.width(), "side");
        QCOMPARE(cursor.width(), cursor.height());
        const QTransform halfTurn = QTransform::fromScale(-1, -1);
        QCOMPARE(cursor.transformed(halfTurn), cursor);
        // A dot of three pixels would be lost on a photo.
        const QImage shown = builder.makeCursor(scale).pixmap().toImage();
        QVERIFY(shown.width() >= 16);
        QCOMPARE(shown.transformed(halfTurn), shown);
        const QRect centre((shown.width() - cursor.width()) / 2,
                           (shown.height() - cursor.height()) / 2, cursor.width(), cursor.height());
        QCOMPARE(shown.copy(centre).convertToFormat(cursor.format()), cursor);
    }

    void cursorIsCutOnlyWhereTheScreenEnds()
    {
        PenCursorBuilder builder;
        builder.setPen(QPen(Qt::red, 100));
        const int screen = QGuiApplication::primaryScreen()->size().width();
        QCOMPARE(builder.createCursor(screen * 0.015).width(), screen);
        // At 200 % the screen has twice as many pixels.
        QCOMPARE(builder.createCursor(screen * 0.015, 2).width(), screen * 3 / 2 + 2);
    }

    void chosenPenIsDrawn()
    {
        auto* button = qobject_cast<QWidget*>(tool()->toolWidgets().first().second);
        QTest::mousePress(button, Qt::LeftButton);
        QWidget* popup = QApplication::activePopupWidget();
        QVERIFY(popup);
        auto* table = popup->findChild<QTableWidget*>();
        const QPoint cell = table->visualRect(table->model()->index(3, 0)).center();
        // A second choice of the same pen brings its width back.
        for (int round = 0; round < 2; ++round) {
            QTest::mouseClick(table->viewport(), Qt::LeftButton, Qt::NoModifier, cell);
            QVERIFY(!popup->isVisible());
            m_host->click({50, 40});
            QCOMPARE(painted(), QRect(45, 35, 10, 10));
            m_host->steps()->undo();
            set("Width", 4);
            QTest::mousePress(button, Qt::LeftButton);
        }
        popup->hide();
    }
};

static const TestCase<PenToolTest> penToolTest("PenToolTest");
#include "PenToolTest.moc"
