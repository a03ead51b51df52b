#pragma once

#include <QByteArray>
#include <QTransform>

/// A vector overlay, in its byte form, whose shape follows a transform of the document.
QByteArray transformedOverlay(const QByteArray& overlay, const QTransform& transform);
