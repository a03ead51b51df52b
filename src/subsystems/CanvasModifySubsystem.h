/*
 * Stands between the tools and the real canvas: activating a tool hands its modifier this object
 * as the canvas, deactivating it hands over null. Each change then reaches the listeners before
 * and after the canvas itself. setMutableCanvas() has to come first, because calls are forwarded
 * without a check. Modifiers and listeners are not owned and must outlive their use here.
 */
#pragma once

#include "documents/UndoMacro.h"
#include "subsystems/GenericSubsystem.h"
#include "tools/CanvasModificationListener.h"
#include "tools/CanvasModifier.h"
#include "tools/MutableCanvas.h"

#include <QHash>
#include <QMap>

/// What tools that change the canvas get while they are active: passes the change on and then tells
/// every listener. All that these change along with it is the same undo step.
class CanvasModifySubsystem final : public GenericSubsystem, public MutableCanvas
{
public:
    void setMutableCanvas(MutableCanvas* canvas) { m_mutableCanvas = canvas; }
    void addModifier(const QString& uuid, CanvasModifier* modifier)
    {
        m_modifiers.insert(uuid, modifier);
    }
    void addListener(const QString& uuid, CanvasModificationListener* listener)
    {
        m_listeners.insert(uuid, listener);
    }

    void modifyCanvas(const QRect& rect, const QTransform& transform) override
    {
        // Lives until the method returns, so it spans both rounds of listeners as well as the
        // change.
        const UndoMacro macro("Modify canvas");
        for (CanvasModificationListener* listener : std::as_const(m_listeners))
            listener->onCanvasModifying(rect, transform);
        m_mutableCanvas->modifyCanvas(rect, transform);
        // Listeners receive the real canvas rather than this object, so a change they make through
        // it starts no further round.
        for (CanvasModificationListener* listener : std::as_const(m_listeners))
            listener->onCanvasModified(m_mutableCanvas);
    }
    QRect workingRect() const override { return m_mutableCanvas->workingRect(); }
    int dpi() const override { return m_mutableCanvas->dpi(); }
    void setDpi(int dpi) override { m_mutableCanvas->setDpi(dpi); }

    void activateTool(const QString& uuid) override { handOver(uuid, this); }
    void deactivateTool(const QString& uuid) override { handOver(uuid, nullptr); }

private:
    void handOver(const QString& uuid, MutableCanvas* canvas)
    {
        if (CanvasModifier* modifier = m_modifiers.value(uuid)) modifier->setMutableCanvas(canvas);
    }

    QHash<QString, CanvasModifier*> m_modifiers;
    // Being a map, it calls listeners in the order of their uuids, not of registration.
    QMap<QString, CanvasModificationListener*> m_listeners;
    MutableCanvas* m_mutableCanvas = nullptr;
};
