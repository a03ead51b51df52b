#pragma once

#include "tools/select/TESelection.h"

#include <optional>

/// How the next selection changes the present one: as the user has chosen, or as Shift and Alt say
/// while one of them is held.
class SelectionMode
{
public:
    TESelection::Mode value() const { return m_held.value_or(m_chosen); }
    bool isHeld() const { return m_held.has_value(); }
    void choose(TESelection::Mode mode) { m_chosen = mode; }

    /// Both return whether the key is one of the two.
    bool press(int key);
    bool release(int key);
    void letGo() { m_held.reset(); }
    /// Listens to a mouse event, which knows the keys even when a field or another window has got
    /// them. Returns whether the mode is another one now.
    bool follow(Qt::KeyboardModifiers keys);

private:
    TESelection::Mode m_chosen = TESelection::Replace;
    std::optional<TESelection::Mode> m_held;
};
