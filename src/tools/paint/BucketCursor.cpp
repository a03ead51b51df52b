#include "tools/paint/BucketCursor.h"

#include "style/HVStyleConfig.h"

BucketCursor::BucketCursor(QObject* parent)
    : CursorBuilder(parent)
    , m_shape(HVStyleConfig::instance()->value<QPixmap>("bucket_cursor"))
{
}

QCursor BucketCursor::makeCursor(double)
{
    return m_shape.isNull() ? QCursor() : QCursor(m_shape);
}
