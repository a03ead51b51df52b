#include "adjustments/HistogramTool.h"

#include "hv_utils/hvu_image.h"
#include "style/HVStyleValues.h"
#include "tools/PanelSwitch.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"

#include <QLabel>
#include <QPainter>

constexpr QSize PICTURE(256, 128);

HistogramTool::HistogramTool(QObject* parent)
    : Tool(parent)
    , m_label(new QLabel)
    , m_panelAction(createPanelSwitch(toolName(), toolIcon(), false, this))
{
    // Lower than that it says little.
    constexpr int MINIMUM_HEIGHT = 96;
    m_label->setPixmap(QPixmap::fromImage(HVUtils::transparentImage(PICTURE)));
    m_label->setScaledContents(true);
    m_label->setMinimumSize(PICTURE.width() / 2, MINIMUM_HEIGHT);
    m_label->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::MinimumExpanding);
    m_label->setAccessibleName(toolName());
    m_label->installEventFilter(this);

    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, &HistogramTool::count);
    connect(&m_thread, &HistogramThread::histogramFinished, this, &HistogramTool::histogramUpdated);
}

HistogramTool::~HistogramTool()
{
    delete m_label;
}

QPixmap HistogramTool::toolIcon() const
{
    return HVStyleValues::pixmap("histogram_switch");
}

void HistogramTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerCanvasImageListener(
        this, [this](const QImage& image) { onCanvasImageChanged(image); });
}

WidgetList HistogramTool::toolWidgets()
{
    return {{ToolWidgetFlags::RightPanelPage, m_label}};
}

ActionList HistogramTool::toolActions()
{
    return {{ToolActionFlags::RightPanelSwitch, m_panelAction}};
}

bool HistogramTool::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Show) m_timer.start();
    return Tool::eventFilter(watched, event);
}

void HistogramTool::onCanvasImageChanged(const QImage& image)
{
    // The chain is updated more often than the picture changes.
    if (std::exchange(m_canvasKey, image.cacheKey()) == image.cacheKey()) return;
    m_isStale = true;
    m_timer.start();
}

void HistogramTool::count()
{
    if (!m_isStale || !m_picture || !m_label || !m_label->isVisible()) return;
    m_isStale = false;
    m_thread.buildHistogram(m_picture());
}

void HistogramTool::histogramUpdated(const Histogram& histogram)
{
    if (!m_label) return;
    QImage picture = HVUtils::transparentImage(PICTURE);
    QPainter painter(&picture);
    histogram.draw(&painter, picture.rect(),
                   Histogram::DrawRed | Histogram::DrawGreen | Histogram::DrawBlue |
                       Histogram::DrawBlended);
    painter.end();
    m_label->setPixmap(QPixmap::fromImage(picture));
}
