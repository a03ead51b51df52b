#pragma once

#include <QList>
#include <QPair>
#include <QString>

class PaintChain;
class QPainterPath;

/// Takes paths from the tools that make them to the tools that use them.
class VectorInteractor
{
public:
    /// Uuid and description of each receiver.
    virtual QList<QPair<QString, QString>> availableReceivers() const = 0;
    virtual void sendPath(const QString& uuid, PaintChain* canvas, const QPainterPath& path) = 0;

protected:
    ~VectorInteractor() = default;
};
