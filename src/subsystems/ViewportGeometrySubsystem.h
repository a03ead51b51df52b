#pragma once

#include "subsystems/GenericSubsystem.h"

#include <QHash>
#include <QObject>
#include <QRect>
#include <QSet>

class ScrollCanvas;
class ViewportGeometryListener;
class ViewportGeometryModifier;

/// How the document is shown: tools change zoom and visible area here, the scroll canvas follows,
/// and every listener is told, also of what the user scrolls.
class ViewportGeometrySubsystem final : public QObject, public GenericSubsystem
{
public:
    void setTarget(ScrollCanvas* canvas);
    void registerListener(ViewportGeometryListener* listener) { m_listeners.append(listener); }
    /// A permanent modifier has the subsystem from now on.
    void registerModifier(const QString& uuid, ViewportGeometryModifier* modifier, bool permanent);

    /// Percent.
    void setScale(int scale);
    /// In pixels of the zoomed canvas, like everything here but the document's size.
    void setVisibleArea(const QRect& rect);
    void moveVisibleArea(const QPoint& offset);
    void setSize(const QSize& size);
    QPoint mousePosInViewport() const;
    /// The room there is for the canvas, whether it fills it or not; empty until it is shown.
    QSize viewportSize() const;

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    void tellVisibleArea(const QRect& area);

    ScrollCanvas* m_canvas = nullptr;
    QHash<QString, ViewportGeometryModifier*> m_modifiers;
    QList<ViewportGeometryListener*> m_listeners;
    QSet<QString> m_permanentModifiers;
};
