#pragma once

#include "webapi/AbstractDownloadXMLContentMethod.h"
#include "webapi/AbstractItemDownloadMethod.h"
#include "webapi/AbstractSearchMethod.h"
#include "webapi/AbstractUploadMethod.h"

// The calls for materials.

class GetFirstMaterialMethod : public AbstractDownloadMethod
{
public:
    explicit GetFirstMaterialMethod(QObject* parent = nullptr)
        : AbstractDownloadMethod("material", parent)
    {
    }
    QString methodName() const override { return "get_first_material"; }

    int materailCount() const { return field("material_count").toInt(); }
};

class GetNextMaterialMethod : public AbstractDownloadMethod
{
public:
    explicit GetNextMaterialMethod(QObject* parent = nullptr)
        : AbstractDownloadMethod("material", parent)
    {
    }
    QString methodName() const override { return "get_next_material"; }

    void setID(const QString& id) { setParam("id", id); }
};

class DownloadMaterialMethod : public AbstractItemDownloadMethod
{
public:
    explicit DownloadMaterialMethod(QObject* parent = nullptr)
        : AbstractItemDownloadMethod("material", parent)
    {
    }
    QString methodName() const override { return "download_material"; }
};

class DownloadMaterialXMLContentMethod : public AbstractDownloadXMLContentMethod
{
public:
    explicit DownloadMaterialXMLContentMethod(QObject* parent = nullptr)
        : AbstractDownloadXMLContentMethod("live_material", parent)
    {
    }
    QString methodName() const override { return "download_material_xml_content"; }
};

class UploadMaterialMethod : public AbstractUploadMethod
{
    Q_OBJECT

public:
    explicit UploadMaterialMethod(QObject* parent = nullptr)
        : AbstractUploadMethod("material", parent)
    {
    }
    QString methodName() const override { return "upload_material"; }
};

class SearchMaterialsMethod : public AbstractSearchMethod
{
public:
    using AbstractSearchMethod::AbstractSearchMethod;
    QString methodName() const override { return "search_materials"; }
};
