#include "tools/paint/BrushTool.h"

#include "tools/paint/BrushOption.h"
#include "tools/paint/BrushSettings.h"

BrushTool::BrushTool(QObject* parent)
    : BaseBrushTool({tr("Brush Tool"), tr("Brush"), "brush_icon", Qt::Key_B},
                    new BrushOption(tr("Brush option"), nullptr), parent)
{
    settings()->setModel(&m_angle, AngleRole);
    settings()->setModel(&m_brushShape, BrushShapeRole);
    toolButton()->panel()->setModel(&m_angle, AngleRole);
    toolButton()->panel()->setModel(&m_brushShape, BrushShapeRole);
}
