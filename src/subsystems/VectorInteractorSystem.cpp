#include "subsystems/VectorInteractorSystem.h"

#include "tools/PathReceiver.h"
#include "tools/PathSource.h"

void VectorInteractorSystem::registerSource(PathSource* source)
{
    source->setVectorInteractor(this);
}

void VectorInteractorSystem::registerReceiver(const QString& uuid, PathReceiver* receiver)
{
    m_pathReceivers.append({uuid, receiver});
}

QList<QPair<QString, QString>> VectorInteractorSystem::availableReceivers() const
{
    QList<QPair<QString, QString>> result;
    for (const auto& [uuid, receiver] : m_pathReceivers)
        result.append({uuid, receiver->description()});
    return result;
}

void VectorInteractorSystem::sendPath(const QString& uuid, PaintChain* canvas,
                                      const QPainterPath& path)
{
    for (const auto& [receiverUuid, receiver] : std::as_const(m_pathReceivers))
        if (receiverUuid == uuid) return receiver->receviePath(path, canvas);
}
