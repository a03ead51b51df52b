#pragma once

#include "documents/UndoStep.h"
#include "tools/select/Selector.h"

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
    void perform() override { m_selector->setSelection(m_after, m_flags); }
    void revert() override { m_selector->setSelection(m_before, m_flags); }

private:
    Selector* m_selector;
    TESelection m_before;
    TESelection m_after;
    int m_flags;
};
