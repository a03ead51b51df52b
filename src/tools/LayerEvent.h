#pragma once

#include <QEvent>

/// Events that the layer manager sends along the event chain to the active tool.
namespace LayerEvent {

constexpr auto Deselected = QEvent::Type(1100);
constexpr auto Selected = QEvent::Type(1101);
/// The layer's state changed: after each of the two above, and when its vector overlay was shown,
/// hidden or replaced.
constexpr auto StateChanged = QEvent::Type(1102);
constexpr auto Undone = QEvent::Type(1103);
/// After a redo, and after every new undo step; UndoStep::movement() tells which.
constexpr auto Redone = QEvent::Type(1104);
/// Sent by the selection tool: something else is selected, or nothing.
constexpr auto SelectionChanged = QEvent::Type(1105);

} // namespace LayerEvent
