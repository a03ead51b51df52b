#pragma once

#include <QVariant>

namespace HVUtils {

/// True for a variant without a value worth having: invalid, a null text or byte array, a size of
/// 0 x 0, a null picture. QVariant::isNull() itself looks no deeper than the variant.
bool isEmptyVariant(const QVariant& value);

} // namespace HVUtils
