#pragma once

#include "widgets/CursorBuilder.h"

/// A cursor whose active point is its bottom left pixel, the tip of the pipette.
class PickerCursorBuilder : public CursorBuilder
{
    Q_OBJECT

public:
    using CursorBuilder::CursorBuilder;
    using CursorBuilder::makeCursor;

    void setPixmap(const QPixmap& pixmap);
    QCursor makeCursor(double) override { return m_cursor; }

private:
    QCursor m_cursor;
};
