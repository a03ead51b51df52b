#pragma once

#include "webapi/AbstractDownloadXMLContentMethod.h"
#include "webapi/AbstractSearchMethod.h"
#include "webapi/AbstractUploadMethod.h"

// The calls for script nodes.

/// Gets the names of all script nodes, each with its version, id and uuid.
class T3DDownloadKYXScriptNodeListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_kyx_script_nodes"; }
};

class DownloadKYXScriptNodeXMLContentMethod : public AbstractDownloadXMLContentMethod
{
public:
    explicit DownloadKYXScriptNodeXMLContentMethod(QObject* parent = nullptr)
        : AbstractDownloadXMLContentMethod("kyx_script_node", parent)
    {
    }
    QString methodName() const override { return "download_kyx_script_xml_content"; }

    void setId(const QString& id) { setParam("id", id); }
};

class UploadKYXScriptNodeMethod : public AbstractUploadMethod
{
public:
    explicit UploadKYXScriptNodeMethod(QObject* parent = nullptr)
        : AbstractUploadMethod("kyx_script_node", parent)
    {
    }
    QString methodName() const override { return "upload_kyx_script_node"; }
};

class SearchKYXScriptNodeMethod : public AbstractSearchMethod
{
public:
    using AbstractSearchMethod::AbstractSearchMethod;
    QString methodName() const override { return "search_kyx_script_nodes"; }
};
