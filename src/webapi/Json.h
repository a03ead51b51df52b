#pragma once

#include <QVariant>

/// Reads the servers' answers. Objects become maps, arrays lists, and numbers stay the text that
/// they are written as. Commas are optional, and what follows the first value is ignored.
namespace Json {

QVariant parse(const QString& json);
/// Damaged text gives an empty map or list, or an invalid value, and no success.
QVariant parse(const QString& json, bool& success);

} // namespace Json
