#pragma once

#include "subsystems/GenericSubsystem.h"

#include <QList>

#include <functional>

class PasteReceiver;
class PasteResolver;
class QMimeData;

/// Chooses the tool that takes what is pasted: the active one if it can, else the first registered.
class PasteResolveSubsystem final : public GenericSubsystem
{
public:
    void setPasteResolver(PasteResolver* resolver);
    void addPasteReceiver(const QString& uuid, const QString& mime, PasteReceiver* receiver);

    bool checkMime(const QMimeData* data) const;
    /// As PasteReceiver::paste().
    void resolveMime(const QMimeData* data, const std::function<void()>& makeRoom = {});

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    struct ReceiverInfo
    {
        QString uuid;
        /// A MIME type, or a pattern for several.
        QString mime;
        PasteReceiver* receiver;
    };

    QList<ReceiverInfo> candidates(const QMimeData* data) const;

    QList<ReceiverInfo> m_pasteReceivers;
    QString m_activeTool;
};
