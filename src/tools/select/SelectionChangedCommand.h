#pragma once

#include "documents/UndoStep.h"
#include "tools/select/TESelection.h"

class Selector;

/// Gives the document another selection, and back the old one.
class SelectionChangedCommand : public UndoStep
{
public:
    /// `flags` says what changes, as in Selector::Change.
    SelectionChangedCommand(Selector* selector, const TESelection& after, const TESelection& before,
                            int flags, const QString& label)
        : UndoStep(label)
        , m_selector(selector)
        , m_before(before)
        , m_after(after)
        , m_flags(flags)
    {
    }

protected:
    void perform() override;
    void revert() override;

private:
    Selector* m_selector;
    TESelection m_before;
    TESelection m_after;
    int m_flags;
};
