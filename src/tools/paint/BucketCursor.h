#pragma once

#include "widgets/CursorBuilder.h"

#include <QPixmap>

/// The paint bucket's cursor, its spout in the middle.
class BucketCursor : public CursorBuilder
{
    Q_OBJECT

public:
    explicit BucketCursor(QObject* parent = nullptr);

    /// A null picture stands for the plain arrow. Shown with the next update().
    void setShape(const QPixmap& shape) { m_shape = shape; }
    QCursor makeCursor(double scale) override;

private:
    QPixmap m_shape;
};
