#pragma once

#include <QString>

namespace HVUtils {

/// Names and texts as graph files store them: UTF-16 with a byte-order mark, in Base64.
QString toBase64(const QString& text);
/// Without a byte-order mark the bytes count as little-endian. An empty text stays empty.
QString fromBase64(const QString& encoded);

} // namespace HVUtils
