#pragma once

#include "tools/select/TESelection.h"

#include <QMimeData>

/// Selected pixels on the clipboard: a PNG file for every program, and for this one the outline in
/// the document. Desktops that keep the clipboard for a program that ends fetch all that it names,
/// and Qt would name twenty formats: a photo took a minute, and was lost.
class SelectionMimeData : public QMimeData
{
    Q_OBJECT

public:
    static inline const QString FormatString = "application/tessaro-selection";

    SelectionMimeData(const QImage& pixels, const TESelection& selection);

    QStringList formats() const override;
    bool hasFormat(const QString& mimeType) const override;
    /// What was selected, in data that may come from anywhere; nothing when it is missing or
    /// damaged.
    static TESelection selectionIn(const QMimeData* data);

protected:
    QVariant retrieveData(const QString& mimeType, QMetaType type) const override;

private:
    /// Written when another program asks for it: the outline can have millions of corners.
    TESelection m_selection;
};
