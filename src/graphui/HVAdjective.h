#pragma once

#include "graphui/HVAttribute.h"

#include <QObject>

/// A named group of attributes of a template, by their uuids.
class HVAdjective : public QObject
{
    Q_OBJECT

public:
    HVAdjective();
    /// The attributes of the copy have uuids and editors of their own.
    HVAdjective(const HVAdjective& other);
    HVAdjective& operator=(const HVAdjective&) = delete;

    const QMap<QString, HVAttribute>& attributes() const { return m_attributes; }
    /// Replaces the attribute with the same uuid.
    void setAttribute(const HVAttribute& attribute);
    /// How many there were: 0 or 1.
    int removeAttribute(const QString& key);
    /// A copy with a new uuid and an editor of its own, which is not added.
    HVAttribute cloneAttribute(const HVAttribute& attribute) const;

    /// A key that names no attribute stands for a new one, which the setters add under its own
    /// uuid.
    QVariant attributeValue(const QString& key, const QString& name) const;
    void setAttributeValue(const QString& key, const QString& name, const QVariant& value);
    void setAttributeType(const QString& key, HVAttribute::Type type);

    QString name;
    QString groupName;
    QString alternativeNames;

private:
    QMap<QString, HVAttribute> m_attributes;
};
