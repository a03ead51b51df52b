#include "tools/CanvasTool.h"

CanvasTool::CanvasTool(QObject* parent)
    : Tool(parent)
{
}

void CanvasTool::beginPainting()
{
    m_painting = true;
    emit paintBegin();
}

void CanvasTool::finishPainting()
{
    m_painting = false;
    emit paintFinished();
}
