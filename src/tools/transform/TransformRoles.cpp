#include "tools/transform/TransformRoles.h"

#include "tools/ToolHandler.h"

void TransformRoles::setup(ToolHandler* handler)
{
    handler->registerTool(uuid(), this, true);
    handler->registerEventEndPoint(uuid(), this);
    handler->wantDraw(uuid(), this);
    handler->wantVisualize(uuid(), this);
    handler->wantVector(uuid(), this);
    handler->wantVisualizeOnTop(uuid(), this);
    handler->registerTransformTool(uuid(), this);
    handler->registerCanvasModifier(uuid(), this);
    handler->registerVisibleSizeVisualiser(uuid(), this);
}
