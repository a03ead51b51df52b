#include "tools/paint/EraserTool.h"

#include "tools/paint/BaseBrushOption.h"

EraserTool::EraserTool(QObject* parent)
    : BaseBrushTool({tr("Eraser Tool"), tr("Eraser"), "eraser_icon", Qt::Key_E},
                    new BaseBrushOption(tr("Brush option"), nullptr), parent)
{
}
