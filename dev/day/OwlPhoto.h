#pragma once

#include <QImage>

/// An owl behind a fence at dusk, as a small camera takes it in somebody's haste: crooked, grey,
/// and with the flash in its eyes. Computed feather by feather, so that it belongs to nobody. How
/// far its horizon leans, in degrees to the right.
constexpr double OWL_TILT = 4.5;

QImage owlPhoto(const QSize& size);
