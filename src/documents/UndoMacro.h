#pragma once

#include "documents/UndoStack.h"

#include <QPointer>

/// Everything pushed while this lives becomes one undo step. It ends on the stack on which it
/// began, whatever document is current by then.
class UndoMacro
{
public:
    explicit UndoMacro(const QString& label)
        : m_stack(UndoStack::instance()->stack())
    {
        m_stack->beginMacro(label);
    }
    ~UndoMacro()
    {
        if (m_stack) m_stack->endMacro();
    }
    Q_DISABLE_COPY_MOVE(UndoMacro)

private:
    QPointer<QUndoStack> m_stack;
};
