#include "TestCase.h"

#include "UserInput.h"
#include "spare/HVSplitterSynchronizer.h"

#include <QtWidgets>

namespace {

/// Two splitters of two texts each, side by side.
struct SplitterGrid
{
    SplitterGrid()
    {
        outer.setHandleWidth(5);
        for (QSplitter*& splitter : inner) {
            splitter = new QSplitter(Qt::Vertical);
            splitter->setHandleWidth(5);
            splitter->addWidget(new QTextEdit);
            splitter->addWidget(new QTextEdit);
            outer.addWidget(splitter);
        }
        outer.resize(405, 405);
        outer.show();
        inner[0]->setSizes({100, 300});
        inner[1]->setSizes({200, 200});
        synchronizer = new HVSplitterSynchronizer(inner[0], inner[1]);
        QCoreApplication::processEvents();
    }

    QSplitter outer;
    QSplitter* inner[2];
    QPointer<HVSplitterSynchronizer> synchronizer;
};

} // namespace

class HVSplitterSynchronizerTest : public QObject
{
    Q_OBJECT

private slots:
    void splittersKeepTheSameSizes();
    void handleAtPosition_data();
    void handleAtPosition();
    void dragAtACrossingMovesBothHandles();
    void goesWithItsLastSplitter();
};

void HVSplitterSynchronizerTest::splittersKeepTheSameSizes()
{
    SplitterGrid grid;
    QCOMPARE(grid.inner[1]->sizes(), QList<int>({100, 300}));
    grid.inner[1]->setSizes({250, 150});
    emit grid.inner[1]->splitterMoved(250, 1);
    QCOMPARE(grid.inner[0]->sizes(), QList<int>({250, 150}));
}

void HVSplitterSynchronizerTest::handleAtPosition_data()
{
    QTest::addColumn<int>("pos");
    QTest::addColumn<int>("handle");
    const QList<QPair<int, int>> cases{{-1, -1},  {99, -1},  {100, 0}, {104, 0},
                                       {105, -1}, {404, -1}, {405, 1}, {410, -1}};
    for (const auto& [pos, handle] : cases) QTest::addRow("%d", pos) << pos << handle;
}

void HVSplitterSynchronizerTest::handleAtPosition()
{
    QFETCH(int, pos);
    SplitterGrid grid;
    QTEST(grid.synchronizer->handleAtPos(pos), "handle");
}

void HVSplitterSynchronizerTest::dragAtACrossingMovesBothHandles()
{
    SplitterGrid grid;
    QWidget* handle = grid.outer.handle(1);
    const int column = grid.outer.sizes().first();
    Mouse mouse;
    mouse.move(handle, QPoint(2, 102));
    QCOMPARE(handle->cursor().shape(), Qt::BitmapCursor);
    mouse.move(handle, QPoint(2, 50));
    QCOMPARE(handle->cursor().shape(), Qt::SplitHCursor);

    mouse.press(handle, QPoint(2, 102));
    mouse.move(handle, QPoint(22, 132));
    QCOMPARE(grid.outer.sizes().first(), column + 20);
    QCOMPARE(grid.inner[0]->sizes().first(), 130);
    QCOMPARE(grid.inner[1]->sizes(), grid.inner[0]->sizes());
    mouse.release(handle, QPoint(2, 102));

    // The strip past the last widget looks like a handle, but there is none.
    mouse.press(handle, QPoint(2, 406));
}

void HVSplitterSynchronizerTest::goesWithItsLastSplitter()
{
    SplitterGrid grid;
    delete grid.inner[0];
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QVERIFY(grid.synchronizer);
    delete grid.inner[1];
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QVERIFY(!grid.synchronizer);
}

static const TestCase<HVSplitterSynchronizerTest> synchronizerTest("HVSplitterSynchronizerTest");
#include "HVSplitterSynchronizerTest.moc"
