#include "documents/OverlayTransform.h"

#include "vector/VectorLayer.h"

QByteArray transformedOverlay(const QByteArray& overlay, const QTransform& transform)
{
    VectorLayer layer;
    layer.deserealize(overlay);
    if (!layer.hasShape() || transform.isIdentity()) return overlay;

    VectorLayer result;
    result.addNewPath(transform.map(layer.currentShapePath()));
    for (GenericVectorItem* item : layer.genericItems()) {
        layer.takeGenericItem(item);
        result.addGenericItem(item);
    }
    return result.serealize();
}
