#pragma once

#include <QSize>
#include <QString>

namespace imaging {

// Found out after a failure, so that success costs nothing. Sentences for the user to read.

QString whyUnreadable(const QString& path);
/// `format` is an index of formats().
QString whyNotEncoded(const QSize& size, int format);

} // namespace imaging
