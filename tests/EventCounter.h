#pragma once

#include "TestCase.h"

/// Counts the events of one type that reach an object, or all objects of the program.
class EventCounter : public QObject
{
public:
    explicit EventCounter(QEvent::Type type, QObject* receiver = qApp)
        : m_type(type)
    {
        receiver->installEventFilter(this);
    }
    int count() const { return m_count; }

    /// Waits until none has come for a moment, however busy the machine is; false when they never
    /// end.
    bool comeToRest()
    {
        constexpr int A_MOMENT = 100;
        QElapsedTimer timer;
        timer.start();
        do {
            m_count = 0;
            QTest::qWait(A_MOMENT);
        } while (m_count > 0 && timer.elapsed() < ENDLESS);
        return m_count == 0;
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override
    {
        m_count += event->type() == m_type;
        return false;
    }

private:
    QEvent::Type m_type;
    int m_count = 0;
};
