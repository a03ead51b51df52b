#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

/// What a JPEG file holds before its pixels: the contents of all segments of that kind, 0xe1 for
/// tags, 0xe2 for colour profiles.
QList<QByteArray> photoSegments(const QString& path, uchar kind);
