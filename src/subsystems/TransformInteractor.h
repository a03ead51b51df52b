#pragma once

#include "subsystems/GenericSubsystem.h"

#include <QHash>
#include <QList>
#include <QPair>

class TransformReceiver;
class Transformer;

/// Chooses what a transform tool transforms when it is activated: the object of the tool that was
/// active before, else the registered one of highest priority that can be transformed now.
class TransformInteractor final : public GenericSubsystem
{
public:
    void registerTool(const QString& uuid, Transformer* transformer);
    void registerReceiver(const QString& uuid, TransformReceiver* receiver, int priority);

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    TransformReceiver* chooseReceiver() const;

    QHash<QString, Transformer*> m_transformers;
    QHash<QString, TransformReceiver*> m_receivers;
    /// Uuids by falling priority, those of one priority in the order of registration.
    QList<QPair<int, QString>> m_priorities;
    TransformReceiver* m_currentReceiver = nullptr;
};
