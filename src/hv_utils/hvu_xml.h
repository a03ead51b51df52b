#pragma once

#include <QDomDocument>

#include <optional>

namespace HVUtils {

/// Parses XML that comes from outside. Nothing when it is damaged, or nested so deeply that the
/// tree could not be walked or destroyed.
std::optional<QDomDocument> parsedXml(const QByteArray& data);

/// The same for a file of MOST_TEXT bytes at most.
std::optional<QDomDocument> parsedXmlFile(const QString& path);

/// The first element of that name anywhere inside another, in document order.
QDomElement firstDescendant(const QDomElement& top, const QString& name);

/// Six significant digits; the DOM itself would write eight.
QString toText(float value);

} // namespace HVUtils
