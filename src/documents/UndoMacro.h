#pragma once

#include "documents/UndoStack.h"

#include <QPointer>

/// Everything pushed while this lives becomes one undo step, and nothing pushed leaves none; but
/// what was undone before can't be redone in either case. It ends on the stack on which it began,
/// whatever document is current by then.
class UndoMacro
{
public:
    explicit UndoMacro(const QString& label)
        : m_stack(UndoStack::instance()->stack())
    {
        // What is still pending is a step of its own.
        UndoStack::instance()->landEdits();
        m_stack->beginMacro(label);
    }
    ~UndoMacro()
    {
        if (!m_stack) return;
        m_stack->endMacro();
        // Inside another macro nothing can be undone, and that one is the step.
        const int step = m_stack->index() - 1;
        if (!m_stack->canUndo() || m_stack->command(step)->childCount() > 0) return;
        const_cast<QUndoCommand*>(m_stack->command(step))->setObsolete(true);
        m_stack->undo();
    }
    Q_DISABLE_COPY_MOVE(UndoMacro)

private:
    QPointer<QUndoStack> m_stack;
};
