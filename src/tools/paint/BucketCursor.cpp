#include "tools/paint/BucketCursor.h"

#include "style/HVStyleValues.h"

BucketCursor::BucketCursor(QObject* parent)
    : CursorBuilder(parent)
    , m_shape(HVStyleValues::pixmap("bucket_cursor"))
{
}

QCursor BucketCursor::makeCursor(double)
{
    return m_shape.isNull() ? QCursor() : QCursor(m_shape);
}
