#pragma once

#include "tools/PaintTarget.h"

#include <QByteArray>

/// A station that also carries vector overlays, in the byte form of VectorLayer.
class VectorPaintTarget : public PaintTarget
{
public:
    virtual QByteArray vectorInput() = 0;
    virtual void vectorChain(const QByteArray& data, const QRect& rect) = 0;
    virtual QList<QRect> vectorAffectedArea() = 0;
    /// One value for all rectangles of vectorAffectedArea().
    virtual QByteArray vectorOutput() = 0;
};
