#pragma once

#include "webapi/AbstractApiMethod.h"

// The calls of the text-to-3D service.

class T3DDownloadObjectListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_objects"; }
};

class T3DDownloadMaterialListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_materials"; }
};

class T3DDownloadNLPExtensionListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_nlp"; }
};

class T3DDownloadExampleListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_examples"; }
};

class T3DDownloadMyImagesListMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_available_images"; }
};

class T3DFetchIconMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "fetch_icon"; }

    /// The bytes of the icon's picture file.
    QByteArray icon() const { return QByteArray::fromBase64(member("icon").toString().toLatin1()); }
};

class T3DRenderImageMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "render_image"; }
};

class T3DDeleteMyImageMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "delete_image"; }
};
