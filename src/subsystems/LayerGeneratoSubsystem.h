#pragma once

#include "subsystems/GenericSubsystem.h"
#include "tools/LayerGenerator.h"

#include <QHash>

/// Gives the active tool the layer manager when it makes layers.
class LayerGeneratoSubsystem final : public GenericSubsystem
{
public:
    void setLayerManager(LayerMgr* manager) { m_layerManager = manager; }
    void registerLayerGenerator(const QString& uuid, LayerGenerator* generator)
    {
        m_generators.insert(uuid, generator);
    }

    void activateTool(const QString& uuid) override { handOver(uuid, m_layerManager); }
    void deactivateTool(const QString& uuid) override { handOver(uuid, nullptr); }

private:
    void handOver(const QString& uuid, LayerMgr* manager)
    {
        if (LayerGenerator* generator = m_generators.value(uuid))
            generator->setLayerManager(manager);
    }

    QHash<QString, LayerGenerator*> m_generators;
    LayerMgr* m_layerManager = nullptr;
};
