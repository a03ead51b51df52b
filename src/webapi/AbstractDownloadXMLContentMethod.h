#pragma once

#include "webapi/AbstractApiMethod.h"

/// Gets the file of an item. The entity key is the name of its record in the answer.
class AbstractDownloadXMLContentMethod : public AbstractApiMethod
{
public:
    explicit AbstractDownloadXMLContentMethod(const QString& entityKey, QObject* parent = nullptr)
        : AbstractApiMethod(parent)
        , m_entityKey(entityKey)
    {
    }

    void setVersion(const QString& version) { setParam("version", version); }
    void setUUID(const QString& uuid) { setParam("uuid", uuid); }

    bool isSuccess() const { return hasMember(m_entityKey); }
    /// The uuid that was asked for, whatever the answer says.
    QString uuid() const { return param("uuid"); }
    QByteArray xmlContent() const { return member(m_entityKey, "xml_content").toString().toUtf8(); }
    int id() const { return member(m_entityKey, "id").toInt(); }

private:
    const QString m_entityKey;
};
