#pragma once

#include <QImage>
#include <QSize>
#include <QString>

namespace imaging {

// Found out after a failure, so that success costs nothing. Sentences for the user to read.

/// The size is what the file's header told, if it could be read; memory is Reader::lacksMemory().
QString whyUnreadable(const QString& path, const QSize& size, bool lacksMemory);
/// `format` is an index of formats().
QString whyNotEncoded(const QSize& size, int format);

/// What keeps the file that a picture was written to from being opened again as that picture. Empty
/// when nothing does; what the user has chosen to lose by a JPEG's quality doesn't count.
QString whatIsLost(const QImage& picture, const QString& path);

} // namespace imaging
