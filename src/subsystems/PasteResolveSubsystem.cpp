#include "subsystems/PasteResolveSubsystem.h"

#include "tools/PasteReceiver.h"
#include "tools/PasteResolver.h"

#include <QMimeData>
#include <QRegularExpression>

void PasteResolveSubsystem::setPasteResolver(PasteResolver* resolver)
{
    resolver->setResolveSubsytem(this);
}

void PasteResolveSubsystem::addPasteReceiver(const QString& uuid, const QString& mime,
                                             PasteReceiver* receiver)
{
    m_pasteReceivers.append({uuid, mime, receiver});
}

bool PasteResolveSubsystem::checkMime(const QMimeData* data) const
{
    return std::any_of(m_pasteReceivers.begin(), m_pasteReceivers.end(),
                       [&](const ReceiverInfo& info) { return info.receiver->checkMime(data); });
}

QList<PasteResolveSubsystem::ReceiverInfo>
PasteResolveSubsystem::candidates(const QMimeData* data) const
{
    QList<ReceiverInfo> result;
    for (const QString& format : data->formats()) {
        for (const ReceiverInfo& info : m_pasteReceivers) {
            const QRegularExpression pattern(QRegularExpression::anchoredPattern(info.mime));
            if (format == info.mime || (pattern.isValid() && pattern.match(format).hasMatch()))
                result.append(info);
        }
    }
    return result;
}

void PasteResolveSubsystem::resolveMime(const QMimeData* data,
                                        const std::function<void()>& makeRoom)
{
    const QList<ReceiverInfo> found = candidates(data);
    if (found.isEmpty()) return;
    const auto active = std::find_if(found.begin(), found.end(), [this](const ReceiverInfo& info) {
        return info.uuid == m_activeTool;
    });
    (active == found.end() ? found.first() : *active).receiver->paste(data, makeRoom);
}

void PasteResolveSubsystem::activateTool(const QString& uuid)
{
    m_activeTool = uuid;
}

void PasteResolveSubsystem::deactivateTool(const QString& uuid)
{
    if (m_activeTool == uuid) m_activeTool.clear();
}
