/*
 * Keeps attributes in a map under their own uuids, and changes one by taking a copy out, altering
 * it and storing it again through setAttribute(). A changed value keeps the shared editor on this
 * round trip, while a changed type drops it.
 */
#include "graphui/HVAdjective.h"

#include <QUuid>

HVAdjective::HVAdjective()
    : name(tr("New Adjective - Click to Change Name"))
{
}

HVAdjective::HVAdjective(const HVAdjective& other)
    : QObject()
    , name(other.name)
    , groupName(other.groupName)
    , alternativeNames(other.alternativeNames)
{
    // Cloning gives new uuids and thus new keys, so a key of the original finds nothing in the
    // copy.
    for (const HVAttribute& attribute : other.m_attributes) setAttribute(cloneAttribute(attribute));
}

void HVAdjective::setAttribute(const HVAttribute& attribute)
{
    m_attributes.insert(attribute.uuid(), attribute);
}

int HVAdjective::removeAttribute(const QString& key)
{
    return int(m_attributes.remove(key));
}

HVAttribute HVAdjective::cloneAttribute(const HVAttribute& attribute) const
{
    HVAttribute copy = attribute.clone();
    copy.setValue("uuid", QUuid::createUuid().toString());
    return copy;
}

QVariant HVAdjective::attributeValue(const QString& key, const QString& valueName) const
{
    return m_attributes.value(key).value(valueName);
}

void HVAdjective::setAttributeValue(const QString& key, const QString& valueName,
                                    const QVariant& value)
{
    // An unknown key yields a default attribute here, with a uuid just created.
    HVAttribute attribute = m_attributes.value(key);
    attribute.setValue(valueName, value);
    setAttribute(attribute);
}

void HVAdjective::setAttributeType(const QString& key, HVAttribute::Type type)
{
    HVAttribute attribute = m_attributes.value(key);
    attribute.setType(type);
    setAttribute(attribute);
}
