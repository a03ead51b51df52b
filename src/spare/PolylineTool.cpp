#include "spare/PolylineTool.h"

#include "hv_utils/hvu_points.h"
#include "options/BoolOption.h"
#include "style/HVStyleValues.h"
#include "tools/ToolWidgetFlags.h"

#include <QLabel>

PolylineTool::PolylineTool(QObject* parent)
    : PrimitiveTool(parent)
    , m_barClosed(new BoolOption(false, QString(), this))
    , m_barLabel(new QLabel(tr("Closed")))
{
    auto* closed = new BoolOption(false, tr("Closed"), options());
    options()->addSuboption(closed);
    m_closed.addItem(closed);
    m_closed.addItem(m_barClosed);
    m_barLabel->setBuddy(m_barClosed->widget());
}

PolylineTool::~PolylineTool()
{
    delete m_barLabel;
}

QString PolylineTool::toolName() const
{
    return tr("Polyline");
}

QPixmap PolylineTool::toolIcon() const
{
    return HVStyleValues::pixmap("vector_controls_add_icon");
}

WidgetList PolylineTool::toolWidgets()
{
    return PrimitiveTool::toolWidgets() +
           WidgetList{{ToolWidgetFlags::SettingsBarBack, m_barLabel},
                      {ToolWidgetFlags::SettingsBarBack, m_barClosed->widget()}};
}

void PolylineTool::onDeactivate()
{
    finishPrimitive();
}

void PolylineTool::updatePrimitive(const QPointF& point, PointType type)
{
    const int last = m_path.elementCount() - 1;
    if (last < 0) {
        m_path.moveTo(point);
    } else if (last == 0 ||
               (type == Press) != HVUtils::isSamePosition(m_path.currentPosition(), point)) {
        m_path.lineTo(point);
    } else {
        m_path.setElementPositionAt(last, point.x(), point.y());
    }
}

void PolylineTool::completePrimitive()
{
    if (m_closed.value()) m_path.closeSubpath();
}
