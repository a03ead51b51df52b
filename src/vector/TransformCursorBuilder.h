#pragma once

#include "widgets/CursorBuilder.h"

#include <QHash>
#include <QPixmap>

/// The cursors of handles, frames and selections: a tool picks one by its id whenever the pointer
/// comes over something else.
class TransformCursorBuilder : public CursorBuilder
{
    Q_OBJECT

public:
    enum CursorId {
        Default,
        TopLeft,
        TopRight,
        BottomRight,
        BottomLeft,
        TopBottom,
        LeftRight,
        RotateTopLeft,
        RotateTopRight,
        RotateBottomRight,
        RotateBottomLeft,
        RotateTop,
        RotateRight,
        RotateBottom,
        RotateLeft,
        Move,
        Center,
        Selection,
        SelectionAdd,
        SelectionRemove,
        SelectionIntersect
    };

    explicit TransformCursorBuilder(QObject* parent);

    QCursor makeCursor(double scale) override;
    /// A null picture keeps the present cursor.
    void setPixmap(const QPixmap& pixmap);
    void setCursorById(CursorId id);
    void reset();

private:
    QCursor m_currentCursor;
    QCursor m_defaultCursor;
    QHash<CursorId, QPixmap> m_pixmaps;
};
