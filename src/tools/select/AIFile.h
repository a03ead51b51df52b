#pragma once

#include <QPainterPath>
#include <QRectF>

/// Outlines as Illustrator files, in which y points upwards.
class AIFile
{
public:
    /// `rect` is the canvas. False when the file could not be written; the old one stays then.
    static bool savePath(const QString& fileName, const QRectF& rect, const QPainterPath& path);
    /// False when the file cannot be read. What it does not hold as outline is skipped.
    static bool loadPath(const QString& fileName, QPainterPath& path);
    /// The file's lines for one path on a canvas of this height.
    static QString pathToAIFormat(const QPainterPath& path, double height);
};
