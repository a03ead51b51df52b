#include "subsystems/TransformInteractor.h"

#include "tools/TransformReceiver.h"
#include "tools/Transformer.h"

void TransformInteractor::registerTool(const QString& uuid, Transformer* transformer)
{
    m_transformers.insert(uuid, transformer);
}

void TransformInteractor::registerReceiver(const QString& uuid, TransformReceiver* receiver,
                                           int priority)
{
    m_receivers.insert(uuid, receiver);
    const auto lower = std::find_if(m_priorities.begin(), m_priorities.end(),
                                    [&](const auto& entry) { return entry.first < priority; });
    m_priorities.insert(lower, {priority, uuid});
}

TransformReceiver* TransformInteractor::chooseReceiver() const
{
    if (m_currentReceiver && m_currentReceiver->canBeTransformed()) return m_currentReceiver;
    for (const auto& [priority, uuid] : m_priorities) {
        TransformReceiver* receiver = m_receivers.value(uuid);
        if (receiver->canBeTransformed()) return receiver;
    }
    return nullptr;
}

void TransformInteractor::activateTool(const QString& uuid)
{
    if (Transformer* transformer = m_transformers.value(uuid)) {
        if (TransformReceiver* receiver = chooseReceiver())
            transformer->setTransformReceiver(receiver);
    }
    m_currentReceiver = m_receivers.value(uuid);
}

void TransformInteractor::deactivateTool(const QString& uuid)
{
    if (Transformer* transformer = m_transformers.value(uuid))
        transformer->setTransformReceiver(nullptr);
}
