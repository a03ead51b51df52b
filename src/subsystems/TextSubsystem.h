#pragma once

#include "subsystems/GenericSubsystem.h"
#include "tools/TextReciver.h"

#include <QHash>

/// Gives the active tool the current layer's text when it edits texts.
class TextSubsystem final : public GenericSubsystem
{
public:
    void registerTextSource(TextSource* source) { m_textSource = source; }
    void registerTextReciver(const QString& uuid, TextReciver* receiver)
    {
        m_textRecivers.insert(uuid, receiver);
    }

    void activateTool(const QString& uuid) override { handOver(uuid, m_textSource); }
    void deactivateTool(const QString& uuid) override { handOver(uuid, nullptr); }

private:
    void handOver(const QString& uuid, TextSource* source)
    {
        if (TextReciver* receiver = m_textRecivers.value(uuid)) receiver->setTextSource(source);
    }

    QHash<QString, TextReciver*> m_textRecivers;
    TextSource* m_textSource = nullptr;
};
