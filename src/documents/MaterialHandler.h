#pragma once

#include "documents/Material.h"

#include <QObject>

/// The registered materials, in the order of their registration.
class MaterialHandler : public QObject
{
    Q_OBJECT

public:
    explicit MaterialHandler(QObject* parent);

    /// The first of that uuid, or an empty material.
    Material material(const QString& uuid) const;
    QList<Material> materials() const { return m_materials; }

public slots:
    void addMaterial(const QString& uuid, const QString& name, const QImage& preview);
    /// Removes the first of that uuid; documents drop the layers that use it.
    void removeMaterial(const QString& uuid);

signals:
    void materialListChange(QList<Material> materials);
    void materialAdded(QString uuid, QString name, QImage preview);
    void materialRemoved(QString uuid);

private:
    QList<Material> m_materials;
};
