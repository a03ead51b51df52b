#pragma once

#include "spare/PointNode.h"

#include <QList>
#include <QPainterPath>

/// Turns paths into the nodes of a VectorShape.
class ShapeBuilder
{
public:
    enum Mode { CustomShape };

    static QList<PointNode> buildShape(const QPainterPath& path, bool closed, Mode mode);
    static QList<PointNode> buildCustomShape(const QPainterPath& path);
    /// Makes one node of the first and the last when a closed outline ends where it began.
    static void finalizeShape(QList<PointNode>& nodes, bool closed);
    /// A list for each subpath.
    static QList<QList<PointNode>> buildShapeGroup(const QPainterPath& path);
};
