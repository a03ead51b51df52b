#include "documents/MaterialHandler.h"

#include <QDebug>

MaterialHandler::MaterialHandler(QObject* parent)
    : QObject(parent)
{
}

Material MaterialHandler::material(const QString& uuid) const
{
    for (const Material& material : m_materials)
        if (material.uuid == uuid) return material;
    qDebug() << "Materialhandler"
             << "Have not material with uuid =" << uuid;
    return {};
}

void MaterialHandler::addMaterial(const QString& uuid, const QString& name, const QImage& preview)
{
    m_materials.append(Material(uuid, name, preview));
    emit materialListChange(m_materials);
    emit materialAdded(uuid, name, preview);
}

void MaterialHandler::removeMaterial(const QString& uuid)
{
    const auto found = std::find_if(m_materials.begin(), m_materials.end(),
                                    [&](const Material& each) { return each.uuid == uuid; });
    if (found == m_materials.end()) return;
    m_materials.erase(found);
    emit materialRemoved(uuid);
    emit materialListChange(m_materials);
}
