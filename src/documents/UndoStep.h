#pragma once

#include <QUndoCommand>

/// What every command on an undo stack derives from, so that all the program can ask whether the
/// stack is moving. While it is, nobody may push: the command that is running would be deleted.
///
/// Whoever writes pixels when a tool, layer or selection changes asks isStackMoving() first and
/// drops them when it says yes. Whoever hears of "redone" (LayerEvent::Redone also comes after each
/// new step) asks movement() what it was.
class UndoStep : public QUndoCommand
{
public:
    enum class Movement {
        /// Nothing moves, or a new step runs for the first time: pushing is fine.
        None,
        Undo,
        Redo,
    };
    /// Holds while a step is undone or done again, and while the stack's listeners are told of it.
    static Movement movement() { return m_movement; }
    static bool isStackMoving() { return m_movement != Movement::None; }
    /// Whether a step is at work, also for the first time: undo takes back whatever changes now.
    static bool isRunning() { return m_isRunning; }
    /// An edit may stay open over several steps: one begins it, and one lands it, after which the
    /// picture looks the same. The next may take away again what has landed. Where the user doesn't
    /// stop in between, UndoStack::passedPlaces() says.
    enum class Edit { Whole, Begins, Lands, Removes };
    virtual Edit edit() const { return Edit::Whole; }

    using QUndoCommand::QUndoCommand;
    void undo() final;
    void redo() final;

protected:
    /// Does the change, for the first time or again.
    virtual void perform() = 0;
    /// Takes it back.
    virtual void revert() = 0;

private:
    friend class UndoStack;
    /// Sets the movement as long as it lives.
    class Moving
    {
    public:
        explicit Moving(Movement movement)
            : m_before(std::exchange(m_movement, movement))
        {
        }
        ~Moving() { m_movement = m_before; }
        Q_DISABLE_COPY_MOVE(Moving)

    private:
        Movement m_before;
    };
    void run(Movement movement, void (UndoStep::*change)());

    static inline Movement m_movement = Movement::None;
    static inline bool m_isRunning = false;
    /// What the last step on any stack did; its listeners learn of it afterwards.
    static inline Movement m_last = Movement::None;
    bool m_performed = false;
};
