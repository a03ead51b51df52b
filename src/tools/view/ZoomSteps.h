#pragma once

/// The steps of zoom controls, in percent: 12, 16, 25, 33, 50, 66, 100, then whole hundreds.
namespace ZoomSteps {

int above(int scale);
/// Nothing lies below 12. A zoom between two steps counts as the upper one.
int below(int scale);

} // namespace ZoomSteps
