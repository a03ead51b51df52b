#pragma once

#include <QSize>
#include <QString>

namespace imaging {

// Found out after a failure, so that success costs nothing. Sentences for the user to read.

/// The size is what the file's header told, if it could be read.
QString whyUnreadable(const QString& path, const QSize& size);
/// `format` is an index of formats().
QString whyNotEncoded(const QSize& size, int format);

} // namespace imaging
