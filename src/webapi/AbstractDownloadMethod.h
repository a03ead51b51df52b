#pragma once

#include "webapi/AbstractApiMethod.h"

/// Gets the record of an item. The entity key is the record's name in the answer.
class AbstractDownloadMethod : public AbstractApiMethod
{
public:
    explicit AbstractDownloadMethod(const QString& entityKey, QObject* parent = nullptr)
        : AbstractApiMethod(parent)
        , m_entityKey(entityKey)
    {
    }

    void setVersion(const QString& version) { setParam("version", version); }
    void setUUID(const QString& uuid) { setParam("uuid", uuid); }

    bool isSuccess() const { return hasMember(m_entityKey); }
    QString version() const { return field("version").toString(); }
    QString uuid() const { return field("uuid").toString(); }
    QString name() const { return field("name").toString(); }
    int id() const { return field("id").toInt(); }
    /// The bytes of the icon's picture file.
    QByteArray icon() const { return QByteArray::fromBase64(field("icon").toString().toLatin1()); }

protected:
    QVariant field(const QString& name) const { return member(m_entityKey, name); }

private:
    const QString m_entityKey;
};
