#pragma once

#include "tools/select/TESelection.h"

#include <QImage>
#include <QMimeData>

/// Selected pixels on the clipboard: a PNG file for every program, and for this one the outline in
/// the document. Desktops that keep the clipboard for a program that ends fetch all that it names,
/// and Qt would name twenty formats: a photo took a minute, and was lost.
/// It is Qt's once it is there, and empty when it has left the clipboard.
class SelectionMimeData : public QMimeData
{
    Q_OBJECT

public:
    static inline const QString FormatString = "application/tessaro-selection";

    SelectionMimeData(const QImage& pixels, const TESelection& selection);

    QStringList formats() const override;
    /// The picture in data that may come from anywhere, this program included; null without one.
    static QImage pictureIn(const QMimeData* data);
    /// What was selected, in data that may come from anywhere; nothing when it is missing or
    /// damaged.
    static TESelection selectionIn(const QMimeData* data);

protected:
    QVariant retrieveData(const QString& mimeType, QMetaType type) const override;

private:
    /// Not as image data: for those, Qt would write its own PNG file on Wayland, which takes ten
    /// times as long.
    QImage m_pixels;
    /// Written when another program asks for it: the outline can have millions of corners.
    TESelection m_selection;
};
