#pragma once

/// Lets screen readers press tool buttons as a click does. Qt offers them only to toggle a button
/// that can be checked: it then looks pressed, but its action does nothing.
void installToolButtonAccess();
