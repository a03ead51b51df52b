#include "spare/ShapeBuilder.h"

#include "hv_utils/hvu_points.h"

namespace {

/// Adds the path's element at `index` and returns the index of the next one.
int appendNode(QList<PointNode>& nodes, const QPainterPath& path, int index)
{
    const QPainterPath::Element element = path.elementAt(index);
    if (!element.isCurveTo()) {
        nodes.append(PointNode(element, 0, 0, 0));
        return index + 1;
    }
    if (!nodes.isEmpty()) nodes.last().setOutPoint(element);
    PointNode node(path.elementAt(index + 2), 0, 0, 0);
    node.setInPoint(path.elementAt(index + 1));
    nodes.append(node);
    return index + 3;
}

} // namespace

QList<PointNode> ShapeBuilder::buildShape(const QPainterPath& path, bool closed, Mode mode)
{
    if (mode != CustomShape) return {};
    QList<PointNode> nodes = buildCustomShape(path);
    finalizeShape(nodes, closed);
    return nodes;
}

QList<PointNode> ShapeBuilder::buildCustomShape(const QPainterPath& path)
{
    QList<PointNode> nodes;
    for (int i = 0; i < path.elementCount();) i = appendNode(nodes, path, i);
    return nodes;
}

void ShapeBuilder::finalizeShape(QList<PointNode>& nodes, bool closed)
{
    if (!closed || nodes.size() < 2) return;
    const PointNode last = nodes.last();
    if (!HVUtils::isSamePosition(nodes.first().main(), last.main())) return;
    if (last.inLength() > 0) nodes.first().setInPoint(last.inPoint());
    nodes.removeLast();
}

QList<QList<PointNode>> ShapeBuilder::buildShapeGroup(const QPainterPath& path)
{
    QList<QList<PointNode>> group;
    for (int i = 0; i < path.elementCount();) {
        if (path.elementAt(i).isMoveTo()) group.append(QList<PointNode>());
        i = appendNode(group.last(), path, i);
    }
    return group;
}
