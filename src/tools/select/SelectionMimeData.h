#pragma once

#include "tools/select/TESelection.h"

#include <QMimeData>

/// Selected pixels on the clipboard: a picture for every program, and for this one the outline in
/// the document.
class SelectionMimeData : public QMimeData
{
    Q_OBJECT

public:
    static inline const QString FormatString = "application/tessaro-selection";

    SelectionMimeData(const QImage& pixels, const TESelection& selection);

    QStringList formats() const override;
    /// What was selected, in data that may come from anywhere; nothing when it is missing or
    /// damaged.
    static TESelection selectionIn(const QMimeData* data);

protected:
    QVariant retrieveData(const QString& mimeType, QMetaType type) const override;

private:
    /// Written when another program asks for it: the outline can have millions of corners.
    TESelection m_selection;
};
