#pragma once

#include <QColor>
#include <QImage>
#include <QList>

struct SheetPicture
{
    QString key;
    QImage image;
    QColor ground;
    bool onPicture; ///< seen on the user's picture, which may be light, dark or colourful
};

/// All pictures with their keys, each on the ground where the program shows it, enlarged by whole
/// numbers.
QImage sheetOf(const QList<SheetPicture>& pictures, int zoom);
