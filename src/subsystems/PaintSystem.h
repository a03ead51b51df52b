#pragma once

#include "subsystems/GenericSubsystem.h"
#include "tools/CanvasTool.h"
#include "tools/PaintTarget.h"
#include "tools/VectorHandler.h"
#include "tools/VectorPaintChain.h"
#include "tools/VectorPaintTarget.h"
#include "tools/VisibleSizeVisualiser.h"
#include "tools/Visualiser.h"
#include "tools/VisualiserOnTop.h"

#include <QDebug>
#include <QHash>
#include <QSet>

#include <functional>

/// Plugs the tools into one paint chain. A tool's target joins the chain while the tool is active,
/// or for good; its handler is what gets the chain to draw into. The canvas side's root targets
/// come first, before any tool registers.
template <class Chain, class Target, class Handler>
class PaintSystem : public GenericSubsystem
{
public:
    /// How targets enter and leave the chain, and how a handler receives it.
    struct Wiring
    {
        void (Chain::*addTarget)(Target*);
        void (Chain::*removeTarget)(Target*);
        void (Handler::*setChain)(Chain*);
        /// Handlers get the chain when they register and keep it for the whole run.
        bool handOverOnce = false;
    };

    explicit PaintSystem(const Wiring& wiring)
        : m_wiring(wiring)
    {
    }

    void setChain(Chain* chain) { m_chain = chain; }

    void setRootTarget(Target* target)
    {
        if (!m_chain->isEmpty()) qDebug() << "WARNING! Root target added not first!";
        (m_chain->*m_wiring.addTarget)(target);
    }

    void registerTarget(const QString& uuid, Target* target, bool permanent)
    {
        m_targets.insert(uuid, target);
        if (!permanent) return;
        (m_chain->*m_wiring.addTarget)(target);
        m_permanentTargets.insert(uuid);
    }

    void registerHandler(const QString& uuid, Handler* handler)
    {
        if (m_wiring.handOverOnce) {
            (handler->*m_wiring.setChain)(m_chain);
        } else {
            m_handlers.insert(uuid, handler);
        }
    }

    void activateTool(const QString& uuid) override
    {
        Target* target = movingTarget(uuid);
        if (target && !m_chain->contains(target)) (m_chain->*m_wiring.addTarget)(target);
        if (Handler* handler = m_handlers.value(uuid)) {
            (handler->*m_wiring.setChain)(m_chain);
            connectTool(handler);
        }
    }

    void deactivateTool(const QString& uuid) override
    {
        if (Target* target = movingTarget(uuid)) (m_chain->*m_wiring.removeTarget)(target);
        if (Handler* handler = m_handlers.value(uuid)) {
            (handler->*m_wiring.setChain)(nullptr);
            disconnectTool(handler);
        }
    }

protected:
    ~PaintSystem() = default;
    virtual void connectTool(Handler*) {}
    virtual void disconnectTool(Handler*) {}

private:
    Target* movingTarget(const QString& uuid) const
    {
        return m_permanentTargets.contains(uuid) ? nullptr : m_targets.value(uuid);
    }

    const Wiring m_wiring;
    Chain* m_chain = nullptr;
    QHash<QString, Target*> m_targets;
    QSet<QString> m_permanentTargets;
    QHash<QString, Handler*> m_handlers;
};

/// Vector overlays on their way into the document.
class VectorPaintSystem final
    : public PaintSystem<VectorPaintChain, VectorPaintTarget, VectorHandler>
{
public:
    VectorPaintSystem()
        : PaintSystem({&VectorPaintChain::addVectorTarget, &VectorPaintChain::removeVectorTarget,
                       &VectorHandler::setVectorCanvas})
    {
    }
};

/// Pixels on their way into the document. While a canvas tool is active, its painting signals reach
/// the receivers added here.
class MainPaintSystem final : public PaintSystem<PaintChain, PaintTarget, CanvasTool>
{
public:
    using ToolSignal = void (CanvasTool::*)();

    MainPaintSystem()
        : PaintSystem({&PaintChain::addTarget, &PaintChain::removeTarget, &CanvasTool::setCanvas})
    {
    }

    void addToolConnection(ToolSignal signal, QObject* receiver, std::function<void()> slot)
    {
        m_connections.append({signal, receiver, std::move(slot)});
    }

protected:
    void connectTool(CanvasTool* tool) override
    {
        disconnectTool(tool);
        for (const ToolConnection& connection : std::as_const(m_connections))
            QObject::connect(tool, connection.signal, connection.receiver, connection.slot);
    }

    void disconnectTool(CanvasTool* tool) override
    {
        for (const ToolConnection& connection : std::as_const(m_connections))
            QObject::disconnect(tool, connection.signal, connection.receiver, nullptr);
    }

private:
    struct ToolConnection
    {
        ToolSignal signal;
        QObject* receiver;
        std::function<void()> slot;
    };

    QList<ToolConnection> m_connections;
};

/// Previews in document pixels.
class VisualisationSystem final : public PaintSystem<PaintChain, PaintTarget, Visualiser>
{
public:
    VisualisationSystem()
        : PaintSystem({&PaintChain::addTarget, &PaintChain::removeTarget,
                       &Visualiser::setVisualisationCanvas})
    {
    }
};

/// Overlay items above the document.
class VisualisationOnTopSystem final
    : public PaintSystem<VectorPaintChain, VectorPaintTarget, VisualiserOnTop>
{
public:
    VisualisationOnTopSystem()
        : PaintSystem({&VectorPaintChain::addVectorTarget, &VectorPaintChain::removeVectorTarget,
                       &VisualiserOnTop::setTopVisualisationCanvas, true})
    {
    }
};

/// Previews in the pixels that the canvas shows.
class VisibleSizeVisualisationSystem final
    : public PaintSystem<PaintChain, PaintTarget, VisibleSizeVisualiser>
{
public:
    VisibleSizeVisualisationSystem()
        : PaintSystem({&PaintChain::addTarget, &PaintChain::removeTarget,
                       &VisibleSizeVisualiser::setVisibleSizeCanvas})
    {
    }
};
