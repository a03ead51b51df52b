#pragma once

#include "documents/Material.h"

#include <QObject>

/// The registered materials, in the order of their registration.
class MaterialHandler : public QObject
{
    Q_OBJECT

public:
    explicit MaterialHandler(QObject* parent);

    void addMaterial(const QString& uuid, const QString& name, const QImage& preview);
    void removeMaterial(const QString& uuid);
    /// The first of that uuid, or an empty material.
    Material material(const QString& uuid) const;
    QList<Material> materials() const { return m_materials; }

signals:
    void materialAdded(Material material);
    void materialRemoved(QString uuid);

private:
    QList<Material> m_materials;
};
