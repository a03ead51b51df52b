#pragma once

#include <QSize>

namespace HVUtils {

/// The largest side of a picture: nothing is painted beyond it.
constexpr int MAXIMUM_IMAGE_SIDE = 32767;

/// True when a document or picture of this size can be made: both sides are 1 to 32,767 and its
/// pixels take at most a quarter of the machine's memory. An allocation alone proves nothing, since
/// the system grants memory that it does not have.
bool isUsableImageSize(const QSize& size);

} // namespace HVUtils
