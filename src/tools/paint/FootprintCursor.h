#pragma once

#include <QCursor>
#include <QImage>

/// The cursor of a tool that shows what it will cover, given as an outline. Four arms around a
/// small one let the user find it on the picture; they are drawn `ratio` times as large.
QCursor footprintCursor(const QImage& outline, double ratio = 1);
