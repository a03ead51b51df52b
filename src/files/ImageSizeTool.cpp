#include "files/ImageSizeTool.h"

#include "files/ImageSizeToolGui.h"
#include "tools/Command.h"
#include "tools/MutableCanvas.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "widgets/WaitCursor.h"

#include <QTransform>

ImageSizeTool::ImageSizeTool(QObject* parent)
    : Tool(parent)
{
    const auto add = [this](const QString& text, void (ImageSizeTool::*slot)()) {
        QAction* action = createTippedAction(text, text, this);
        connectCommand(action, this, slot, Qt::QueuedConnection);
        m_actions.append({ToolActionFlags::ImageMenu, action});
    };
    add(tr("Image Size..."), &ImageSizeTool::onResizeImage);
    add(tr("Canvas Size..."), &ImageSizeTool::onResizeCanvas);
}

void ImageSizeTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerCanvasModifier(UUID, this);
}

void ImageSizeTool::onResizeImage()
{
    m_resizesCanvas = false;
    activateInStack();
}

void ImageSizeTool::onResizeCanvas()
{
    m_resizesCanvas = true;
    activateInStack();
}

void ImageSizeTool::onActivate()
{
    if (m_canvas && !m_canvas->workingRect().isEmpty()) askSize();
    deactivate();
}

void ImageSizeTool::askSize()
{
    const QRect old = m_canvas->workingRect();
    ImageSizeToolGui dialog(m_resizesCanvas);
    dialog.setCurrentSize(old.size());
    dialog.setCurrentResolution(m_canvas->dpi());
    const bool isAccepted = dialog.exec() == QDialog::Accepted;
    // A file that the system asks to open meanwhile takes the canvas away.
    if (!isAccepted || !m_canvas || dialog.newSize() == old.size()) return;

    const WaitCursor cursor;
    const QSize size = dialog.newSize();
    if (m_resizesCanvas) {
        m_canvas->modifyCanvas(dialog.alignRect(old, size), QTransform());
    } else {
        m_canvas->modifyCanvas(old, QTransform::fromScale(double(size.width()) / old.width(),
                                                          double(size.height()) / old.height()));
    }
    if (dialog.newResolution() > 0) m_canvas->setDpi(dialog.newResolution());
}
