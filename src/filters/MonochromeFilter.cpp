#include "filters/MonochromeFilter.h"

#include "adjustments/FilterRun.h"
#include "hv_utils/hvu_image.h"
#include "style/HVStyleValues.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"

#include <QAction>

MonochromeFilter::MonochromeFilter(QObject* parent)
    : CanvasTool(parent)
{
    auto* action = new QAction(toolName(), this);
    action->setToolTip(tr("Monochrome Filter"));
    action->setStatusTip(tr("Monochrome Filter"));
    connect(action, &QAction::triggered, this, &Tool::activateInStack, Qt::QueuedConnection);
    m_actions = {{ToolActionFlags::ImageMenu, action}};
}

QPixmap MonochromeFilter::toolIcon() const
{
    return HVStyleValues::pixmap("mono_icon");
}

void MonochromeFilter::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantDraw(UUID, this);
}

void MonochromeFilter::onActivate()
{
    FilterRun run(this, m_canvas, FilterRun::Pixels);
    if (run) run.apply(convertImage);
}

/// Works on colours multiplied by alpha as well, since it is a plain sum. Rounds a 16-bit grey.
static QRgb toGrey(QRgb pixel)
{
    const uint sum = 299 * uint(qRed(pixel)) + 587 * uint(qGreen(pixel)) + 114 * uint(qBlue(pixel));
    const uint grey = (257 * sum + 500) / 1000 + 128;
    return (pixel & 0xff000000) | ((grey - (grey >> 8)) >> 8) * 0x010101;
}

QImage MonochromeFilter::convertImage(const QImage& image)
{
    return HVUtils::mapPixels(image, toGrey);
}
