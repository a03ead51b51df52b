#pragma once

#include "tools/VectorInteractor.h"

class PathReceiver;
class PathSource;

/// Takes paths from their sources to the receiver that the user chose. Knows the receivers in the
/// order of their registration.
class VectorInteractorSystem final : public VectorInteractor
{
public:
    void registerSource(PathSource* source);
    void registerReceiver(const QString& uuid, PathReceiver* receiver);

    QList<QPair<QString, QString>> availableReceivers() const override;
    void sendPath(const QString& uuid, PaintChain* canvas, const QPainterPath& path) override;

private:
    QList<QPair<QString, PathReceiver*>> m_pathReceivers;
};
