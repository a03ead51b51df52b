#pragma once

#include <QMimeData>
#include <QPainterPath>

/// Selected pixels on the clipboard: a picture for every program, and for this one the outline in
/// the document.
class SelectionMimeData : public QMimeData
{
    Q_OBJECT

public:
    static inline const QString FormatString = "application/tessaro-selection";

    void setPathData(const QPainterPath& path);
    /// The outline in data that may come from anywhere; empty when it is missing or damaged.
    static QPainterPath pathData(const QMimeData* data);
};
