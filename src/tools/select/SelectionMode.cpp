#include "tools/select/SelectionMode.h"

bool SelectionMode::press(int key)
{
    if (key != Qt::Key_Shift && key != Qt::Key_Alt) return false;
    m_held = key == Qt::Key_Shift ? TESelection::Union : TESelection::Subtraction;
    return true;
}

bool SelectionMode::release(int key)
{
    if (key != Qt::Key_Shift && key != Qt::Key_Alt) return false;
    letGo();
    return true;
}

bool SelectionMode::follow(Qt::KeyboardModifiers keys)
{
    const bool isDown = keys & (Qt::ShiftModifier | Qt::AltModifier);
    if (isDown == isHeld()) return false;
    return isDown ? press(keys & Qt::ShiftModifier ? Qt::Key_Shift : Qt::Key_Alt)
                  : release(Qt::Key_Shift);
}
