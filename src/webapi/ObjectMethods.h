#pragma once

#include "webapi/AbstractDownloadXMLContentMethod.h"
#include "webapi/AbstractItemDownloadMethod.h"
#include "webapi/AbstractSearchMethod.h"
#include "webapi/AbstractUploadMethod.h"

// The calls for objects.

class GetFirstObjectMethod : public AbstractDownloadMethod
{
public:
    explicit GetFirstObjectMethod(QObject* parent = nullptr)
        : AbstractDownloadMethod("object", parent)
    {
    }
    QString methodName() const override { return "get_first_object"; }

    int objectCount() const { return field("object_count").toInt(); }
};

class GetNextObjectMethod : public AbstractDownloadMethod
{
public:
    explicit GetNextObjectMethod(QObject* parent = nullptr)
        : AbstractDownloadMethod("object", parent)
    {
    }
    QString methodName() const override { return "get_next_object"; }

    void setID(const QString& id) { setParam("id", id); }
};

class DownloadObjectMethod : public AbstractItemDownloadMethod
{
public:
    explicit DownloadObjectMethod(QObject* parent = nullptr)
        : AbstractItemDownloadMethod("object", parent)
    {
    }
    QString methodName() const override { return "download_object"; }
};

class DownloadObjectXMLContentMethod : public AbstractDownloadXMLContentMethod
{
public:
    explicit DownloadObjectXMLContentMethod(QObject* parent = nullptr)
        : AbstractDownloadXMLContentMethod("live_object", parent)
    {
    }
    QString methodName() const override { return "download_object_xml_content"; }
};

class UploadObjectMethod : public AbstractUploadMethod
{
    Q_OBJECT

public:
    explicit UploadObjectMethod(QObject* parent = nullptr)
        : AbstractUploadMethod("object", parent)
    {
    }
    QString methodName() const override { return "upload_object"; }
};

class SearchObjectsMethod : public AbstractSearchMethod
{
public:
    using AbstractSearchMethod::AbstractSearchMethod;
    QString methodName() const override { return "search_objects"; }
};
