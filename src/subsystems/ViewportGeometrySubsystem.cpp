#include "subsystems/ViewportGeometrySubsystem.h"

#include "canvas/ScrollCanvas.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/ViewportGeometryModifier.h"

void ViewportGeometrySubsystem::setTarget(ScrollCanvas* canvas)
{
    m_canvas = canvas;
    connect(canvas, &ScrollCanvas::visibleRectChanged, this,
            [this](const QRect&, const QRect& visible) { tellVisibleArea(visible); });
}

void ViewportGeometrySubsystem::registerModifier(const QString& uuid,
                                                 ViewportGeometryModifier* modifier, bool permanent)
{
    m_modifiers.insert(uuid, modifier);
    if (!permanent) return;
    m_permanentModifiers.insert(uuid);
    modifier->setViewportSubsystem(this);
}

void ViewportGeometrySubsystem::tellVisibleArea(const QRect& area)
{
    for (ViewportGeometryListener* listener : std::as_const(m_listeners))
        listener->visibleAreaChanged(area);
}

void ViewportGeometrySubsystem::setScale(int scale)
{
    if (!m_canvas) return;
    m_canvas->setScale(scale);
    for (ViewportGeometryListener* listener : std::as_const(m_listeners))
        listener->scaleChanged(scale);
}

void ViewportGeometrySubsystem::setVisibleArea(const QRect& rect)
{
    if (!m_canvas) return;
    m_canvas->setVisibleRect(rect);
    tellVisibleArea(rect);
}

void ViewportGeometrySubsystem::moveVisibleArea(const QPoint& offset)
{
    if (!m_canvas) return;
    m_canvas->moveVisibleArea(offset);
    tellVisibleArea(m_canvas->visibleViewportArea());
}

void ViewportGeometrySubsystem::setSize(const QSize& size)
{
    if (!m_canvas) return;
    m_canvas->setCanvasSize(size);
    for (ViewportGeometryListener* listener : std::as_const(m_listeners))
        listener->sizeChanged(size);
    setVisibleArea(m_canvas->visibleViewportArea());
}

QPoint ViewportGeometrySubsystem::mousePosInViewport() const
{
    return m_canvas ? m_canvas->mousePos() : QPoint();
}

QSize ViewportGeometrySubsystem::viewportSize() const
{
    return m_canvas ? m_canvas->viewportSize() : QSize();
}

void ViewportGeometrySubsystem::activateTool(const QString& uuid)
{
    if (ViewportGeometryModifier* modifier = m_modifiers.value(uuid))
        modifier->setViewportSubsystem(this);
}

void ViewportGeometrySubsystem::deactivateTool(const QString& uuid)
{
    if (m_permanentModifiers.contains(uuid)) return;
    if (ViewportGeometryModifier* modifier = m_modifiers.value(uuid))
        modifier->setViewportSubsystem(nullptr);
}
