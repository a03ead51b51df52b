#include "documents/UndoStep.h"

#include <QScopedValueRollback>

void UndoStep::run(Movement movement, void (UndoStep::*change)())
{
    const Moving moving(movement);
    const QScopedValueRollback running(m_isRunning, true);
    (this->*change)();
    m_last = movement;
}

void UndoStep::undo()
{
    run(Movement::Undo, &UndoStep::revert);
}

void UndoStep::redo()
{
    run(std::exchange(m_performed, true) ? Movement::Redo : Movement::None, &UndoStep::perform);
}
