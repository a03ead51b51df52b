#pragma once

#include "webapi/AbstractNLPDownloadMethod.h"
#include "webapi/AbstractSearchMethod.h"

// The calls for language extensions.

class GetFirstNLPExtensionMethod : public AbstractNLPDownloadMethod
{
    Q_OBJECT

public:
    using AbstractNLPDownloadMethod::AbstractNLPDownloadMethod;
    QString methodName() const override { return "get_first_nlp_extension"; }
};

class GetNextNLPExtensionMethod : public AbstractNLPDownloadMethod
{
    Q_OBJECT

public:
    using AbstractNLPDownloadMethod::AbstractNLPDownloadMethod;
    QString methodName() const override { return "get_next_nlp_extension"; }

    void setId(const QString& id) { setParam("id", id); }
};

class DownloadNLPExtensionMethod : public AbstractNLPDownloadMethod
{
    Q_OBJECT

public:
    using AbstractNLPDownloadMethod::AbstractNLPDownloadMethod;
    QString methodName() const override { return "download_nlp_extension"; }

    void setVersion(const QString& version) { setParam("version", version); }
    void setUuid(const QString& uuid) { setParam("uuid", uuid); }
};

class DownloadNLPXmlContentMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "download_nlp_xml_content"; }

    void setUuid(const QString& uuid) { setParam("uuid", uuid); }

    bool isSuccess() const { return hasMember("live_nlp_extension"); }
    /// The uuid that was asked for, whatever the answer says.
    QString uuid() const { return param("uuid"); }
    QByteArray xmlContent() const
    {
        return member("live_nlp_extension", "xml_content").toString().toUtf8();
    }
};

/// Unlike other uploads it goes as a form, its file included.
class UploadNLPExtensionMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "upload_nlp_extension"; }

    void setUserID(const QString& id) { setParam("user_id", id); }
    void setVersion(const QString& version) { setParam("version", version); }
    void setNLPType(const QString& type) { setParam("nlp_type", type); }
    void setSupportedLanguage(const QString& language) { setParam("supported_language", language); }
    void setUUID(const QString& uuid) { setParam("uuid", uuid); }
    void setName(const QString& name) { setParam("name", name); }
    void setXMLContent(const QByteArray& content)
    {
        setParam("xml_content", {content, "application/octet-stream"});
    }

    bool isSuccess() const { return hasMember("nlp_extension"); }
    QString message() const { return member("message").toString(); }
    QStringList errors() const { return errorLines(); }
};

class SearchNLPExtensionMethod : public AbstractSearchMethod
{
    Q_OBJECT

public:
    using AbstractSearchMethod::AbstractSearchMethod;
    QString methodName() const override { return "search_nlp_extensions"; }
};
