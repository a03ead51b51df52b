#pragma once

#include "webapi/AbstractApiMethod.h"

/// Sends an item with its files. The entity key is the name of its record in the answer.
class AbstractUploadMethod : public AbstractApiMethod
{
public:
    explicit AbstractUploadMethod(const QString& entityKey, QObject* parent = nullptr)
        : AbstractApiMethod(parent)
        , m_entityKey(entityKey)
    {
        switchMultiPart(true);
    }

    void setUserID(const QString& id) { setParam("user_id", id); }
    void setVersion(const QString& version) { setParam("version", version); }
    void setUUID(const QString& uuid) { setParam("uuid", uuid); }
    void setCreator(const QString& creator) { setParam("created_by", creator); }
    void setName(const QString& name) { setParam("name", name); }
    void setIcon(const QByteArray& png) { setParam("icon", {png, "image/png"}); }
    void setXMLContent(const QByteArray& content)
    {
        setParam("xml_content", {content, "application/octet-stream"});
    }

    bool isSuccess() const { return hasMember(m_entityKey); }
    float version() const { return member(m_entityKey, "version").toFloat(); }
    QString uuid() const { return member(m_entityKey, "uuid").toString(); }
    QString name() const { return member(m_entityKey, "name").toString(); }
    QString message() const { return member("message").toString(); }
    QStringList errors() const { return errorLines(); }

private:
    const QString m_entityKey;
};
