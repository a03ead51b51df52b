#pragma once

#include <QCursor>
#include <QImage>

/// A clear picture for an outline of `side` pixels, or for the middle of one that is larger than
/// the screen or than an X server takes.
QImage emptyFootprint(int side, double ratio);

/// The cursor of a tool that shows what it will cover, given as an outline. Four arms around a
/// small one let the user find it on the picture; they are drawn `ratio` times as large.
QCursor footprintCursor(const QImage& outline, double ratio = 1);
