#pragma once

#include "webapi/AbstractDownloadXMLContentMethod.h"
#include "webapi/AbstractItemDownloadMethod.h"
#include "webapi/AbstractSearchMethod.h"
#include "webapi/AbstractUploadMethod.h"

// The calls for graph filters.

/// Gets the names of all graph filters, each with its version, id and uuid.
class DownloadKyxenListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_kyxen"; }
};

class GetFirstKyxenMethod : public AbstractDownloadMethod
{
    Q_OBJECT

public:
    explicit GetFirstKyxenMethod(QObject* parent = nullptr)
        : AbstractDownloadMethod("kyx_en", parent)
    {
    }
    QString methodName() const override { return "get_first_kyxen"; }

    int objectCount() const { return field("kyx_en_count").toInt(); }
};

class GetNextKyxenMethod : public AbstractDownloadMethod
{
    Q_OBJECT

public:
    explicit GetNextKyxenMethod(QObject* parent = nullptr)
        : AbstractDownloadMethod("kyxen", parent)
    {
    }
    QString methodName() const override { return "get_next_kyxen"; }

    void setID(const QString& id) { setParam("id", id); }
};

class DownloadKyxenMethod : public AbstractItemDownloadMethod
{
    Q_OBJECT

public:
    explicit DownloadKyxenMethod(QObject* parent = nullptr)
        : AbstractItemDownloadMethod("kyxen", parent)
    {
    }
    QString methodName() const override { return "download_kyxen"; }
};

class DownloadKyxenXMLContentMethod : public AbstractDownloadXMLContentMethod
{
    Q_OBJECT

public:
    explicit DownloadKyxenXMLContentMethod(QObject* parent = nullptr)
        : AbstractDownloadXMLContentMethod("live_kyxen", parent)
    {
    }
    QString methodName() const override { return "download_kyxen_xml_content"; }
};

class UploadKyxenMethod : public AbstractUploadMethod
{
    Q_OBJECT

public:
    explicit UploadKyxenMethod(QObject* parent = nullptr)
        : AbstractUploadMethod("kyxen", parent)
    {
    }
    QString methodName() const override { return "upload_kyxen"; }
};

class SearchKyxenMethod : public AbstractSearchMethod
{
public:
    using AbstractSearchMethod::AbstractSearchMethod;
    QString methodName() const override { return "search_kyxen"; }
};
