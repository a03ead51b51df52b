#include "widgets/DefaultCursor.h"

#include <QPixmap>

DefaultCursor::DefaultCursor(QObject* parent)
    : DefaultCursor(Qt::ArrowCursor, parent)
{
}

DefaultCursor::DefaultCursor(Qt::CursorShape shape, QObject* parent)
    : CursorBuilder(parent)
    , m_cursor(shape)
{
}

DefaultCursor::DefaultCursor(const QPixmap& pixmap, QObject* parent)
    : CursorBuilder(parent)
    , m_cursor(pixmap, -1, -1)
{
}

void DefaultCursor::setShape(Qt::CursorShape shape)
{
    m_cursor.setShape(shape);
    update();
}

void DefaultCursor::setPixmap(const QPixmap& pixmap)
{
    m_cursor = QCursor(pixmap, -1, -1);
    update();
}

QCursor DefaultCursor::makeCursor(double)
{
    return m_cursor;
}
