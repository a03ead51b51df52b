#pragma once

#include "widgets/CursorBuilder.h"

class QPixmap;

/// One cursor for every zoom: a shape, or a pixmap with its active point in the centre.
class DefaultCursor : public CursorBuilder
{
    Q_OBJECT

public:
    explicit DefaultCursor(QObject* parent);
    DefaultCursor(Qt::CursorShape shape, QObject* parent);
    DefaultCursor(const QPixmap& pixmap, QObject* parent);

    void setShape(Qt::CursorShape shape);
    void setPixmap(const QPixmap& pixmap);
    QCursor makeCursor(double scale) override;

private:
    QCursor m_cursor;
};
