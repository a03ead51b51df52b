#pragma once

#include "documents/NormalLayer.h"

/// Unlocks a layer for a moment: a locked one ignores changes, but a step that brings back what was
/// there has to get through.
class UnlockedLayer
{
public:
    explicit UnlockedLayer(NormalLayer* layer)
        : m_layer(layer)
        , m_wasLocked(layer->isLocked())
    {
        if (m_wasLocked) m_layer->setLocked(false);
    }
    ~UnlockedLayer()
    {
        if (m_wasLocked) m_layer->setLocked(true);
    }
    Q_DISABLE_COPY_MOVE(UnlockedLayer)

private:
    NormalLayer* m_layer;
    bool m_wasLocked;
};
