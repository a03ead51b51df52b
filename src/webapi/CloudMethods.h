#pragma once

#include "webapi/AbstractApiMethod.h"
#include "webapi/ApiSettings.h"

// The calls of the cloud image service.

class UploadCloudImageMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    explicit UploadCloudImageMethod(QObject* parent = nullptr)
        : AbstractApiMethod(parent)
    {
        switchMultiPart(true);
        setSecretToken(ApiSettings::cloudSecretToken());
    }
    QString methodName() const override { return "images"; }

    void setGraphId(const QString& id) { setParam("graph", id); }
    void setSecretToken(const QString& token) { setParam("secret_token", token); }
    void setImageTitle(const QString& title) { setParam("title", title); }
    void setUserID(const QString& id) { setParam("user_id", id); }
    void setText(const QString& text) { setParam("text", text); }
    void setImage(const QByteArray& png) { setParam("cloud_image", {png, "image/png"}); }
    void setLog(const QString& log) { setParam("cloud_log", log); }
};

class SendCloudMessageMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    explicit SendCloudMessageMethod(QObject* parent = nullptr)
        : AbstractApiMethod(parent)
    {
        removeParam("secret_token");
    }
    QString methodName() const override { return "api/send_message"; }

    void setPriority(int priority) { setParam("priority", QString::number(priority)); }
    void setMessageBody(const QString& body) { setParam("message_body", body); }
    void setSubject(const QString& subject) { setParam("subject", subject); }
    void setUserId(int id) { setParam("user_id", QString::number(id)); }
};

class UpdateCloudImageMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    explicit UpdateCloudImageMethod(QObject* parent = nullptr)
        : AbstractApiMethod(parent)
    {
        switchMultiPart(true);
        removeParam("secret_token");
    }
    QString methodName() const override { return "api/modify_image"; }

    void setRevisionText(const QString& text) { setParam("revision_text", text); }
    void setImageId(const QString& id) { setParam("image_id", id); }
    void setCloudImage(const QByteArray& png) { setParam("cloud_image", {png, "image/png"}); }

    QString message() const { return member("message").toString(); }
};
