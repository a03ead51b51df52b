#include "TestCase.h"

#include "PaintHost.h"
#include "canvas/ScrollCanvas.h"
#include "tools/ToolActionFlags.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/PenTool.h"

#include <QAction>

/// Space held over another tool, in a view of 100 x 80 pixels on a picture of 200 x 150.
class PointerLoanTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;
    QAction* m_space = nullptr;

    Scale* navigation() { return (*m_host)->tool<Scale>(); }
    void hold() { m_space->trigger(); }
    void key(QEvent::Type type, int key)
    {
        QKeyEvent event(type, key, Qt::NoModifier);
        QApplication::sendEvent(m_host->canvas(), &event);
    }
    void letGo() { key(QEvent::KeyRelease, Qt::Key_Space); }
    QPoint corner() { return (*m_host)->viewport()->scrollArea()->visibleViewportArea().topLeft(); }
    QImage cursor() { return m_host->canvas()->cursor().pixmap().toImage(); }
    /// The picture with all that lies over it.
    QImage shown() { return m_host->canvas()->grab().toImage(); }
    int steps() { return m_host->steps()->index(); }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>();
        for (QAction* action : navigation()->toolActions().actions())
            if (action->shortcut() == Scale::TEMPORALLY_HAND_KEY) m_space = action;
        ScrollCanvas* view = (*m_host)->viewport()->scrollArea();
        view->setFixedSize(100, 80);
        (*m_host)->viewport()->show();
        m_host->drag({{20, 20}, {90, 70}});
    }
    void cleanup() { m_host.reset(); }

    void eachToolKeepsWhatItHolds()
    {
        for (Tool* tool : (*m_host)->toolPlainList()) {
            for (const auto& [flags, button] : tool->toolActions()) {
                if (!(flags & ToolActionFlags::ToolBoxButton) || tool == navigation()) continue;
                button->trigger();
                m_host->drag({{30, 20}, {50, 40}, {60, 60}});
                const QString inUse = (*m_host)->currentToolUuid();
                const int before = steps();
                const QImage picture = shown();
                const QPoint start = corner();
                hold();
                m_host->drag({{60, 60}, {50, 55}});
                letGo();
                QCOMPARE((*m_host)->currentToolUuid(), inUse);
                QCOMPARE(steps(), before);
                QVERIFY2(shown() == picture, qPrintable(button->text()));
                QVERIFY2(corner() != start, qPrintable(button->text()));
                (*m_host)->viewport()->scrollArea()->setVisibleRect({0, 0, 100, 80});
            }
        }
    }

    void aDragStaysWithWhomItBegan()
    {
        const int before = steps();
        m_host->press({30, 30});
        hold();
        m_host->move({60, 30});
        QCOMPARE(corner(), QPoint());
        m_host->release({60, 30});
        QCOMPARE(steps(), before + 1);

        m_host->press({60, 60});
        letGo();
        m_host->move({50, 55});
        QCOMPARE(corner(), QPoint(10, 5));
        m_host->release({50, 55});
        QCOMPARE(steps(), before + 1);
        m_host->drag({{60, 60}, {50, 55}});
        QCOMPARE(steps(), before + 2);
    }

    /// Whoever has seen Shift go down must see it go up: a click with it only marks a point.
    void theToolInUseHearsTheKeys()
    {
        const int before = steps();
        key(QEvent::KeyPress, Qt::Key_Shift);
        hold();
        key(QEvent::KeyRelease, Qt::Key_Shift);
        letGo();
        m_host->click({60, 30});
        QCOMPARE(steps(), before + 1);
    }

    void anotherToolWaitsForThePointer()
    {
        (*m_host)->tool<PenTool>()->activate();
        const QImage pen = cursor();
        (*m_host)->tool<BrushTool>()->activate();
        hold();
        const QImage hand = cursor();
        (*m_host)->tool<PenTool>()->activate();
        QCOMPARE(cursor(), hand);
        const int before = steps();
        m_host->drag({{60, 60}, {50, 55}});
        QCOMPARE(steps(), before);
        letGo();
        QCOMPARE(cursor(), pen);
    }

    void endsWithTheKeyboardOrThePicture()
    {
        const QImage brush = cursor();
        hold();
        QVERIFY(cursor() != brush);
        QFocusEvent leaving(QEvent::FocusOut);
        QApplication::sendEvent(m_host->canvas(), &leaving);
        QCOMPARE(cursor(), brush);

        hold();
        UndoStack::instance()->setStack(nullptr);
        (*m_host)->removeDocument(m_host->document()->id());
        letGo();
        hold();
        m_host->newDocument({200, 150});
        const int before = steps();
        m_host->drag({{60, 60}, {50, 55}});
        QCOMPARE(steps(), before + 1);
    }
};

static const TestCase<PointerLoanTest> pointerLoanTest("PointerLoanTest");
#include "PointerLoanTest.moc"
